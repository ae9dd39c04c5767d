import { bboxOfPoints } from "../geometry/box";
import { pointInPolygon, type Ring } from "../geometry/polygon";
import { dist, type Point } from "../geometry/vector";

export type Segment = readonly [Point, Point];

/** The rings that a section's segments form, in any order, and the segments that are in none. */
export function closedRings(segments: readonly Segment[]): { rings: Ring[]; open: Segment[] } {
  const places = new Places();
  const ends = segments.map(([a, b]) => [places.of(a), places.of(b)] as const);
  /** The segments at each place that are in no ring yet. */
  const free = Array.from({ length: places.count }, () => new Set<number>());
  for (const [i, pair] of ends.entries()) for (const place of pair) free[place].add(i);

  const rings: Ring[] = [];
  const open: Segment[] = [];
  for (const [first, [start]] of ends.entries()) {
    if (!free[start].has(first)) continue;
    const taken: number[] = [];
    const ring: Ring = [];
    let at = start;
    do {
      const [next] = free[at];
      if (next === undefined) break;
      const [a, b] = ends[next];
      free[a].delete(next);
      free[b].delete(next);
      taken.push(next);
      ring.push(segments[next][a === at ? 0 : 1]);
      at = a === at ? b : a;
    } while (at !== start);
    if (at === start && ring.length >= 3) rings.push(ring);
    else open.push(...taken.map((i) => segments[i]));
  }
  return { rings, open };
}

/** Whether each ring bounds something or an empty space in it, as a room in a house of one piece. */
export function areHoles(rings: readonly Ring[]): boolean[] {
  const boxes = rings.map((ring) => bboxOfPoints(ring)!);
  const isWithin = (inner: number, outer: number) => {
    const [a, b] = [boxes[inner], boxes[outer]];
    const reaches = a.minX >= b.minX && a.maxX <= b.maxX && a.minY >= b.minY && a.maxY <= b.maxY;
    return reaches && inner !== outer && rings[inner].every((p) => pointInPolygon(p, rings[outer]));
  };
  return rings.map((_, i) => rings.filter((_, k) => isWithin(i, k)).length % 2 === 1);
}

/** Metres: files round what belongs together. */
const SAME = 1e-3;

/** Steps to the cells around one. Counting up to them would never end where numbers have no room left for a step. */
const NEAR = [-1, 0, 1];

/** Numbers places, one for all points that are hardly apart. */
class Places {
  count = 0;
  private readonly cells = new Map<string, { at: Point; place: number }[]>();

  of(p: Point): number {
    const [col, row] = p.map((value) => Math.floor(value / SAME));
    for (const right of NEAR) {
      for (const up of NEAR) {
        const known = this.cells.get(`${col + right} ${row + up}`)?.find(({ at }) => dist(at, p) <= SAME);
        if (known) return known.place;
      }
    }
    const key = `${col} ${row}`;
    this.cells.set(key, [...(this.cells.get(key) ?? []), { at: p, place: this.count }]);
    return this.count++;
  }
}

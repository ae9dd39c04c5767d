import { pointInPolygon, type Ring } from "../../geometry/polygon";
import { lineSignedDist, type Segment } from "../../geometry/segment";
import { add, cross, dist, dot, mul, norm, type Point, perp, sub } from "../../geometry/vector";
import { type PlanarSegment, polygonize } from "../geometry/planarFaces";
import { ringEdges } from "../geometry/ringEdges";
import type { Point3 } from "../model";

interface Wing {
  /** Counter-clockwise, so that the wing lies to the left of each. */
  sides: Segment[];
  /** The sides on which a gable stands. */
  gables: Segment[];
  /** The others, from which slopes rise. */
  eaves: Segment[];
}

/** Metres; what lies closer together is one point. */
const TOLERANCE = 1e-4;
/** Just beside a line. */
const BESIDE = 5 * TOLERANCE;

/**
 * One roof over rectangles that overlap, at 45°: it rises from 0 at the eaves. Each wing carries a hip roof of its own,
 * or a gable at every end that stands free. What is seen from above stays, so lower wings run into the higher ones.
 */
export function joinWings(rectangles: readonly Ring[], hasGables: boolean): { faces: Point3[][]; outline: Ring } {
  const wings = rectangles.map((rectangle): Wing => {
    const sides = ringEdges(rectangle);
    const ends = hasGables ? sides.filter((side, i) => isFreeEnd(side, sides[(i + 1) % 4], rectangles)) : [];
    // Of a square, only two that face each other.
    const gables = ends.filter((end) => (sides.indexOf(end) - sides.indexOf(ends[0])) % 2 === 0);
    return { sides, gables, eaves: sides.filter((side) => !gables.includes(side)) };
  });
  const edges = polygonize(possibleEdges(wings), TOLERANCE).faces.flatMap(({ ring }) =>
    ringEdges(ring).filter(({ a, b }) => !isSameSlope(slopeLeftOf(a, b, wings), slopeLeftOf(b, a, wings))),
  );
  const { faces, outer } = polygonize(edges.map(asPlanar), TOLERANCE);
  const slopes = faces.flatMap(({ ring }) => {
    const eaves = slopeLeftOf(ring[0], ring[1], wings);
    return eaves ? [cornersOf(ring).map((p): Point3 => [...p, height(eaves, p)])] : [];
  });
  const gables = wings.flatMap((wing) => wing.gables.map(gableOn));
  return { faces: [...slopes, ...gables], outline: cornersOf(outer ?? []) };
}

const asPlanar = ({ a, b }: Segment): PlanarSegment<null> => ({ a, b, ref: null });

/** Of the slope that rises from a side; below 0 outside. */
const height = ({ a, b }: Segment, p: Point): number => lineSignedDist(a, b, p);

const uphill = ({ a, b }: Segment): Point => perp(norm(sub(b, a)));

/** Whether a side is a short one, and no other wing runs on beyond it or past its corners. */
function isFreeEnd(side: Segment, next: Segment, rectangles: readonly Ring[]): boolean {
  if (dist(side.a, side.b) > dist(next.a, next.b) + TOLERANCE) return false;
  const up = mul(uphill(side), BESIDE);
  const along = mul(norm(sub(side.b, side.a)), BESIDE);
  const corners = [add(sub(side.a, along), up), add(add(side.b, along), up)];
  return rectangles.every((other) => {
    const isBeyond = within(ringEdges(other), sub(side.a, up), sub(side.b, side.a), [0, 1]);
    return !isBeyond && !corners.some((p) => pointInPolygon(p, other));
  });
}

/** The eaves of the slope that is seen from above just left of a line. */
function slopeLeftOf(a: Point, b: Point, wings: readonly Wing[]): Segment | null {
  const p = add(mul(add(a, b), 0.5), mul(uphill({ a, b }), BESIDE));
  let highest: Segment | null = null;
  for (const { sides, eaves } of wings) {
    if (sides.some((side) => height(side, p) < 0)) continue;
    const slope = eaves.reduce((lowest, side) => (height(side, p) < height(lowest, p) ? side : lowest));
    if (!highest || height(slope, p) > height(highest, p)) highest = slope;
  }
  return highest;
}

/** Wings that stand in line share their slope. */
const isSameSlope = (s: Segment | null, t: Segment | null): boolean =>
  s === t || (!!s && !!t && dist(uphill(s), uphill(t)) < TOLERANCE && Math.abs(height(s, t.a)) < TOLERANCE);

/** The sides of the wings, and every line on which two of their slopes can meet. */
function possibleEdges(wings: readonly Wing[]): PlanarSegment<null>[] {
  const edges = wings.flatMap((wing) => wing.sides);
  for (const [i, v] of wings.entries()) {
    for (const w of wings.slice(i)) {
      for (const s of v.eaves) {
        for (const t of w.eaves) {
          // Where both are equally high: the line lies across the difference of their directions.
          const across = sub(uphill(s), uphill(t));
          if (dot(across, across) < TOLERANCE) continue;
          const p = mul(across, (dot(uphill(s), s.a) - dot(uphill(t), t.a)) / dot(across, across));
          const edge = within([...v.sides, ...w.sides], p, perp(across));
          if (edge) edges.push(edge);
        }
      }
    }
  }
  return edges.map(asPlanar);
}

/** The stretch of the line p + t·d to the left of all sides; null when there is none. */
function within(sides: readonly Segment[], p: Point, d: Point, [from, to] = [-Infinity, Infinity]): Segment | null {
  for (const side of sides) {
    const start = height(side, p);
    const rise = dot(uphill(side), d);
    if (rise > TOLERANCE) from = Math.max(from, -start / rise);
    else if (rise < -TOLERANCE) to = Math.min(to, -start / rise);
    else if (start < 0) return null;
  }
  return from < to ? { a: add(p, mul(d, from)), b: add(p, mul(d, to)) } : null;
}

/** Without the points at which a ring runs straight on. */
const cornersOf = (ring: Ring): Ring =>
  ring.filter((p, i) => {
    const before = norm(sub(p, ring[(i || ring.length) - 1]));
    return Math.abs(cross(before, norm(sub(ring[(i + 1) % ring.length], p)))) > 0.01;
  });

/** An upright triangle, counter-clockwise seen from outside. */
function gableOn({ a, b }: Segment): Point3[] {
  const [x, y] = mul(add(a, b), 0.5);
  return [
    [...a, 0],
    [...b, 0],
    [x, y, dist(a, b) / 2],
  ];
}

import { distPointSeg, type Segment } from "../../geometry/segment";
import { dist, dot, norm, type Point, perp, sub } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { ClosedDoor, DoorArc } from "../plan/types";
import { along, midpoint } from "../walls/measures";
import type { Surroundings } from "./closedDoors";
import { BOARD } from "./leaves";

interface Closed {
  arc: DoorArc;
  hinge: Point;
  tip: Point;
  score: number;
}

/** Doors that swing. Either end of the arc may be where the leaf shuts: the walls around tell. */
export function swingDoors({ swings, walls, glazing, leaves, isSolid }: Surroundings): ClosedDoor[] {
  const leavesNear = findByPlace(leaves, ({ a, b }) => boxOfLine(a, b));
  const isLeaf = (a: Point, b: Point) =>
    leavesNear(boxOfLine(a, b)).some(
      (line) =>
        dist(line.a, line.b) > 0.7 * dist(a, b) &&
        distPointSeg(line.a, a, b) < BOARD &&
        distPointSeg(line.b, a, b) < BOARD,
    );
  const linesNear = findByPlace(walls, ({ a, b }) => boxOfLine(a, b));
  const holdersNear = findByPlace([...walls, ...glazing], ({ a, b }) => boxOfLine(a, b));
  const touchesWall = (p: Point, reach: number) =>
    isSolid(p) || holdersNear(boxOfLine(p), reach).some(({ a, b }) => distPointSeg(p, a, b) <= reach);
  // A wall beyond the jamb, in line with the closed leaf; the hinge may stand at either face.
  const jamb = (p: Point, onward: Point): number => {
    const side = perp(onward);
    const has = (s: number) => [0.06, 0.12].some((t) => isSolid(along(along(p, onward, t), side, s)));
    return [0, -0.1, 0.1].some(has) ? 2 : [-0.2, 0.2].some(has) ? 1.5 : 0;
  };
  const isOpen = (a: Point, b: Point) =>
    [0.3, 0.5, 0.7].every((t) => !isSolid([a[0] + (b[0] - a[0]) * t, a[1] + (b[1] - a[1]) * t])) &&
    !linesNear(boxOfLine(a, b)).some((line) => crossesMiddle(line, a, b));

  // A closed door parts two free places; a leaf that lies against a wall parts none.
  const parts = (a: Point, b: Point) => {
    const side = perp(norm(sub(b, a)));
    return [-0.35, -0.2, 0.2, 0.35].every((t) => !isSolid(along(midpoint(a, b), side, t)));
  };

  const closed: Closed[] = [];
  for (const arc of swings) {
    const { center, ends = [] } = arc;
    if (arc.isLoose && !ends.some((end) => isLeaf(center, end))) continue;
    for (const tip of ends) {
      const direction = norm(sub(tip, center));
      const back: Point = [-direction[0], -direction[1]];
      const hinged = jamb(center, back) || (touchesWall(center, 0.2) ? 1 : 0);
      const shuts = jamb(tip, direction) || (touchesWall(tip, 0.2) ? 1 : 0);
      if (hinged === 0 || !isOpen(center, tip) || !parts(center, tip)) continue;
      closed.push({ arc, hinge: center, tip, score: hinged + 2 * shuts - (isLeaf(center, tip) ? 2.5 : 0) });
    }
  }
  const doors: ClosedDoor[] = [];
  const done = new Set<DoorArc>();
  // Two leaves that meet.
  for (const one of closed) {
    if (done.has(one.arc)) continue;
    const other = closed.find(
      (c) =>
        c.arc !== one.arc &&
        !done.has(c.arc) &&
        dist(c.tip, one.tip) < 0.15 &&
        dot(norm(sub(one.tip, one.hinge)), norm(sub(c.tip, c.hinge))) < -0.97,
    );
    if (!other) continue;
    done.add(one.arc).add(other.arc);
    doors.push({ a: one.hinge, b: other.hinge, arcs: [one.arc, other.arc] });
  }
  for (const best of closed.sort((p, q) => q.score - p.score)) {
    if (done.has(best.arc) || best.score < 2.5) continue;
    done.add(best.arc);
    doors.push({ a: best.hinge, b: best.tip, arcs: [best.arc] });
  }
  // The same door drawn twice, or in two blocks.
  return doors.filter(
    (door, i) => !doors.slice(0, i).some((o) => dist(midpoint(o.a, o.b), midpoint(door.a, door.b)) < 0.2),
  );
}

/** Whether a line runs through the doorway. */
export function crossesMiddle(line: Segment, a: Point, b: Point): boolean {
  const d = sub(b, a);
  const length = Math.hypot(d[0], d[1]);
  const u: Point = [d[0] / length, d[1] / length];
  const n = perp(u);
  const pa: Point = [dot(sub(line.a, a), u), dot(sub(line.a, a), n)];
  const pb: Point = [dot(sub(line.b, a), u), dot(sub(line.b, a), n)];
  if (pa[1] * pb[1] > 0 || Math.abs(pa[1] - pb[1]) < 0.05) return false;
  const t = pa[0] + ((pb[0] - pa[0]) * pa[1]) / (pa[1] - pb[1]);
  return t > 0.2 * length && t < 0.8 * length && dist(line.a, line.b) > 0.15;
}

import { distPointSeg, type Segment } from "../../geometry/segment";
import { dist, dot, norm, type Point, perp, sub } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { ClosedDoor, DoorArc, PlanSegment } from "../plan/types";
import { along, midpoint, pointBetween } from "../walls/measures";
import type { Surroundings } from "./doorSurroundings";
import { foldedLeaves } from "./foldedLeaves";
import { crossesMiddle, isSquare } from "./swingDoors";

/** Doors without a swing: lines from wall to wall, and folded leaves that hang on both jambs. */
export function plainDoors(
  { doorLines, loose, swings, walls, isSolid }: Surroundings,
  known: readonly ClosedDoor[],
): ClosedDoor[] {
  const swingsNear = findByPlace(swings, ({ center }) => boxOfLine(center));
  const isOn = (p: Point, { center, radius, ends = [center, center], mid }: DoorArc) =>
    ends.some((end) => distPointSeg(p, center, end) < 0.15) ||
    (Math.abs(dist(p, center) - radius) < 0.05 && dot(sub(p, center), sub(mid, center)) > 0.5 * radius * radius);
  const isOfSwing = ({ a, b }: Segment) =>
    swingsNear(boxOfLine(a, b), 1.6).some((swing) => isOn(a, swing) && isOn(b, swing));
  const plain = doorLines.filter((line) => dist(line.a, line.b) > 0.1 && !isOfSwing(line));
  const linesNear = findByPlace(walls, ({ a, b }) => boxOfLine(a, b));
  const atWall = (p: Point) =>
    isSolid(p) || linesNear(boxOfLine(p), 0.1).some(({ a, b }) => distPointSeg(p, a, b) <= 0.1);
  const isOpen = (a: Point, b: Point) =>
    [0.15, 0.3, 0.5, 0.7, 0.85].every((t) => !isSolid([a[0] + (b[0] - a[0]) * t, a[1] + (b[1] - a[1]) * t])) &&
    !linesNear(boxOfLine(a, b)).some((line) => crossesMiddle(line, a, b));
  // A garage door of the floor below is drawn before the wall.
  const runsBesideWall = ({ a, b }: Segment) => {
    const side = perp(norm(sub(b, a)));
    const places = [0.15, 0.3, 0.5, 0.7, 0.85].map((t) => pointBetween(a, b, t));
    return [-0.1, 0.1].some((t) => places.filter((p) => isSolid(along(p, side, t))).length >= 3);
  };
  const doors: ClosedDoor[] = [];
  const add = (a: Point, b: Point) => {
    const m = midpoint(a, b);
    if ([...known, ...doors].some((o) => distPointSeg(m, o.a, o.b) < 0.25)) return;
    doors.push({ a, b, arcs: [] });
  };
  const hung: { at: Point; line: PlanSegment }[] = [];
  const hang = (line: PlanSegment) => {
    const [p, q] = [atWall(line.a), atWall(line.b)];
    if (p !== q && dist(line.a, line.b) < 1.3) hung.push({ at: p ? line.a : line.b, line });
    return p && q;
  };
  for (const line of plain) {
    const length = dist(line.a, line.b);
    const isShut = hang(line) && length >= 0.5 && length <= 7;
    if (isShut && isOpen(line.a, line.b) && !runsBesideWall(line)) add(line.a, line.b);
  }
  foldedLeaves(loose).forEach(hang);
  const pairs = hung.flatMap((one, i) =>
    hung.slice(i + 1).flatMap((other) => {
      const width = dist(one.at, other.at);
      if (width < 0.8 || width > 4 || one.line === other.line) return [];
      const u = norm(sub(other.at, one.at));
      const leans = (h: typeof one, sign: number) => {
        const free = h.line.a === h.at ? h.line.b : h.line.a;
        return sign * dot(sub(free, h.at), u) > 0.05;
      };
      const straight = Math.abs(dist(one.line.a, one.line.b) - dist(other.line.a, other.line.b)) < 0.1;
      return isSquare(linesNear, one.at, other.at) &&
        straight &&
        leans(one, 1) &&
        leans(other, -1) &&
        isOpen(one.at, other.at)
        ? [{ a: one.at, b: other.at, width }]
        : [];
    }),
  );
  for (const { a, b } of pairs.sort((p, q) => p.width - q.width)) add(a, b);
  return doors;
}

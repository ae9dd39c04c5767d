import { angleDiff, distPointSeg, type Segment, segAngle } from "../../geometry/segment";
import { dist, dot, norm, type Point, perp, sub } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { DoorArc, PlanSegment } from "../plan/types";
import { along, midpoint, pointBetween } from "../walls/measures";

/** A doorway from jamb to jamb, told by the swing of its leaf or leaves. */
export interface SwingDoor extends Segment {
  arcs: DoorArc[];
}

/** A leaf: drawn from the hinge to one end of the swing, as one line or as a thin board. */
export function withoutLeaves(segments: readonly PlanSegment[], swings: readonly DoorArc[]): PlanSegment[] {
  const near = findByPlace(swings, ({ center }) => boxOfLine(center));
  return segments.filter((line) => {
    const length = dist(line.a, line.b);
    if (length < 0.02) return true;
    // A wall beside an open door has a face just as long, but on its own layer.
    return !near(boxOfLine(line.a, line.b), 0.12).some(
      (swing) => swing.layer === line.layer && isLeafLine(line, length, swing),
    );
  });
}

const BOARD = 0.07;

function isLeafLine(line: Segment, length: number, { center, radius, ends }: DoorArc): boolean {
  return (ends ?? []).some((end) => {
    // Both ends of the line lie beside the leaf.
    if (distPointSeg(line.a, center, end) > BOARD || distPointSeg(line.b, center, end) > BOARD) {
      return false;
    }
    // Long: the leaf itself. Short: the board's end, at the tip.
    if (Math.abs(length - radius) < 0.1 && angleDiff(segAngle(line), segAngle({ a: center, b: end })) < 0.1)
      return true;
    return length <= BOARD && Math.min(dist(line.a, end), dist(line.b, end)) < BOARD;
  });
}

export interface Surroundings {
  /** Lines of walls, without door leaves. */
  lines: readonly PlanSegment[];
  /** Lines of windows and glass fronts: doors hang on them, too. */
  frames: readonly PlanSegment[];
  /** Among these are the leaves, drawn open. */
  leaves: readonly PlanSegment[];
  /** Whether a wall or a column stands at a point. */
  isSolid: (p: Point) => boolean;
}

interface Closed {
  arc: DoorArc;
  hinge: Point;
  tip: Point;
  score: number;
}

/** Where the doors of a plan are when they are closed. */
export function swingDoors(swings: readonly DoorArc[], { lines, frames, leaves, isSolid }: Surroundings): SwingDoor[] {
  const leavesNear = findByPlace(leaves, ({ a, b }) => boxOfLine(a, b));
  const isLeaf = (a: Point, b: Point) =>
    leavesNear(boxOfLine(a, b)).some(
      (line) =>
        dist(line.a, line.b) > 0.7 * dist(a, b) &&
        distPointSeg(line.a, a, b) < BOARD &&
        distPointSeg(line.b, a, b) < BOARD,
    );
  const linesNear = findByPlace(lines, ({ a, b }) => boxOfLine(a, b));
  const holdersNear = findByPlace([...lines, ...frames], ({ a, b }) => boxOfLine(a, b));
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
  const doors: SwingDoor[] = [];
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

function crossesMiddle(line: Segment, a: Point, b: Point): boolean {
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

/** Doors without a swing: lines from wall to wall, and folded leaves that hang on both jambs. */
export function plainDoors(
  doorLines: readonly PlanSegment[],
  swings: readonly DoorArc[],
  known: readonly SwingDoor[],
  { lines, isSolid }: Surroundings,
): SwingDoor[] {
  const swingsNear = findByPlace(swings, ({ center }) => boxOfLine(center));
  const isOn = (p: Point, { center, radius, ends = [center, center], mid }: DoorArc) =>
    ends.some((end) => distPointSeg(p, center, end) < 0.15) ||
    (Math.abs(dist(p, center) - radius) < 0.05 && dot(sub(p, center), sub(mid, center)) > 0.5 * radius * radius);
  const isOfSwing = ({ a, b }: Segment) =>
    swingsNear(boxOfLine(a, b), 1.6).some((swing) => isOn(a, swing) && isOn(b, swing));
  const plain = doorLines.filter((line) => dist(line.a, line.b) > 0.1 && !isOfSwing(line));
  const linesNear = findByPlace(lines, ({ a, b }) => boxOfLine(a, b));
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
  const doors: SwingDoor[] = [];
  const add = (a: Point, b: Point) => {
    const m = midpoint(a, b);
    if ([...known, ...doors].some((o) => distPointSeg(m, o.a, o.b) < 0.25)) return;
    doors.push({ a, b, arcs: [] });
  };
  const hung: { at: Point; line: PlanSegment }[] = [];
  for (const line of plain) {
    const [p, q] = [atWall(line.a), atWall(line.b)];
    const length = dist(line.a, line.b);
    if (p && q && length >= 0.5 && length <= 7 && isOpen(line.a, line.b) && !runsBesideWall(line)) add(line.a, line.b);
    else if (p !== q && length < 1.3) hung.push({ at: p ? line.a : line.b, line });
  }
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
      const turned = segAngle({ a: one.at, b: other.at });
      const isSquare = linesNear(boxOfLine(one.at), 0.3).some((line) => {
        const turn = angleDiff(segAngle(line), turned);
        return turn < 0.05 || turn > Math.PI / 2 - 0.05;
      });
      return isSquare && straight && leans(one, 1) && leans(other, -1) && isOpen(one.at, other.at)
        ? [{ a: one.at, b: other.at, width }]
        : [];
    }),
  );
  for (const { a, b } of pairs.sort((p, q) => p.width - q.width)) add(a, b);
  return doors;
}

import { angleDiff, distPointSeg, type Segment, segAngle } from "../../geometry/segment";
import { dist, dot, norm, type Point, perp, sub } from "../../geometry/vector";
import { boxOfLine, type Finder, findByPlace } from "../geometry/boxIndex";
import type { ClosedDoor, DoorArc } from "../plan/types";
import { along, midpoint, pointBetween } from "../walls/measures";
import type { Surroundings } from "./doorSurroundings";
import { BOARD } from "./leaves";

/** One way in which a leaf may shut. */
interface Closed {
  arc: DoorArc;
  hinge: Point;
  tip: Point;
  /** How much speaks for it. */
  score: number;
}

/** Two leaves that meet, or one that shuts against a jamb: a mere touch of two walls is too little. */
const LEAST_SCORE = 2.5;
const BETWEEN_WALLS = 4;
/** Metres from the foot of a leaf to the centre of its swing, where that is drawn by eye. */
const BY_EYE = 0.2;
/** Radians: the hinge may stand at one face of the wall and the tip at the other. */
const SLANTED = 0.2;
/** A drawn leaf stands open, so that it doesn't shut where it is drawn. */
const DRAWN_OPEN = -2.5;
/** Metres between the tips of two leaves, and between two drawings of one door. */
const TIPS = 0.15;
const SAME_DOOR = 0.2;

/** Doors that swing. Either end of the arc may be where the leaf shuts: the walls around tell. */
export function swingDoors(around: Surroundings): ClosedDoor[] {
  const closed = waysToShut(around);
  const near = findByPlace(closed, ({ tip }) => boxOfLine(tip));
  const doors: ClosedDoor[] = [];
  const done = new Set<DoorArc>();
  for (const { arc, hinge, tip } of closed) {
    if (done.has(arc)) continue;
    const other = near(boxOfLine(tip), TIPS).find(
      (leaf) =>
        leaf.arc !== arc &&
        !done.has(leaf.arc) &&
        dist(leaf.tip, tip) < TIPS &&
        dot(norm(sub(tip, hinge)), norm(sub(leaf.tip, leaf.hinge))) < -0.97,
    );
    if (!other) continue;
    done.add(arc).add(other.arc);
    doors.push({ a: hinge, b: other.hinge, arcs: [arc, other.arc] });
  }
  for (const { arc, hinge, tip, score } of closed.sort((p, q) => q.score - p.score)) {
    if (done.has(arc) || score < LEAST_SCORE) continue;
    done.add(arc);
    doors.push({ a: hinge, b: tip, arcs: [arc] });
  }
  return onlyOnce(doors);
}

/** The same door may be drawn twice, or in two blocks: the first stays. */
function onlyOnce(doors: readonly ClosedDoor[]): ClosedDoor[] {
  const placed = doors.map((door, i) => ({ i, middle: midpoint(door.a, door.b) }));
  const near = findByPlace(placed, ({ middle }) => boxOfLine(middle));
  return doors.filter((_, i) => {
    const { middle } = placed[i];
    return !near(boxOfLine(middle), SAME_DOOR).some((one) => one.i < i && dist(one.middle, middle) < SAME_DOOR);
  });
}

function waysToShut({ swings, walls, glazing, leaves, isSolid }: Surroundings): Closed[] {
  const leavesNear = findByPlace(leaves, ({ a, b }) => boxOfLine(a, b));
  const isLeaf = (hinge: Point, end: Point) =>
    leavesNear(boxOfLine(hinge, end), BOARD).some(({ a, b }) => {
      const [tip, foot] = dist(a, end) < dist(b, end) ? [a, b] : [b, a];
      return (
        dist(a, b) > 0.7 * dist(hinge, end) &&
        distPointSeg(tip, hinge, end) < BOARD &&
        (distPointSeg(foot, hinge, end) < BOARD || dist(foot, hinge) < BY_EYE)
      );
    });
  const holdersNear = findByPlace([...walls, ...glazing], ({ a, b }) => boxOfLine(a, b));
  const touchesWall = (p: Point) =>
    isSolid(p) || holdersNear(boxOfLine(p), 0.2).some(({ a, b }) => distPointSeg(p, a, b) <= 0.2);
  // A wall beyond the jamb, in line with the closed leaf; the hinge may stand at either face.
  const jamb = (p: Point, onward: Point): number => {
    const side = perp(onward);
    const has = (s: number) => [0.06, 0.12, 0.2].some((t) => isSolid(along(along(p, onward, t), side, s)));
    if ([0, -0.1, 0.1].some(has)) return 2;
    if ([-0.2, 0.2].some(has)) return 1.5;
    return touchesWall(p) ? 1 : 0;
  };
  const linesNear = findByPlace(walls, ({ a, b }) => boxOfLine(a, b));
  const isFree = (a: Point, b: Point) =>
    [0.3, 0.5, 0.7].every((t) => !isSolid(pointBetween(a, b, t))) &&
    !linesNear(boxOfLine(a, b)).some((line) => crossesMiddle(line, a, b));
  // A closed door parts two free places; a leaf that lies against a wall parts none.
  const parts = (a: Point, b: Point) => {
    const side = perp(norm(sub(b, a)));
    return [-0.35, -0.2, 0.2, 0.35].every((t) => !isSolid(along(midpoint(a, b), side, t)));
  };
  const wallLayers = new Set(walls.map((line) => line.layer));
  return swings.flatMap((arc) => {
    const { center: hinge, ends = [], isLoose, layer = "" } = arc;
    const drawn = ends.filter((end) => isLeaf(hinge, end));
    // On a layer that says nothing of doors its leaf tells the swing from any other arc; among walls their ends do, too.
    const isBare = isLoose && drawn.length === 0;
    if (isBare && !wallLayers.has(layer)) return [];
    return ends.flatMap((tip): Closed[] => {
      const onward = norm(sub(tip, hinge));
      const hinged = jamb(hinge, [-onward[0], -onward[1]]);
      if (hinged === 0 || !isFree(hinge, tip) || !parts(hinge, tip)) return [];
      // With a line at either end one of them is the threshold.
      const isOpen = drawn.length === 1 && drawn[0] === tip;
      const score = hinged + 2 * jamb(tip, onward) + (isOpen ? DRAWN_OPEN : 0);
      const isSure = !isBare || (score >= BETWEEN_WALLS && isSquare(linesNear, hinge, tip));
      return isSure ? [{ arc, hinge, tip, score }] : [];
    });
  });
}

/** Whether the closed door stands in line with the walls at its hinge, or square to them. */
export function isSquare(linesNear: Finder<Segment>, hinge: Point, tip: Point): boolean {
  const angle = segAngle({ a: hinge, b: tip });
  return linesNear(boxOfLine(hinge), 0.3).some((line) => {
    const turn = angleDiff(segAngle(line), angle);
    return turn < SLANTED || turn > Math.PI / 2 - SLANTED;
  });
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

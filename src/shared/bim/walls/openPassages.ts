import { angleDiff, distPointSeg, projParam, segAngle } from "../../geometry/segment";
import { cross, dist, norm, type Point, perp, sub } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import { segSegIntersect } from "../geometry/planarFaces";
import type { ClosedDoor, PlanCollection, PlanSegment } from "../plan/types";
import type { WallGap } from "./bridgeGaps";
import { along, midpoint, stretchOn, wallDirection, wallLength } from "./measures";
import { unionLength } from "./symbolCover";
import type { WallAxis } from "./wallAxis";

/** Metres. A double door is narrower; what is wider and shows no door parts no rooms. */
const WIDEST_BARE = 2;
/** Metres; one that fills the way between two walls without being drawn. */
const WIDEST_DOOR = 1;
/** Metres to both sides of a wall's line, beyond its faces. */
const PAST_FRONT = [-0.6, -0.4, 0.4, 0.6];
const INTO_WALL = 0.05;
/** Metres from a gap to the hinge of its door. */
const HINGE = 0.35;
/** Metres by which a leaf may be wider than its gap: a larger arc is a wire. */
const FRAME = 0.1;
/** Metres between the hinges of a door that is drawn twice. */
const TWICE = 0.02;
/** Metres from the end of a wall to the doors that shut at it. */
const AT_TIP = 0.3;
/** Sine between a wall and a door across its line. */
const SQUARE = 0.95;
/** Metres. What runs on past a gap on both sides is an axis, a dimension or the edge of a floor. */
const PAST = 1;
/** Metres to the next wall within a house. */
const VIEW = 15;
/** A shorter piece of wall is what was left of a jamb. */
const SHORTEST = 0.05;

interface PassageSigns {
  /** Whether a symbol or a door covers most of a gap. */
  isOpening: (from: Point, to: Point) => boolean;
  /** Whether something is drawn from one end to the other. */
  isSigned: (from: Point, to: Point) => boolean;
  isWalled: (p: Point) => boolean;
}

/**
 * Takes apart the walls over the wide passages of an open plan: gaps with nothing in them and the house on both sides.
 * Towards the outside such a gap is a garage door or a glass front, and stays. Where doors shut on both sides of a wall's
 * end, it parts the rooms behind them and not the lobby before. Where the walls at both ends of a gap run on to both sides,
 * what lies between them goes on, too: a balcony into the house, or a narrow toilet past the walls of the next rooms.
 */
export function openPassages(
  walls: readonly WallAxis[],
  gaps: readonly WallGap[],
  doors: readonly ClosedDoor[],
  { isOpening, isSigned, isWalled }: PassageSigns,
): { walls: WallAxis[]; gaps: WallGap[] } {
  const isWithin = withinHouse(walls);
  const doorsNear = findByPlace(doors, ({ a, b }) => boxOfLine(a, b));
  const endsBetweenDoors = (from: Point, to: Point) => {
    const direction = wallDirection({ start: from, end: to });
    return [from, to].some((tip) => {
      const sides = doorsNear(boxOfLine(tip), AT_TIP).map(({ a, b }) => {
        const [near, far] = dist(a, tip) < dist(b, tip) ? [a, b] : [b, a];
        return dist(near, tip) < AT_TIP ? cross(direction, norm(sub(far, near))) : 0;
      });
      return Math.max(...sides) > SQUARE && Math.min(...sides) < -SQUARE;
    });
  };
  const ends = ({ wallIndex, center, width }: WallGap): [Point, Point] => {
    const direction = wallDirection(walls[wallIndex]);
    return [along(center, direction, -width / 2), along(center, direction, width / 2)];
  };
  const isRecess = (gap: WallGap) => {
    const [from, to] = ends(gap);
    const direction = wallDirection({ start: from, end: to });
    const runsPast = (tip: Point) => PAST_FRONT.every((away) => isWalled(along(tip, perp(direction), away)));
    return (
      gap.width > WIDEST_DOOR &&
      !isSigned(from, to) &&
      runsPast(along(from, direction, -INTO_WALL)) &&
      runsPast(along(to, direction, INTO_WALL))
    );
  };
  const isPassage = (gap: WallGap) =>
    isRecess(gap) ||
    ((gap.width >= WIDEST_BARE || endsBetweenDoors(...ends(gap))) &&
      !isOpening(...ends(gap)) &&
      !isSigned(...ends(gap)) &&
      isWithin(...ends(gap)));
  const passages = new Set(gaps.filter(isPassage));

  const pieces: WallAxis[] = [];
  const kept: WallGap[] = [];
  walls.forEach((wall, wallIndex) => {
    const own = gaps.filter((gap) => gap.wallIndex === wallIndex);
    const cuts = own.filter((gap) => passages.has(gap)).map(ends);
    const position = (p: Point) => projParam(wall.start, wall.end, p);
    const stops = [wall.start, ...cuts.sort((p, q) => position(p[0]) - position(q[0])).flat(), wall.end];
    for (let i = 0; i < stops.length; i += 2) {
      const [start, end] = [stops[i], stops[i + 1]];
      if (cuts.length > 0 && position(end) - position(start) < SHORTEST) continue;
      const piece = {
        ...wall,
        start,
        end,
        startExt: i === 0 ? wall.startExt : 0,
        endExt: i + 2 === stops.length ? wall.endExt : 0,
      };
      for (const gap of own) {
        const offset = projParam(start, end, gap.center) - gap.width / 2;
        if (!passages.has(gap) && offset > -gap.width && offset < wallLength(piece))
          kept.push({ ...gap, wallIndex: pieces.length, offset });
      }
      pieces.push(cuts.length > 0 ? piece : wall);
    }
  });
  return { walls: pieces, gaps: kept };
}

/** Whether there are walls on both sides of a gap: the house goes on there. */
function withinHouse(walls: readonly WallAxis[]): (from: Point, to: Point) => boolean {
  const near = findByPlace(walls, ({ start, end }) => boxOfLine(start, end));
  return (from, to) => {
    const middle = midpoint(from, to);
    const aside = perp(wallDirection({ start: from, end: to }));
    return [VIEW, -VIEW].every((away) => {
      const far = along(middle, aside, away);
      return near(boxOfLine(middle, far)).some(({ start, end }) => {
        const hit = segSegIntersect(middle, far, start, end);
        return hit && hit.t * VIEW > 0.3 && hit.t < 1 && hit.u > -0.02 && hit.u < 1.02;
      });
    });
  };
}

/**
 * Whether anything in the drawing shows a door or a window between two points: a door, a hinge of which nobody knows
 * where its leaf shuts, or lines from jamb to jamb.
 */
export function signTest(
  { swings, wallSegments, looseSegments, doorLines, glazing }: PlanCollection,
  doors: readonly ClosedDoor[],
): (from: Point, to: Point) => boolean {
  const shutNear = findByPlace(
    doors.flatMap(({ arcs }) => arcs),
    ({ center }) => boxOfLine(center),
  );
  // Doors may be drawn twice.
  const astray = swings.filter(({ center }) => shutNear(boxOfLine(center), TWICE).length === 0);
  const astrayNear = findByPlace(astray, ({ center }) => boxOfLine(center));
  const doorsNear = findByPlace(doors, ({ a, b }) => boxOfLine(midpoint(a, b)));
  const lines = [...wallSegments, ...looseSegments, ...doorLines, ...glazing].filter(({ dashed }) => !dashed);
  const linesNear = findByPlace(lines, ({ a, b }) => boxOfLine(a, b));
  return (from, to) => {
    const gap = { start: from, end: to };
    const width = wallLength(gap);
    // Not the door of the wall across, beside its end.
    const isInGap = ({ a, b }: ClosedDoor) =>
      distPointSeg(midpoint(a, b), from, to) < HINGE && angleDiff(segAngle({ a, b }), segAngle({ a: from, b: to })) < 1;
    const isInside = ({ a, b }: PlanSegment) =>
      angleDiff(segAngle({ a, b }), segAngle({ a: from, b: to })) < 0.05 &&
      distPointSeg(midpoint(a, b), from, to) < 0.2;
    const inside = linesNear(boxOfLine(from, to), 0.2)
      .filter(isInside)
      .map(({ a, b }) => stretchOn(gap, { start: a, end: b }))
      .filter(([p, q]) => p > -PAST || q < width + PAST);
    return (
      astrayNear(boxOfLine(from, to), HINGE).some(
        ({ center, radius }) => radius < width + FRAME && distPointSeg(center, from, to) < HINGE,
      ) ||
      doorsNear(boxOfLine(from, to), HINGE).some(isInGap) ||
      unionLength(inside.map(([p, q]) => [Math.max(0, p), Math.min(width, q)])) > 0.6 * width
    );
  };
}

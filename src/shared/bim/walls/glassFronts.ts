import { angleDiff, lineIntersect, lineSignedDist, segAngle } from "../../geometry/segment";
import { dist, norm, type Point, perp, sub } from "../../geometry/vector";
import type { OpeningCluster, PlanSegment } from "../plan/types";
import { along, isNear, pointBetween, stretchOn, wallAngle, wallLength, wallMiddle } from "./measures";
import { mergeCollinearSegments } from "./mergeSegments";
import type { WallAxis } from "./wallAxis";
import { wallComponents } from "./wallComponents";
import type { WallEnd } from "./wallEnds";
import { WallIndex } from "./wallIndex";

/** Metres. */
const SHORTEST = 0.8;
/** Between the first and the last line of one front. */
const DEEPEST = 0.35;
/** From a front's end to what holds it. */
const REACH = 0.35;

interface GlassFronts {
  walls: WallAxis[];
  symbols: OpeningCluster[];
  /** All glazing but what lies flat. */
  panes: PlanSegment[];
}

/** Gives a wall, all window, to glazing that stands in none: a curtain wall, a shop front, a glass partition. */
export function glassFronts(
  input: readonly WallAxis[],
  glazing: readonly PlanSegment[],
  isSolid: (p: Point) => boolean,
): GlassFronts {
  const index = new WallIndex(input);
  const found = frontsOf(freeRuns(glazing, index));
  const made = found.map(frontWall);
  const single = new Set(made.filter((_, i) => found[i].low === found[i].high));
  const fronts = new WallIndex(made);
  const isAtWall = (end: Point, own: WallAxis) => {
    const onward = norm(sub(end, wallMiddle(own)));
    return [0, 0.1, 0.2, 0.3].some((t) => isSolid(along(end, onward, t))) || isHeld(end, own, index);
  };
  const endsAtWalls = (own: WallAxis) => [own.start, own.end].filter((end) => isAtWall(end, own));
  const held = made.filter((own) =>
    [own.start, own.end].every((end) => isAtWall(end, own) || isHeld(end, own, fronts)),
  );
  const groups = wallComponents(held, REACH).map((group) => group.map((i) => held[i]));
  const isOfHouse = (group: WallAxis[]) => group.flatMap(endsAtWalls).length > 1;
  const isPane = (wall: WallAxis, { length }: WallAxis[]) =>
    !single.has(wall) || (length === 1 && isHeldSquare(wall, index));
  const upright = groups.filter(isOfHouse).flatMap((group) => group.filter((wall) => isPane(wall, group)));
  // Panes that hold one another alone are a lantern in the roof, or the windows of an elevation.
  const lying = groups.flatMap((group) =>
    group.filter((wall) => !upright.includes(wall) && (group.length > 1 || !isPane(wall, group))),
  );
  const others = new WallIndex([...input, ...upright]);
  const walls = upright.map((wall) => ({
    ...wall,
    start: cornerAt("start", wall, others),
    end: cornerAt("end", wall, others),
  }));
  const panes = glazing.filter((line) => !lying.some((wall) => isIn(line, wall)));
  return { walls, symbols: walls.map(allWindow), panes };
}

/** What is left of the glazing without the windows in walls, in one piece each. */
function freeRuns(glazing: readonly PlanSegment[], walls: WallIndex<WallAxis>): PlanSegment[] {
  // The sides of a window run across its wall: in a thick one they are long enough for a front.
  const isInWall = (line: PlanSegment) =>
    [0.2, 0.5, 0.8].filter((share) => {
      const p = pointBetween(line.a, line.b, share);
      const beside = (wall: WallAxis) => (angleDiff(wallAngle(wall), segAngle(line)) < 0.1 ? 0.3 : 0.01);
      return walls.near(walls.thickest + 0.35, p).some((wall) => isNear(p, wall, wall.thickness / 2 + beside(wall)));
    }).length > 1;
  const free = glazing.filter((line) => !isInWall(line));
  return mergeCollinearSegments(free, 0.01, 0.3).filter((line) => dist(line.a, line.b) >= SHORTEST && !isInWall(line));
}

const isHeld = (end: Point, own: WallAxis, walls: WallIndex<WallAxis>): boolean =>
  walls.near(REACH + walls.thickest, end).some((wall) => wall !== own && isNear(end, wall, wall.thickness / 2 + REACH));

/** What is drawn as one line, and slants or goes on beside it, is a wire, the edge of a roof or a light in it. */
const isHeldSquare = (own: WallAxis, walls: WallIndex<WallAxis>): boolean =>
  walls
    .near(REACH + walls.thickest, own.start, own.end)
    .some((wall) => angleDiff(wallAngle(wall), wallAngle(own)) > Math.PI / 2 - SQUARE);

/** Radians. */
const SQUARE = 0.005;

const isIn = ({ a, b }: PlanSegment, wall: WallAxis): boolean =>
  [a, b].every((p) => isNear(p, wall, wall.thickness / 2 + 0.02));

/** Where the front's axis meets that of the wall that holds its end: panes stop at their frames. */
function cornerAt(end: WallEnd, wall: WallAxis, others: WallIndex<WallAxis>): Point {
  const corners = others.near(REACH + others.thickest, wall[end]).flatMap((other) => {
    if (angleDiff(wallAngle(wall), wallAngle(other)) < 0.2) return [];
    const corner = lineIntersect(wall.start, wall.end, other.start, other.end);
    return corner && isNear(corner, other, REACH) && dist(corner, wall[end]) < 2 * REACH ? [corner] : [];
  });
  return corners.sort((p, q) => dist(p, wall[end]) - dist(q, wall[end]))[0] ?? wall[end];
}

/** Lines side by side, with the offsets of the outermost from the longest one. */
interface Front {
  line: PlanSegment;
  low: number;
  high: number;
}

function frontsOf(lines: readonly PlanSegment[]): Front[] {
  const fronts: Front[] = [];
  for (const line of lines.toSorted((p, q) => dist(q.a, q.b) - dist(p.a, p.b))) {
    const beside = fronts.find((front) => isBeside(line, front));
    if (!beside) {
      fronts.push({ line, low: 0, high: 0 });
      continue;
    }
    const offset = lineSignedDist(beside.line.a, beside.line.b, line.a);
    beside.low = Math.min(beside.low, offset);
    beside.high = Math.max(beside.high, offset);
  }
  return fronts;
}

function isBeside({ a, b }: PlanSegment, { line, low, high }: Front): boolean {
  if (angleDiff(segAngle(line), segAngle({ a, b })) > 0.02) return false;
  const offset = lineSignedDist(line.a, line.b, a);
  if (Math.max(offset, high) - Math.min(offset, low) > DEEPEST) return false;
  const [from, to] = stretchOn({ start: line.a, end: line.b }, { start: a, end: b });
  return Math.min(to, dist(line.a, line.b)) - Math.max(0, from) >= 0.5 * dist(a, b);
}

function frontWall({ line, low, high }: Front): WallAxis {
  const aside = perp(norm(sub(line.b, line.a)));
  const [start, end] = [line.a, line.b].map((p) => along(p, aside, (low + high) / 2));
  const thickness = Math.max(0.06, Math.min(0.2, high - low));
  return { start, end, thickness, ids: line.ids, partition: false, startExt: 0, endExt: 0 };
}

const allWindow = (wall: WallAxis): OpeningCluster => ({
  kind: "window",
  points: [wall.start, wall.end],
  arcRadii: [],
  segLengths: [wallLength(wall)],
  sourceIds: wall.ids,
  jambs: [wall.start, wall.end],
});

import { bboxOfPoints } from "../../geometry/box";
import { pointInPolygon } from "../../geometry/polygon";
import { angleDiff, distPointSeg, type Segment, segAngle } from "../../geometry/segment";
import { add, dist, mul, norm, type Point, perp, sub } from "../../geometry/vector";
import type { OpenSide } from "../floor/openSides";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import { ringEdges } from "../geometry/ringEdges";
import { GARAGE } from "../openings/garageGates";
import type { PlacedOpening } from "../openings/placeOpenings";
import type { PlanSegment } from "../plan/types";
import {
  along,
  isNear,
  midpoint,
  onLineOf,
  wallAngle,
  wallDirection,
  wallLength,
  wallMiddle,
  widestOffset,
} from "../walls/measures";
import type { WallAxis } from "../walls/wallAxis";
import { WallIndex } from "../walls/wallIndex";
import type { FaceSpace, OpenFronts } from "./types";

/** Metres. */
const NARROWEST = 0.9;
/** Of a room's outline: what lies open farther is a porch. */
const MOST_OPEN = 0.3;
/** Metres between two ways over one opening, from the walls on either side. */
const SAME_FRONT = 0.5;
/** Metres of a front beside its opening. Where it leads on from a wall, they reach into that, and leave no slit. */
const JOINT = 0.02;

/** The wall that would close an open side. */
export const frontWall = ({ a, b, thickness }: OpenSide): WallAxis => ({
  start: a,
  end: b,
  thickness,
  ids: [],
  partition: false,
  startExt: 0,
  endExt: 0,
});

/**
 * Walls where a room lies open to the outside over a stretch of its outline: a garage door, a bay or a glass front fills
 * them. A room that is open for the most part is a porch and stays so.
 */
export function openFronts(
  sides: readonly OpenSide[],
  rooms: readonly FaceSpace[],
  walls: readonly WallAxis[],
): OpenFronts {
  const index = new WallIndex(walls);
  const runsBesideWall = ({ a, b }: Segment, middle: Point) =>
    index
      .near(SAME_FRONT, middle)
      .some((wall) => angleDiff(wallAngle(wall), segAngle({ a, b })) < 0.1 && isNear(middle, wall, SAME_FRONT));
  const fronts: { side: OpenSide; room: FaceSpace }[] = [];
  for (const side of sides.toSorted((p, q) => dist(q.a, q.b) - dist(p.a, p.b))) {
    if (dist(side.a, side.b) < NARROWEST) break;
    const middle = midpoint(side.a, side.b);
    if (fronts.some((other) => distPointSeg(middle, other.side.a, other.side.b) < SAME_FRONT)) continue;
    if (runsBesideWall(side, middle)) continue;
    const aside = perp(norm(sub(side.b, side.a)));
    const [room, other] = [-1, 1].flatMap(
      (t) => rooms.find(({ polygon }) => pointInPolygon(along(middle, aside, t * SAME_FRONT), polygon)) ?? [],
    );
    if (room && !other) fronts.push({ side, room });
  }
  const lengthOf = (list: readonly Segment[]) => list.reduce((sum, { a, b }) => sum + dist(a, b), 0);
  const isPorch = (room: FaceSpace) =>
    lengthOf(fronts.filter((front) => front.room === room).map(({ side }) => side)) >
    MOST_OPEN * lengthOf(ringEdges(room.polygon));
  const closed = fronts
    .filter(({ room }) => !isPorch(room))
    .map(({ side, room }): [WallAxis, FaceSpace] => [leadingOn(frontWall(side), index), room]);
  return new Map(closed);
}

/** Of the lines of a window two were found. Where they lie in the way on from a wall, all of it is the front. */
function leadingOn(front: WallAxis, walls: WallIndex<WallAxis>): WallAxis {
  const wall = walls
    .near(SAME_FRONT, front.start, front.end)
    .find(
      (wall) =>
        angleDiff(wallAngle(wall), wallAngle(front)) < 0.05 &&
        widestOffset(wall, front) + front.thickness / 2 < wall.thickness / 2 + 0.01 &&
        [front.start, front.end].some((end) => isNear(end, wall, SAME_FRONT)),
    );
  if (!wall) return front;
  const aside = mul(wallDirection(front), JOINT);
  const [start, end] = [sub(front.start, aside), add(front.end, aside)].map((p) => onLineOf(wall, p));
  return { ...front, start, end, thickness: wall.thickness };
}

/** Metres. */
const NARROWEST_DOORWAY = 0.6;
const WIDEST_DOORWAY = 1.4;
/** From the middle of a doorway to the floor on either side. */
const BESIDE_DOORWAY = 0.4;
/** Beyond the face of a wall. */
const AT_WALL = 0.1;

/**
 * Walls over the doorways between two rooms of which a drawing shows no more than that a wall stops. Two rooms with a
 * door between them have no other way.
 */
export function bareDoorways(
  sides: readonly OpenSide[],
  rooms: readonly FaceSpace[],
  walls: readonly WallAxis[],
  doors: readonly Segment[],
): OpenFronts {
  const index = new WallIndex(walls);
  const isWalled = (p: Point) =>
    index.near(index.thickest, p).some((wall) => isNear(p, wall, wall.thickness / 2 + AT_WALL));
  const near = findByPlace(rooms, ({ polygon }) => bboxOfPoints(polygon));
  const roomsBeside = ({ a, b }: Segment) =>
    [-BESIDE_DOORWAY, BESIDE_DOORWAY].flatMap((away) => {
      const p = along(midpoint(a, b), perp(norm(sub(b, a))), away);
      return near(boxOfLine(p)).find(({ polygon }) => pointInPolygon(p, polygon)) ?? [];
    });
  const joined = doors.map(roomsBeside);
  const found = new Map<WallAxis, FaceSpace>();
  for (const side of sides) {
    const width = dist(side.a, side.b);
    if (width < NARROWEST_DOORWAY || width > WIDEST_DOORWAY || isWalled(midpoint(side.a, side.b))) continue;
    const [room, other] = roomsBeside(side);
    if (!other || room === other || joined.some((pair) => pair.includes(room) && pair.includes(other))) continue;
    joined.push([room, other]);
    found.set(frontWall(side), room);
  }
  return found;
}

/** Metres. */
const BESIDE_FRONT = 0.25;

/** What fills such a wall: a window where panes are drawn along most of it, or else a door. */
export function frontOpenings(
  axes: readonly WallAxis[],
  fronts: OpenFronts,
  lines: readonly PlanSegment[],
): PlacedOpening[] {
  const near = findByPlace(lines, ({ a, b }) => boxOfLine(a, b));
  return [...fronts].map(([front, { name }]): PlacedOpening => {
    const width = wallLength(front) - 2 * JOINT;
    const reach = front.thickness / 2 + BESIDE_FRONT;
    const panes = near(boxOfLine(front.start, front.end), reach).filter(
      ({ a, b }) =>
        angleDiff(segAngle({ a, b }), wallAngle(front)) < 0.05 &&
        [a, b].every((p) => distPointSeg(p, front.start, front.end) < reach),
    );
    return {
      kind: panes.reduce((sum, { a, b }) => sum + dist(a, b), 0) > width / 2 && !GARAGE.test(name) ? "window" : "door",
      wallIndex: axes.indexOf(front),
      offset: JOINT,
      width,
      center: wallMiddle(front),
      sourceIds: [],
    };
  });
}

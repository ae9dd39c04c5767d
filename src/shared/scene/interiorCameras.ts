import { distToRing } from "../bim/geometry/ringEdges";
import type { BimModel, Rooms, Space, Storey } from "../bim/model";
import { roomKeys } from "../bim/namesakes";
import { isIndoors } from "../bim/outside/indoors";
import { modelIndex } from "../bim/outside/modelIndex";
import { type RoomFunction, roomFunctionOf } from "../bim/roomFunctions";
import { isBalcony } from "../bim/spaces";
import { type BBox, bboxGrown, bboxOfPoints, bboxSize, isInBox } from "../geometry/box";
import { pointInPolygon, polygonCentroid, type Ring } from "../geometry/polygon";
import type { Segment } from "../geometry/segment";
import { add, dist, mul, norm, type Point, perp, sub } from "../geometry/vector";
import type { Camera } from "./camera";
import { projectToCamera, type View } from "./frameProjection";
import { rayToPolygon } from "./outsideOfWall";
import { openingsOfStorey } from "./roomEdges";

export const roomViewId = (place: number): string => `int-${place}`;
export const isRoomView = (cameraId: string): boolean => /^int-\d+$/.test(cameraId);

/** One view of every room worth a picture, lowest storey first; none of those that `idOf` gives no id. */
export function interiorCameras(bim: BimModel, idOf?: (room: Space) => string | undefined): Camera[] {
  const cameras: Camera[] = [];
  const upwards = [...bim.storeys].sort((a, b) => a.elevation - b.elevation);
  for (const storey of upwards) {
    const sights = sightsIn(bim, storey);
    const rooms = roomsWorthAView(bim, storey).filter((space) => !isBalcony(space, bim.slabs));
    for (const space of rooms) {
      const floor = space.polygon.length >= 3 ? space.polygon : space.boundary;
      const id = idOf ? idOf(space) : roomViewId(cameras.length);
      if (id === undefined || floor.length < 3) continue;
      const suffix = bim.storeys.length > 1 ? ` (${storey.name})` : "";
      cameras.push({
        id,
        name: `Εσωτερική: ${titleAmong(rooms, space, bim)}${suffix}`,
        type: "interior",
        ...viewAlong(floor, space.elevation, obstaclesIn(bim, storey, floor), sightsOf(floor, sights)),
        room: space.name,
      });
    }
  }
  return cameras;
}

/** Rooms of one name on a floor have the numbers that tell them apart elsewhere, too. */
const titleAmong = (rooms: readonly Space[], room: Space, bim: BimModel): string =>
  (rooms.some((other) => other !== room && other.name === room.name) && roomKeys(bim).get(room)) || room.name;

const PASSED_BY: ReadonlySet<RoomFunction> = new Set(["stair", "corridor", "utility", "closet", "storage", "veranda"]);

export function roomsWorthAView(bim: Rooms, storey: Storey): Space[] {
  const spaces = bim.spaces.filter((space) => space.storey === storey.index && !space.isOpen);
  const rooms = spaces.filter((space) => space.area >= 2.5 && !PASSED_BY.has(roomFunctionOf(space.name)));
  return rooms.length > 0 ? rooms : spaces;
}

/** The walls in and round a room, its columns and tall furniture, and the steps that rise above one's waist. */
function obstaclesIn(bim: BimModel, { index, elevation }: Storey, floor: Ring): Ring[] {
  const walls = modelIndex(bim).wallsNear(index, bboxOfPoints(floor) as BBox);
  const columns = bim.columns.filter(({ storey }) => storey === index);
  const tall = bim.furniture.filter(({ storey, height }) => storey === index && height > 1.4);
  const stairs = bim.stairs.filter(({ storey }) => storey === index);
  const steps = stairs.flatMap((stair) => stair.steps.filter((step) => step.elevation + step.height > elevation + 1));
  return [
    ...walls.map(({ start, end }): Ring => [start, end]),
    ...[...columns, ...steps].map(({ polygon }) => polygon),
    ...tall.map(
      ({ bbox: { minX, minY, maxX, maxY } }): Ring => [
        [minX, minY],
        [maxX, minY],
        [maxX, maxY],
        [minX, maxY],
      ],
    ),
  ];
}

/** What makes a room worth looking at. */
interface Sights {
  /** Openings to the outside. */
  windows: Segment[];
  doors: Segment[];
  /** From corner to corner. */
  furniture: Segment[];
}

function sightsIn(bim: BimModel, { index }: Storey): Sights {
  const isBetweenRooms = ({ a, b }: Segment) => {
    const middle = mul(add(a, b), 0.5);
    const aside = mul(perp(norm(sub(b, a))), BEYOND_WALL);
    return [add(middle, aside), sub(middle, aside)].every((p) => isIndoors(p, index, bim));
  };
  const openings = openingsOfStorey(bim, index);
  return {
    windows: openings.filter((opening) => !isBetweenRooms(opening)),
    doors: openings.filter(isBetweenRooms),
    furniture: bim.furniture
      .filter(({ storey }) => storey === index)
      .map(({ bbox: { minX, minY, maxX, maxY } }) => ({ a: [minX, minY], b: [maxX, maxY] })),
  };
}

/** From the axis of the thickest wall into the room beside it, metres. */
const BEYOND_WALL = 0.5;

/** Those of one room. */
function sightsOf(floor: Ring, { windows, doors, furniture }: Sights): Sights {
  const around = bboxGrown(bboxOfPoints(floor) as BBox, BEYOND_WALL);
  const isOwn = ({ a, b }: Segment) => {
    const middle = mul(add(a, b), 0.5);
    return isInBox(middle, around) && distToRing(middle, floor) < BEYOND_WALL;
  };
  return {
    windows: windows.filter(isOwn),
    doors: doors.filter(isOwn),
    furniture: furniture.filter(({ a, b }) => pointInPolygon(mul(add(a, b), 0.5), floor)),
  };
}

/**
 * Stands at one end of the room and looks along its longer side: to where more of the windows is seen, else more of the
 * furniture, else a door rather than a blank wall. Where a view from corner to corner shows clearly more, it is that.
 */
function viewAlong(floor: Ring, elevation: number, obstacles: readonly Ring[], sights: Sights): View {
  const [width, depth] = bboxSize(bboxOfPoints(floor) as BBox);
  const middle = insidePoint(floor);
  const look = (direction: Point, half: number, fromWall: number, aside = 0) => {
    const past = add(middle, mul(perp(direction), aside));
    const eye = standBack(past, direction, half - fromWall, floor, obstacles);
    const end = add(past, mul(direction, half));
    const view: View = { position: [...eye, elevation + 1.55], target: [...end, elevation + 1.3], fov: 70 };
    return { view, isWhole: isFree(eye, end, obstacles, ROUNDED_CORNER) };
  };
  const along: Point = width >= depth ? [1, 0] : [0, 1];
  const ends = [along, mul(along, -1)].map((direction) => {
    const views = SIDESTEPS.map((aside) => look(direction, Math.max(width, depth) / 2, 0.6, aside));
    return views.find(({ isWhole }) => isWhole) ?? views[0];
  });
  const corners = [-1, 1].flatMap((x) =>
    [-1, 1].map((y) => look(norm([x * width, y * depth]), Math.hypot(width, depth) / 2, 0.9)),
  );
  let best = ends[0].view;
  let seen = seenIn(best, sights, obstacles);
  const compare = (view: View, lead: number) => {
    const seenHere = seenIn(view, sights, obstacles);
    const first = seen.findIndex((amount, i) => Math.abs(amount - seenHere[i]) > lead);
    if (first >= 0 && seenHere[first] > seen[first]) [best, seen] = [view, seenHere];
  };
  compare(ends[1].view, 1);
  const whole = corners.filter(({ isWhole }) => isWhole).map(({ view }) => view);
  for (const view of whole) compare(view, CORNER_LEAD);
  // Of a bare room two walls are better than one.
  return seen.some((amount) => amount > 0) ? best : (whole[0] ?? best);
}

/** From the middle of the room, where a column or the end of a wall stands in the view, metres. */
const SIDESTEPS = [0, 1.2, -1.2];
/** So much more of the picture's width must windows or furniture take up in a view from a corner, percent. */
const CORNER_LEAD = 5;
/** Metres before the far end at which the view may be stopped. */
const ROUNDED_CORNER = 1;

/** Whether somebody sees a place, or comes within so many metres of it. */
function isFree(eye: Point, p: Point, obstacles: readonly Ring[], short: number): boolean {
  const ahead = norm(sub(p, eye));
  const distance = dist(p, eye) - short;
  return obstacles.every((ring) => (rayToPolygon(eye, ahead, ring) ?? distance) >= distance);
}

/** What is nearer than this to the lens is cut off by the picture's edge rather than seen, metres. */
const TOO_NEAR = 1.5;

/** How much of the picture's width each kind of sight takes up, percent. What the edge cuts counts less. */
function seenIn(view: View, { windows, furniture, doors }: Sights, obstacles: readonly Ring[]): number[] {
  const eye: Point = [view.position[0], view.position[1]];
  const widthOf = ({ a, b }: Segment) => {
    const places = Array.from({ length: 9 }, (_, i) => add(a, mul(sub(b, a), i / 8))).filter(
      (p) => dist(p, eye) > TOO_NEAR && isFree(eye, p, obstacles, BEYOND_WALL),
    );
    const seen = places.map((p) => projectToCamera(view, [...p, view.position[2]])).filter(({ inFrame }) => inFrame);
    return seen.length > 1 ? (Math.abs(seen[0].u - seen[seen.length - 1].u) * seen.length) / places.length : 0;
  };
  return [windows, furniture, doors].map((sights) => sights.reduce((sum, sight) => sum + widthOf(sight), 0));
}

/** Half a wall and a little air: nothing may stand this close behind the lens, metres. */
const ELBOW_ROOM = 0.2;
/** What stands this close before it would fill the picture, also beside the middle. */
const CLEAR_VIEW = 1;
const SHOULDER = 0.3;

/**
 * As far from the middle as wished, else as near as it takes to be inside the room and to see its middle; beyond that
 * where a stair fills it. Walls that end in an open-plan room are no part of its outline.
 */
function standBack(middle: Point, along: Point, distance: number, floor: Ring, obstacles: readonly Ring[]): Point {
  const isClear = (eye: Point, sight: number) =>
    pointInPolygon(eye, floor) &&
    !obstacles.some((ring) => pointInPolygon(eye, ring)) &&
    [0, -SHOULDER, SHOULDER].every((aside) => {
      const from = add(sub(eye, mul(along, ELBOW_ROOM)), mul(perp(along), aside));
      const needed = ELBOW_ROOM + (aside === 0 ? sight : Math.min(sight, CLEAR_VIEW));
      return obstacles.every((ring) => (rayToPolygon(from, along, ring) ?? needed) >= needed);
    });
  for (let k = 0; k < 8; k++) {
    const away = distance * (1 - k / 8);
    const eye = sub(middle, mul(along, away));
    if (isClear(eye, away)) return eye;
  }
  for (let k = 0; k < 8; k++) {
    const eye = add(middle, mul(along, (distance * k) / 8));
    if (isClear(eye, CLEAR_VIEW)) return eye;
  }
  return middle;
}

/** The centroid, or for a room that bends round it a point off the middle of the longest side. */
export function insidePoint(floor: Ring, inset = 0.7): Point {
  const centroid = polygonCentroid(floor);
  if (floor.length < 3 || pointInPolygon(centroid, floor)) return centroid;
  const [a, b] = longestSide(floor);
  const middle = mul(add(a, b), 0.5);
  const inwards = mul(perp(norm(sub(b, a))), inset);
  const left = add(middle, inwards);
  if (pointInPolygon(left, floor)) return left;
  const right = sub(middle, inwards);
  return pointInPolygon(right, floor) ? right : centroid;
}

function longestSide(ring: Ring): [Point, Point] {
  let longest: [Point, Point] = [ring[0], ring[1]];
  for (let i = 1; i < ring.length; i++) {
    const side: [Point, Point] = [ring[i], ring[(i + 1) % ring.length]];
    if (dist(...side) > dist(...longest)) longest = side;
  }
  return longest;
}

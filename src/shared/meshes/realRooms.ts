import type { BimModel, ImportedMesh, Space } from "../bim/model";
import { slabCovers } from "../bim/spaces";
import { pointInPolygon } from "../geometry/polygon";
import { type Box3, meshBounds } from "../geometry/triMesh";
import { add, mul, type Point, sub } from "../geometry/vector";
import { perRecord } from "../perRecord";
import { heightsOf } from "./heightsOf";
import { buffersOf } from "./meshBuffers";
import { isSite } from "./meshNames";

/** Metres that somebody needs above a floor. */
export const HEADROOM = 1.8;
/** Metres that a floor may lie off its storey's height. */
const OFF_LEVEL = 0.5;

/** Whether something lies above most of a room. */
export const isCovered = (bim: BimModel, room: Space): boolean =>
  shareOf(bim, room, (z) => z > room.elevation + HEADROOM) >= 0.5;

/** Whether one can stand in it: footings close shapes, too. */
export const hasFloor = (bim: BimModel, room: Space): boolean =>
  shareOf(bim, room, (z) => Math.abs(z - room.elevation) < OFF_LEVEL) > 0;

/** Metres that a covering is thick at most. */
const COVERING = 0.03;

/** The height on which one stands in a room: many files lay a covering on its slab. */
export function floorLevel(bim: BimModel, room: Space): number {
  const isCovering = (z: number) => z > room.elevation && z < room.elevation + COVERING;
  const levels = placesIn(room).map((p) => Math.max(room.elevation, ...heightsAt(bim, p).filter(isCovering)));
  return levels.sort((a, b) => a - b)[Math.floor(levels.length / 2)];
}

/** Of the places in a room over or under which there is something at such a height. */
function shareOf(bim: BimModel, room: Space, isFound: (z: number) => boolean): number {
  const places = placesIn(room);
  return places.filter((p) => heightsAt(bim, p).some(isFound)).length / places.length;
}

/** Its middle, and places near its corners. */
function placesIn({ polygon, centroid }: Space): Point[] {
  const corners = polygon.map((corner) => add(centroid, mul(sub(corner, centroid), 0.8)));
  const inside = [centroid, ...corners].filter((p) => pointInPolygon(p, polygon));
  return inside.length > 0 ? inside : [centroid];
}

const heightsAt = ({ slabs, imported = [] }: BimModel, p: Point): number[] => [
  ...slabs.filter((slab) => slabCovers(slab, p)).map(({ elevation }) => elevation),
  ...imported
    .filter((mesh) => !isSite(mesh) && isOver(boxOf(mesh), p))
    .flatMap((mesh) => heightsOf(buffersOf(mesh), p)),
];

const boxOf = perRecord((mesh: ImportedMesh) => meshBounds(buffersOf(mesh)));

const isOver = (box: Box3 | undefined, [x, y]: Point): boolean =>
  !!box && x >= box.min[0] && x <= box.max[0] && y >= box.min[1] && y <= box.max[1];

import type { BimModel, ImportedMesh, Slab, Space } from "../bim/model";
import { outlineOf, slabCovers } from "../bim/spaces";
import { pointInPolygon, polygonCentroid } from "../geometry/polygon";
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

type Place = Pick<Space, "polygon" | "centroid" | "elevation">;

/** Whether something lies above most of a room. */
export const isCovered = (bim: BimModel, room: Space): boolean =>
  shareOf(bim, room, (z) => z > room.elevation + HEADROOM) >= 0.5;

/** Whether one can stand in it: footings close shapes, too. */
export const hasFloor = (bim: BimModel, room: Space): boolean =>
  shareOf(bim, room, (z) => Math.abs(z - room.elevation) < OFF_LEVEL) > 0;

/** Metres over a floor that no furniture fills: a slab there leaves only a crawl space. */
const CRAWLING = 1;

/** Whether something lies too low over all of it: the walls of footings close shapes under the ground floor, too. */
export const isCrawlSpace = (bim: BimModel, room: Space): boolean =>
  shareOf(bim, room, (z) => z > room.elevation + CRAWLING && z < room.elevation + HEADROOM) === 1;

/** Whether most of it lies under the low end of a roof, as along the eaves of an attic. */
export const isUnderEaves = (bim: BimModel, place: Place): boolean =>
  shareOf(bim, place, (z) => z > place.elevation + COVERING && z < place.elevation + HEADROOM) >= 0.5;

/** Metres that a covering is thick at most. */
const COVERING = 0.03;

/** The height on which one stands in a room: many files lay a covering on its slab. */
export function floorLevel(bim: BimModel, room: Space): number {
  const isCovering = (z: number) => z > room.elevation && z < room.elevation + COVERING;
  const levels = placesIn(room).map((p) => Math.max(room.elevation, ...heightsAt(bim, p).filter(isCovering)));
  return levels.sort((a, b) => a - b)[Math.floor(levels.length / 2)];
}

/**
 * With the topmost slabs as roofs: many programs write flat ones as floors, on a level of their own. Nothing stands on
 * them but parapets, and nothing lies over them.
 */
export function withFlatRoofs(bim: BimModel): BimModel {
  const { walls, columns, spaces, imported = [], slabs } = bim;
  const isHigh = ({ height }: { height: number }) => height >= HEADROOM;
  const feet = [
    ...[...walls, ...columns].filter(isHigh).map(({ elevation }) => elevation),
    ...imported.filter((mesh) => mesh.ifcType.startsWith("IFCWALL")).flatMap((mesh) => footOfWall(mesh) ?? []),
  ];
  const highest = feet.reduce((a, b) => Math.max(a, b), Number.NEGATIVE_INFINITY);
  const isRoof = (slab: Slab) =>
    slab.kind === "floor" &&
    slab.elevation > highest + HEADROOM &&
    !heightsAt(bim, polygonCentroid(outlineOf(slab))).some((z) => z > slab.elevation + OFF_LEVEL) &&
    !spaces.some((room) => room.elevation > slab.elevation - HEADROOM && isCovered(bim, room));
  if (feet.length === 0 || !slabs.some(isRoof)) return bim;
  return { ...bim, slabs: slabs.map((slab) => (isRoof(slab) ? { ...slab, kind: "roof" } : slab)) };
}

function footOfWall(mesh: ImportedMesh): number | undefined {
  const { zMin, zMax } = buffersOf(mesh);
  return zMax - zMin >= HEADROOM ? zMin : undefined;
}

/** Of the places in a room over or under which there is something at such a height. */
function shareOf(bim: BimModel, room: Place, isFound: (z: number) => boolean): number {
  const places = placesIn(room);
  return places.filter((p) => heightsAt(bim, p).some(isFound)).length / places.length;
}

/** Its middle, and places near its corners. */
function placesIn({ polygon, centroid }: Place): Point[] {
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

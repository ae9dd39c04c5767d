import { ccw, pointInPolygon, polygonArea, polygonCentroid, type Ring } from "../../geometry/polygon";
import { angleDiff, segAngle } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";
import { distToRing, ringEdges } from "../geometry/ringEdges";
import { unionRings } from "../geometry/ringUnion";
import {
  isNear,
  offsetsFrom,
  placesBeside,
  pointBetween,
  stretchOn,
  wallAngle,
  wallLength,
  wallMiddle,
} from "../walls/measures";
import { type WallAxis, wallPolygon } from "../walls/wallAxis";
import { WallIndex } from "../walls/wallIndex";
import { simplify } from "./closedFootprint";
import { faceRing } from "./faceRing";
import type { PlanOutline } from "./outline";
import { simplifyRing } from "./simplifyRing";
import type { FaceSpace } from "./types";

export type RoomOutline = Pick<FaceSpace, "polygon" | "boundary">;

/** Square metres; sheds have no outline. */
const SMALLEST_HOUSE = 10;

/** What stands around and beside the rooms of a house. */
export interface House {
  /** With the walls that stand outside. */
  outline: PlanOutline;
  /** Those where a gap is a window, not a door to a porch or to the next room. */
  entrances: ReadonlySet<number>;
  /** Rooms without a roof. */
  balconies: FaceSpace[];
  /** Rooms that are open on one side at least. */
  porches: FaceSpace[];
  /** What is no room, but lies between the wings of the house. */
  yards: FaceSpace[];
}

export function houseAround(
  walled: PlanOutline,
  areas: readonly FaceSpace[],
  axes: readonly WallAxis[],
  columns: readonly Ring[],
  isYard: (area: FaceSpace, isOpen: boolean) => boolean,
): House {
  const index = new WallIndex(axes);
  const isWalled = (p: Point) =>
    index.near(index.thickest, p).some((wall) => isNear(p, wall, wall.thickness / 2 + BESIDE_WALL));
  const sides = areas.map(({ polygon }) => {
    const places = placesAlong(polygon);
    const open = places.filter((p) => !isWalled(p));
    return { open, share: open.length / places.length };
  });
  const yards = areas.filter((area, i) => isYard(area, sides[i].share > 0.1));
  const rooms = areas.filter((area) => !yards.includes(area));
  const openSides = sides.filter((_, i) => !yards.includes(areas[i]));
  const porches = rooms.filter((_, i) => openSides[i].share > 0.2);
  // Open on most sides and without a column there: nothing carries a roof over it.
  const balconies = rooms.filter(
    (_, i) => openSides[i].share > 0.5 && !openSides[i].open.some((p) => liesIn(p, columns, 0.4)),
  );
  const roofed = rooms.filter((room) => !balconies.includes(room));
  const outline = aroundRooms(walled, roofed, axes, columns);
  if (outline === walled) return { outline, entrances: walled.exteriorRefs, balconies, porches, yards };
  const open = roofed.filter((room) => porches.includes(room));
  return {
    outline: { ...outline, exteriorRefs: facades(outline, axes, open) },
    entrances: facades({ ...outline, exteriorRefs: walled.exteriorRefs }, axes),
    balconies,
    porches,
    yards,
  };
}

/**
 * The outline of the house with all its rooms under it, also those that open to the outside, as living rooms and
 * porches do. What stands apart has an outline of its own.
 */
export function aroundRooms(
  outline: PlanOutline,
  rooms: readonly RoomOutline[],
  walls: readonly WallAxis[],
  columns: readonly Ring[],
): PlanOutline {
  const { slabRing, slabRings, ...rest } = outline;
  const rings = ringsOf(outline);
  const open = rooms.filter(({ polygon }) => [polygonCentroid(polygon), ...polygon].some((p) => !liesIn(p, rings)));
  const bare = outline.hasBridges ? withoutBridges(outline, rooms, walls) : null;
  if ((open.length === 0 && !bare) || !slabRing) return outline;
  const areas = open.map(({ boundary }) => faceRing(boundary, walls, 0, "outside"));
  const below = columns.filter((column) => column.some((p) => liesIn(p, areas)));
  const united = unionRings([...(bare ?? rings), ...areas, ...below])
    .map((ring) => simplifyRing(ccw(ring)))
    .filter((ring) => polygonArea(ring) > SMALLEST_HOUSE || rings.some(([p]) => liesIn(p, [ring])));
  if (united.length === 0) return outline;
  const middle = polygonCentroid(slabRing);
  const along = [...walls.keys()].filter((wall) => united.some((ring) => bounds(walls[wall], ring)));
  return {
    ...rest,
    slabRing: united.find((ring) => pointInPolygon(middle, ring)) ?? united[0],
    ...(united.length > 1 && { slabRings: united }),
    exteriorRefs: new Set([...outline.exteriorRefs, ...along]),
  };
}

/**
 * An outline that bridged the gaps between walls is round where the house has a corner towards the inside. Where rooms
 * fill it, they and its walls are the house; null where they leave more open.
 */
function withoutBridges(
  outline: PlanOutline,
  rooms: readonly RoomOutline[],
  walls: readonly WallAxis[],
): Ring[] | null {
  const bridged = ringsOf(outline);
  const house = unionRings([
    ...rooms.map(({ boundary }) => faceRing(boundary, walls, 0, "outside")),
    ...walls.filter((wall) => liesIn(wallMiddle(wall), bridged)).map(wallPolygon),
  ]);
  return areaOf(house) >= FILLED * areaOf(bridged) ? house.map((ring) => simplify(ring, RASTER_STEPS)) : null;
}

/** Metres by which the united edges of slanted walls may go to and fro. */
const RASTER_STEPS = 0.06;
const FILLED = 0.85;

const areaOf = (rings: readonly Ring[]): number => rings.reduce((sum, ring) => sum + Math.abs(polygonArea(ring)), 0);

const ringsOf = ({ slabRing, slabRings }: PlanOutline): Ring[] => slabRings ?? (slabRing ? [slabRing] : []);

/** Of the walls on the outline those that stand outside somewhere, or face one of the `porches` for the most part. */
export function facades(
  outline: PlanOutline,
  walls: readonly WallAxis[],
  porches: readonly RoomOutline[] = [],
): Set<number> {
  const rings = ringsOf(outline);
  const isFacade = (wall: WallAxis) => {
    const places = placesBeside(wall, 0.1);
    const inPorch = places.filter((p) => porches.some(({ polygon }) => pointInPolygon(p, polygon)));
    return inPorch.length > places.length / 4 || !places.every((p) => rings.some((ring) => pointInPolygon(p, ring)));
  };
  return new Set([...outline.exteriorRefs].filter((wall) => isFacade(walls[wall])));
}

const liesIn = (p: Point, rings: readonly Ring[], margin = 0.05) =>
  rings.some((ring) => pointInPolygon(p, ring) || distToRing(p, ring) < margin);

/** Whether one face of a wall is part of the outline. */
const bounds = (wall: WallAxis, outline: Ring): boolean =>
  ringEdges(outline).some(({ a, b }) => {
    if (angleDiff(segAngle({ a, b }), wallAngle(wall)) > 0.03) return false;
    const edge = { start: a, end: b };
    if (offsetsFrom(wall, edge).some((offset) => Math.abs(Math.abs(offset) - wall.thickness / 2) > 0.05)) return false;
    const [from, to] = stretchOn(wall, edge);
    return Math.min(to, wallLength(wall)) - Math.max(from, 0) > 0.5 * Math.min(wallLength(wall), dist(a, b));
  });

/** Metres. */
const BESIDE_WALL = 0.1;

export const placesAlong = (ring: Ring): Point[] =>
  ringEdges(ring).flatMap(({ a, b }) => {
    const steps = Math.max(1, Math.round(dist(a, b) / 0.2));
    return Array.from({ length: steps }, (_, i) => pointBetween(a, b, (i + 0.5) / steps));
  });

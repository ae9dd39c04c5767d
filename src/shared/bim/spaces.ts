import { pointInPolygon, polygonArea, type Ring } from "../geometry/polygon";
import { type Point, round } from "../geometry/vector";
import { distToRing } from "./geometry/ringEdges";
import type { BimModel, Slab, Space } from "./model";

/** Index of the storey that a height lies on: the highest floor at or below it, else the lowest one. */
export function storeyAt(bim: Pick<BimModel, "storeys">, z: number): number {
  const upwards = [...bim.storeys].sort((a, b) => a.elevation - b.elevation);
  // A floor is met from 5 cm below it: a camera set on the floor has rounded heights.
  const below = upwards.filter((storey) => storey.elevation - 0.05 <= z);
  return (below.at(-1) ?? upwards[0])?.index ?? 0;
}

/** A room's outline, on the axes of its walls where they are known. */
export const roomPolygon = (space: Pick<Space, "boundary" | "polygon">): Ring =>
  space.boundary?.length >= 3 ? space.boundary : space.polygon;

export const spaceAround = (spaces: readonly Space[], p: Point): Space | undefined =>
  innermostAround(spaces, p, roomPolygon);

/** The room that a point lies in: of a room inside another one, the inner one. */
export function innermostAround<Room>(
  rooms: readonly Room[],
  p: Point,
  ringOf: (room: Room) => Ring,
): Room | undefined {
  const [first, ...others] = rooms.filter((room) => pointInPolygon(p, ringOf(room)));
  const sizeOf = (room: Room) => Math.abs(polygonArea(ringOf(room)));
  return others.reduce((inner, room) => (sizeOf(room) < sizeOf(inner) ? room : inner), first);
}

/** The name of the room of a storey that a point lies in. */
export const roomAt = ({ spaces }: Pick<BimModel, "spaces">, storey: number, point: Point): string | undefined =>
  spaceAround(
    spaces.filter((space) => space.storey === storey),
    point,
  )?.name;

/** 0 inside; an empty outline is infinitely far. */
export const distToPolygon = (p: Point, ring: Ring): number => (pointInPolygon(p, ring) ? 0 : distToRing(p, ring));

/** The nearest room, no farther than max metres; of equally near ones the first. */
export function nearestSpace(spaces: readonly Space[], p: Point, max: number): Space | null {
  let nearest: Space | null = null;
  let best = Number.POSITIVE_INFINITY;
  for (const space of spaces) {
    const distance = distToPolygon(p, roomPolygon(space));
    if (distance <= max && distance < best) {
      nearest = space;
      best = distance;
    }
  }
  return nearest;
}

/** A slab's outer ring; its holes don't matter to what stands on it. */
export function outlineOf(slab: Slab): Ring {
  // Some imported models store the bare outline in place of a list of rings.
  const [first] = slab.polygon as (Ring | Point)[];
  return (typeof first?.[0] === "number" ? slab.polygon : (first ?? [])) as Ring;
}

/** None in a slab that is stored as its bare outline. */
export const holesOf = (slab: Slab): Ring[] => (slab.polygon[0] === outlineOf(slab) ? slab.polygon.slice(1) : []);

/** What the storey's own walls enclose of a floor, without the roofs that a larger storey below has beside the house. */
export function enclosedBy(slab: Slab): Ring[][] {
  const holes = holesOf(slab);
  const inside = slab.enclosed?.map((ring) => [ring, ...holes.filter(([corner]) => pointInPolygon(corner, ring))]);
  return inside ?? [[outlineOf(slab), ...holes]];
}

export const slabCovers = (slab: Slab, p: Point): boolean => pointInPolygon(p, outlineOf(slab));

/** Whether a place on a floor lies under the open sky, on the roof of a larger storey below. */
export const isOnTerrace = ({ terraces = [] }: Slab, p: Point): boolean =>
  terraces.some(([outline, ...holes]) => pointInPolygon(p, outline) && !holes.some((hole) => pointInPolygon(p, hole)));

/** Whether a room is a balcony or a terrace: it lies on the slab of one, beside the floor of the house. */
export function isBalcony({ storey, centroid, isOpen }: Space, slabs: readonly Slab[]): boolean {
  if (isOpen) return true;
  const kinds = slabs.filter((slab) => slab.storey === storey && slabCovers(slab, centroid)).map(({ kind }) => kind);
  return kinds.includes("balcony") && !kinds.includes("floor");
}

/** Whether a room is no floor area of the house: a balcony or a porch. */
export const isOutdoors = (room: Space, slabs: readonly Slab[]): boolean => !!room.isPorch || isBalcony(room, slabs);

/**
 * Floor area of the rooms without balconies and porches, m²: of one storey, or the sum of what is told of each. Whoever shows a
 * net area asks here.
 */
export function netArea({ spaces, slabs }: Pick<BimModel, "spaces" | "slabs">, storey?: number): number {
  const areas = new Map<number, number>();
  for (const space of spaces) {
    if ((storey ?? space.storey) !== space.storey || isOutdoors(space, slabs)) continue;
    areas.set(space.storey, (areas.get(space.storey) ?? 0) + space.area);
  }
  return round(
    [...areas.values()].reduce((sum, area) => sum + round(area, 1), 0),
    1,
  );
}

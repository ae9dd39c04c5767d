import type { Rooms, Space } from "../bim/model";
import { spaceAround } from "../bim/spaces";
import { pointInPolygon } from "../geometry/polygon";
import { dist } from "../geometry/vector";
import { insidePoint } from "../scene/interiorCameras";

/** What the rooms of the last model are now; those that have gone are missing. */
export type Heirs = ReadonlyMap<Space, Space>;

type Pair = (room: Space, other: Space) => boolean;

const onOneStorey: Pair = (room, other) => room.storey === other.storey;
const haveOneName: Pair = (room, other) => room.name === other.name && onOneStorey(room, other);

/** Unnamed rooms are numbered through on each storey: one that comes, goes or gets a name moves the numbers behind it. */
export const isNumbered = ({ name }: Pick<Space, "name">): boolean => /^Χώρος \d+$/.test(name);

/** Share of its area by which a room may differ that lies elsewhere now. */
const SAME_SIZE = 0.01;

export const haveOneSize: Pair = (room, other) => Math.abs(room.area - other.area) < SAME_SIZE * room.area;

/**
 * Finds the rooms of the last model in this one: by their name in the same place, then by their name elsewhere on the
 * storey, or their size where they have none, then in their place under another name, unless their storey has got another
 * plan.
 */
export function heirsOf(old: Rooms, now: Rooms): Heirs {
  const heirs = new Map<Space, Space>();
  const free = new Set(now.spaces);
  const match = (mayBe: Pair, find: typeof inPlaceOf) => {
    for (const room of old.spaces) {
      const others = heirs.has(room) ? [] : [...free].filter((other) => mayBe(room, other));
      const heir = others.length > 0 && find(room, others);
      if (!heir) continue;
      heirs.set(room, heir);
      free.delete(heir);
    }
  };
  match(haveOneName, inPlaceOf);
  match((room, other) => haveOneName(room, other) && !isNumbered(room), nearestTo);
  const isAllowed: Pair = (room, other) => onOneStorey(room, other) && !room.isReplaced;
  match(
    (room, other) => isAllowed(room, other) && [room, other].every(isNumbered) && haveOneSize(room, other),
    nearestTo,
  );
  match(isAllowed, inPlaceOf);
  return heirs;
}

function inPlaceOf({ polygon }: Space, rooms: readonly Space[]): Space | undefined {
  const inside = insidePoint(polygon);
  // A room too narrow for such a point would be looked for in its neighbour.
  return pointInPolygon(inside, polygon) ? spaceAround(rooms, inside) : undefined;
}

const nearestTo = ({ centroid }: Space, rooms: readonly Space[]): Space =>
  rooms.reduce((best, room) => (dist(room.centroid, centroid) < dist(best.centroid, centroid) ? room : best));

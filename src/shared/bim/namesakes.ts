import type { Point } from "../geometry/vector";
import { perRecord } from "../perRecord";
import type { Rooms, Space } from "./model";
import { nearestSpace, spaceAround } from "./spaces";

// Two bedrooms of one name on a floor are the rule. A room is known by its storey and place.

/** Of rooms that a name means, the one at a place. */
export const namesakeAt = (rooms: readonly Space[], place: Point): Space | undefined =>
  rooms.length < 2
    ? rooms[0]
    : (spaceAround(rooms, place) ?? nearestSpace(rooms, place, Number.POSITIVE_INFINITY) ?? rooms[0]);

/** The room of a note. */
export const roomOfNote = (
  { spaces }: Rooms,
  { room, storey, position }: { room?: string; storey: number; position: Point },
): Space | undefined =>
  namesakeAt(
    spaces.filter((space) => space.name === room && space.storey === storey),
    position,
  );

/** What is kept of a room lies under its name; the next ones of that name have a number behind it. */
export const roomKeys = perRecord(({ spaces }: Rooms): ReadonlyMap<Space, string> => {
  const keys = new Map<Space, string>();
  const counts = new Map<string, number>();
  // From the west on, and right above each other from the south on.
  const order = ({ centroid: [x, y] }: Space) => x + y / 3;
  for (const space of spaces.toSorted((a, b) => a.storey - b.storey || order(a) - order(b))) {
    const count = (counts.get(space.name) ?? 0) + 1;
    counts.set(space.name, count);
    keys.set(space, space.key ?? (count === 1 ? space.name : `${space.name} (${count})`));
  }
  return keys;
});

/** Under which of these a note's room is kept. */
export function keyOfNote(bim: Rooms | null, note: { room?: string; storey: number; position: Point }): string {
  const room = bim && roomOfNote(bim, note);
  return (room && roomKeys(bim).get(room)) ?? note.room ?? "";
}

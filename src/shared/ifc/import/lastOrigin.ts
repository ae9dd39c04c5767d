import type { Space } from "../../bim/model";
import { round } from "../../geometry/vector";
import type { Point3 } from "../../geometry/vector3";

/** Metres by which most rooms may lie elsewhere than in the last version. */
const SAME_PLACE = 0.1;

/**
 * Where the origin of the last version lies in a file that was written in other coordinates, as those of a national grid:
 * most rooms, by their names, lie there as they did. Undefined where they don't.
 */
export function originByRooms(rooms: readonly Space[], last: readonly Space[]): Point3 | undefined {
  const before = alone(last, ({ nameInFile, name }) => nameInFile ?? name);
  const now = alone(rooms, ({ name }) => name);
  const moves = [...before].flatMap(([name, room]): Point3[] => {
    const same = now.get(name);
    if (!same) return [];
    const [[x0, y0], [x, y]] = [room.centroid, same.centroid];
    return [[x - x0, y - y0, same.elevation - room.elevation]];
  });
  // Where more than half of them agree, so does the one in the middle.
  const middle = (axis: number) => moves.map((move) => move[axis]).sort((a, b) => a - b)[moves.length >> 1] ?? 0;
  const origin = [middle(0), middle(1), middle(2)];
  const agreeing = moves.filter((move) => move.every((metres, axis) => Math.abs(metres - origin[axis]) < SAME_PLACE));
  const [x, y, z] = origin.map((metres) => round(metres, 3));
  return agreeing.length > last.length / 2 ? [x, y, z] : undefined;
}

/** The rooms that share their name with no other. */
function alone(rooms: readonly Space[], nameOf: (room: Space) => string): Map<string, Space> {
  const byName = new Map(rooms.map((room) => [nameOf(room), room]));
  for (const room of rooms) if (byName.get(nameOf(room)) !== room) byName.delete(nameOf(room));
  return byName;
}

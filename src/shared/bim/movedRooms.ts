import { round } from "../geometry/vector";
import type { Point3 } from "../geometry/vector3";
import type { Space } from "./model";

/** Metres by which a room may lie elsewhere than most others. */
const TOGETHER = 0.1;

/**
 * How far most rooms of a model have moved together since its last version, by their names in the file. Undefined where
 * they haven't: each has gone its own way, or it is another house.
 */
export function moveOfRooms(last: readonly Space[], now: readonly Space[]): Point3 | undefined {
  const rooms = alone(now);
  const moves = [...alone(last)].flatMap(([name, room]): Point3[] => {
    const same = rooms.get(name);
    if (!same) return [];
    const [[x0, y0], [x, y]] = [room.centroid, same.centroid];
    return [[x - x0, y - y0, same.elevation - room.elevation]];
  });
  // Where more than half of them agree, so does the one in the middle.
  const middle = (axis: number) => moves.map((move) => move[axis]).sort((a, b) => a - b)[moves.length >> 1] ?? 0;
  const common: Point3 = [middle(0), middle(1), middle(2)];
  const agreeing = moves.filter((move) => move.every((metres, axis) => Math.abs(metres - common[axis]) < TOGETHER));
  const [x, y, z] = common.map((metres) => round(metres, 3));
  return agreeing.length > last.length / 2 ? [x, y, z] : undefined;
}

/** The rooms that share their name with no other. */
function alone(rooms: readonly Space[]): Map<string, Space> {
  const nameOf = ({ nameInFile, name }: Space) => nameInFile ?? name;
  const byName = new Map(rooms.map((room) => [nameOf(room), room]));
  for (const room of rooms) if (byName.get(nameOf(room)) !== room) byName.delete(nameOf(room));
  return byName;
}

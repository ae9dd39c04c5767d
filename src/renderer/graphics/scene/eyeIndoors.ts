import type { BimModel, Point3 } from "../../../shared/bim/model";
import { isBalcony } from "../../../shared/bim/spaces";
import { isInBox } from "../../../shared/geometry/box";
import { pointInPolygon } from "../../../shared/geometry/polygon";
import type { Point } from "../../../shared/geometry/vector";
import { rayToPolygon } from "../../../shared/scene/outsideOfWall";

const AROUND = Array.from({ length: 8 }, (_, i): Point => {
  const angle = ((i + 0.5) * Math.PI) / 4;
  return [Math.cos(angle), Math.sin(angle)];
});

/**
 * Whether an eye is in the house: in a room, or where none is known, as within a wall or a doorway, with walls round it.
 * Of eight directions one may lead out of the front door.
 */
export function isEyeIndoors(bim: BimModel, [x, y, z]: Readonly<Point3>): boolean {
  const eye: Point = [x, y];
  if (!isInBox(eye, bim.bbox)) return false;
  const isAtHeight = ({ elevation, height }: { elevation: number; height: number }) =>
    z > elevation && z < elevation + height;
  const rooms = bim.spaces.filter((room) => isAtHeight(room) && pointInPolygon(eye, room.polygon));
  if (rooms.length > 0) return rooms.some((room) => !isBalcony(room, bim.slabs));
  const walls = bim.walls.filter((wall) => wall.kind !== "fence" && isAtHeight(wall));
  const isClosed = (ahead: Point) => walls.some(({ start, end }) => rayToPolygon(eye, ahead, [start, end]) !== null);
  return AROUND.filter(isClosed).length >= AROUND.length - 1;
}

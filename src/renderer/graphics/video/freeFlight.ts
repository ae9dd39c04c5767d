import type { BimModel, Point3 } from "../../../shared/bim/model";
import { slabCovers } from "../../../shared/bim/spaces";
import { add, cross, mul, norm, type Point, sub } from "../../../shared/geometry/vector";
import type { IsFree } from "./cameraPaths";

/** So much room a flight keeps from the end of a wall, metres. */
const BESIDE_WALL = 0.3;

/** Whether a flight in a straight line meets no wall, closed door or floor. */
export const freeFlight =
  ({ walls, slabs }: Pick<BimModel, "walls" | "slabs">): IsFree =>
  (from, to) => {
    const at = (t: number): Point3 => [0, 1, 2].map((axis) => from[axis] + (to[axis] - from[axis]) * t) as Point3;
    const way: Point = [to[0] - from[0], to[1] - from[1]];
    const meetsWall = walls.some(({ start, end, elevation, height }) => {
      const beyond = mul(norm(sub(end, start)), BESIDE_WALL);
      const [a, b] = [sub(start, beyond), add(end, beyond)];
      const side = sub(b, a);
      const denominator = cross(way, side);
      if (Math.abs(denominator) < 1e-9) return false;
      const toWall = sub(a, [from[0], from[1]]);
      const [t, s] = [cross(toWall, side) / denominator, cross(toWall, way) / denominator];
      if (t < 0 || t > 1 || s < 0 || s > 1) return false;
      const [, , z] = at(t);
      return z > elevation && z < elevation + height;
    });
    const meetsFloor = slabs.some((slab) => {
      const t = (slab.elevation - from[2]) / (to[2] - from[2]);
      const [x, y] = at(t);
      return t > 0 && t < 1 && slabCovers(slab, [x, y]);
    });
    return !meetsWall && !meetsFloor;
  };

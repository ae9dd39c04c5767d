import { Vector3 } from "three";
import type { Point3 } from "../../../shared/bim/model";

// Drawing space is metres with z up; the engine has y up.

export const toV3 = ([x, y, z]: Readonly<Point3>): Vector3 => new Vector3(x, z, -y);

export const fromV3 = ({ x, y, z }: Readonly<Vector3>): Point3 => [x, -z, y];

import { MathUtils, type Vector3 } from "three";

/** Metres that an eye outdoors keeps above the ground. */
const CLEARANCE = 0.3;

/** How far an eye may turn down round its target before it would sink into the ground: radians from straight above. */
export const lowestTurn = (eye: Readonly<Vector3>, target: Readonly<Vector3>, ground: number): number =>
  Math.acos(MathUtils.clamp((ground + CLEARANCE - target.y) / eye.distanceTo(target as Vector3), -1, 1));

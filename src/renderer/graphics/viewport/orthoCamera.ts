import { OrthographicCamera, Vector3 } from "three";
import { dirVector } from "../../../shared/scene/directions";
import type { OrthoSide } from "../frame/types";
import { toV3 } from "../kit/axes";
import type { BuiltScene } from "../kit/types";

/** Paper left free beside the building, and above and below it, metres. */
const BESIDE = 1.2;
const ABOVE = 0.8;

/** Looks at one side of the building, or down on it, with all of it in the picture. All sides have one scale. */
export function orthoCamera(
  side: OrthoSide,
  { extents, radius }: Pick<BuiltScene, "extents" | "radius">,
  aspect: number,
  northAngleDeg: number,
): OrthographicCamera {
  const { x, y, z } = extents;
  const [width, depth, height] = [x, y, z].map(([from, to]) => to - from);
  const [middleX, middleY, middleZ] = [x, y, z].map(([from, to]) => (from + to) / 2);
  const [dx, dy] = side === "top" ? [0, 0] : dirVector(side, northAngleDeg);
  const [across, along] = [Math.abs(dx), Math.abs(dy)];
  const widest = Math.max(across * depth + along * width, across * width + along * depth);
  const seen = side === "top" ? [width, depth] : [widest, height];
  const halfWidth = Math.max(seen[0] / 2 + BESIDE, (seen[1] / 2 + ABOVE) * aspect, 1);
  const halfHeight = halfWidth / aspect;

  const camera = new OrthographicCamera(-halfWidth, halfWidth, halfHeight, -halfHeight, 0.1, 10 * radius);
  const middle = toV3([middleX, middleY, middleZ]);
  camera.position.copy(middle).addScaledVector(toV3(side === "top" ? [0, 0, 1] : [dx, dy, 0]), 4 * radius);
  if (side === "top") camera.up = new Vector3(0, 0, -1);
  camera.lookAt(middle);
  return camera;
}

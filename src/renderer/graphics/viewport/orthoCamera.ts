import { Mesh, MeshBasicMaterial, OrthographicCamera, PlaneGeometry, Vector3 } from "three";
import { add, dot, mul, type Point } from "../../../shared/geometry/vector";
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
  { extents, outline, radius }: Pick<BuiltScene, "extents" | "outline" | "radius">,
  aspect: number,
  northAngleDeg: number,
): OrthographicCamera {
  const { z } = extents;
  const corners = cornersOf({ extents, outline: side === "top" ? undefined : outline });
  // In the frame of the side that is seen, or of the drawing.
  const out: Point = side === "top" ? [0, 1] : dirVector(side, northAngleDeg);
  const right: Point = [out[1], -out[0]];
  const [across, deep] = [right, out].map((axis) => spanOf(corners.map((p) => dot(p, axis))));
  const height = z[1] - z[0];
  const seen = side === "top" ? [across.width, deep.width] : [Math.max(across.width, deep.width), height];
  const halfWidth = Math.max(seen[0] / 2 + BESIDE, (seen[1] / 2 + ABOVE) * aspect, 1);
  const halfHeight = halfWidth / aspect;

  const camera = new OrthographicCamera(-halfWidth, halfWidth, halfHeight, -halfHeight, 0.1, 10 * radius);
  const middle = toV3([...add(mul(right, across.middle), mul(out, deep.middle)), (z[0] + z[1]) / 2]);
  camera.position.copy(middle).addScaledVector(toV3(side === "top" ? [0, 0, 1] : [...out, 0]), 4 * radius);
  if (side === "top") camera.up = new Vector3(0, 0, -1);
  camera.lookAt(middle);
  return camera;
}

/**
 * Paper to be held before the camera, over all that lies below the ground: an elevation ends there, and shows no cellar.
 * Whoever looks down sees none of it.
 */
export function paperBelowGround(
  built: Pick<BuiltScene, "extents" | "outline" | "groundAt">,
  camera: OrthographicCamera,
) {
  const ground = Math.min(...cornersOf(built).map((p) => built.groundAt(toV3([...p, 0]))));
  const height = Math.max(0, ground - camera.position.y - camera.bottom);
  const paper = new Mesh(
    new PlaneGeometry(camera.right - camera.left, height),
    new MeshBasicMaterial({ color: "white", toneMapped: false, fog: false }),
  );
  paper.position.set(0, camera.bottom + height / 2, -1);
  return paper;
}

function cornersOf({ extents: { x, y }, outline }: Pick<BuiltScene, "extents" | "outline">): readonly Point[] {
  return outline?.length ? outline : x.flatMap((px) => y.map((py): Point => [px, py]));
}

function spanOf(places: readonly number[]): { width: number; middle: number } {
  const [from, to] = [Math.min(...places), Math.max(...places)];
  return { width: to - from, middle: (from + to) / 2 };
}

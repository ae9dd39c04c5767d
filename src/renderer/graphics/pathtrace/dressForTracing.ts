import { DoubleSide, Mesh, type MeshPhysicalMaterial, type Object3D, type Vector3 } from "three";
import { withTracedParts } from "../frame/mergedScene";
import type { BuiltScene } from "../kit/types";
import { prepareForRealtime, prepareForTracing } from "../scene/prepareScene";
import { withFewerImages } from "./fewerImages";
import { roomLights } from "./roomLights";
import { withPaleSkylight } from "./skyAsLight";
import { installSunDisc } from "./sunDisc";

/**
 * Hands the scene over in the form that path tracers need. They copy it, so when `handOver` returns the view has its
 * own scene back, whatever becomes of the picture. `eye`: engine space.
 */
export function dressedForTracing<Result>(
  built: BuiltScene,
  sunAngularDeg: number,
  eye: Readonly<Vector3>,
  handOver: () => Result,
  lights = roomLights(built, eye),
): Result {
  const removeSunDisc = installSunDisc(built, sunAngularDeg);
  try {
    prepareForTracing(built);
    if (built.isIndoors(eye)) mirrorInWindows(built, 0);
    const handOverAll = () => {
      const { children } = built.root;
      return withFewerImages(children, () => withPlainLeaves(children, handOver));
    };
    return withPaleSkylight(built, () => withTracedParts(built, eye, lights, handOverAll));
  } finally {
    mirrorInWindows(built, 1);
    prepareForRealtime(built, eye);
    removeSunDisc();
  }
}

/**
 * By day a room is hardly seen again in its windows, before the bright view. Here the panes of light that let the day in
 * would be: they are much brighter than what they stand for.
 */
function mirrorInWindows({ glass }: BuiltScene, share: number): void {
  for (const { material, hides } of glass) if (hides > 0) material.specularIntensity = share;
}

/** As a crown of leaves is handed over: path tracers find the shade in it, and which side of a leaf they see. */
const LEAVES = { vertexColors: false, side: DoubleSide, flatShading: true };

/** Leaves let through as much light as they throw back, which a surface can't. */
const SHINES_THROUGH = 2;

/** Runs `work` while leaves are dressed so: by their own colours what is dark already would be black. */
function withPlainLeaves<Result>(parts: readonly Object3D[], work: () => Result): Result {
  const materials = new Set(
    parts.flatMap((part) => (part instanceof Mesh ? (part.material as MeshPhysicalMaterial) : [])),
  );
  const leaves = [...materials].filter(({ vertexColors }) => vertexColors);
  const own = leaves.map(({ vertexColors, side, flatShading, color }) => ({ vertexColors, side, flatShading, color }));
  for (const material of leaves) {
    Object.assign(material, LEAVES, { color: material.color.clone().multiplyScalar(SHINES_THROUGH) });
  }
  try {
    return work();
  } finally {
    for (const [i, material] of leaves.entries()) Object.assign(material, own[i]);
  }
}

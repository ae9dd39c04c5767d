import { DoubleSide, type Light, type PerspectiveCamera, Ray, Vector3, type WebGLRenderer } from "three";
import type { MeshBVH } from "three-mesh-bvh";
import { withMergedParts } from "../frame/mergedScene";
import { drawSceneMaps } from "../frame/sceneMaps";
import type { BuiltScene } from "../kit/types";
import { roomLights } from "./roomLights";

/** The picture is looked at in so many places. */
const WIDTH = 128;
const HEIGHT = 72;

/** Lamps beyond the nearest ones light a place too weakly to matter. */
const NEAREST = 6;

/** Rays start clear of their surface and end clear of the bulb, metres. */
const OFF_SURFACE = 0.02;
const OFF_LAMP = 0.2;

interface Lamp {
  light: Light;
  place: Vector3;
  isNeeded: boolean;
  /** From the place that is looked at, squared. */
  distance: number;
}

/**
 * The lamps that light something in the picture. A path tracer that asks all lamps of a house in turn spends nearly all
 * its rays on other rooms, and takes many times longer to a clear picture. `tree` holds all triangles, in world space.
 */
export function lampsInView(
  renderer: WebGLRenderer,
  built: BuiltScene,
  camera: PerspectiveCamera,
  tree: MeshBVH,
): Light[] {
  const lights = roomLights(built, camera.position);
  return lights.length < 2 ? lights : lampsThatReach(lights, placesInView(renderer, built, camera), tree);
}

export function lampsThatReach(lights: readonly Light[], places: Iterable<Vector3>, tree: MeshBVH): Light[] {
  const lamps = lights.map((light): Lamp => {
    const place = new Vector3().setFromMatrixPosition(light.matrixWorld);
    return { light, place, isNeeded: false, distance: 0 };
  });
  for (const place of places) {
    for (const lamp of nearest(lamps, place)) lamp.isNeeded ||= isFree(place, lamp.place, tree);
  }
  return lamps.filter(({ isNeeded }) => isNeeded).map(({ light }) => light);
}

/** Just above the surfaces that are seen, also through glass. It is always the same vector. */
function* placesInView(renderer: WebGLRenderer, built: BuiltScene, camera: PerspectiveCamera): Generator<Vector3> {
  const glass = new Set(built.glass.map(({ material }) => material));
  const draw = () => drawSceneMaps(renderer, built, camera, WIDTH, HEIGHT, glass);
  const { depths, normals } = withMergedParts(built, draw);
  const slope = Math.tan((camera.fov * Math.PI) / 360);
  const place = new Vector3();
  const normal = new Vector3();
  for (const [i, depth] of depths.entries()) {
    if (depth <= 0) continue;
    const right = (((i % WIDTH) + 0.5) / WIDTH) * 2 - 1;
    const up = 1 - ((Math.floor(i / WIDTH) + 0.5) / HEIGHT) * 2;
    normal
      .fromArray(normals, i * 4)
      .divideScalar(127.5)
      .subScalar(1);
    place.set(right * slope * camera.aspect * depth, up * slope * depth, -depth);
    yield place.addScaledVector(normal, OFF_SURFACE).applyMatrix4(camera.matrixWorld);
  }
}

function nearest(lamps: readonly Lamp[], place: Vector3): Lamp[] {
  const found: Lamp[] = [];
  for (const lamp of lamps) {
    lamp.distance = lamp.place.distanceToSquared(place);
    let rank = found.length;
    while (rank > 0 && found[rank - 1].distance > lamp.distance) rank--;
    if (rank < NEAREST) found.splice(rank, 0, lamp);
    if (found.length > NEAREST) found.pop();
  }
  return found;
}

const ray = new Ray();

/** Whether light comes from the lamp to this place. */
function isFree(place: Vector3, lamp: Vector3, tree: MeshBVH): boolean {
  ray.origin.copy(place);
  ray.direction.copy(lamp).sub(place);
  const distance = ray.direction.length();
  ray.direction.divideScalar(distance);
  return distance < OFF_LAMP || !tree.raycastFirst(ray, DoubleSide, 0, distance - OFF_LAMP);
}

import type { BimModel } from "../bim/model";
import type { Camera } from "./camera";
import { normalizeCameras } from "./cameraSemantics";
import { defaultCameras } from "./defaultCameras";
import { groundSizeFor } from "./defaultSetup";
import type { SceneSetup } from "./setup";

const INTERIOR_ID = /^int-\d+$/;
const GENERATED_ID = /^(?:(?:int|ext)-\d+|aerial|plan-.*)$/;

/**
 * The setup after its model was rebuilt. Rooms come and go, so their cameras are made anew; the outside views stay as
 * the user left them, and go along with a house that is drawn elsewhere or in another unit than `before`. A 3D plan gets
 * all its own views anew. Every other camera is the user's and stays.
 */
export function refreshCameras(setup: SceneSetup, bim: BimModel, before?: BimModel["bbox3"]): SceneSetup {
  const fresh = defaultCameras(bim);
  if (bim.plan3d) {
    const own = setup.cameras.filter((camera) => !GENERATED_ID.test(camera.id));
    const context = { ...setup.context, groundSize: groundSizeFor(bim) };
    return withValidActive({ ...setup, context, cameras: [...fresh, ...own] });
  }
  const kept = setup.cameras.filter((camera) => !INTERIOR_ID.test(camera.id));
  const rooms = fresh.filter((camera) => camera.type === "interior");
  const isElsewhere = before && isAnotherPlace(before, bim.bbox3);
  const follow = isElsewhere ? following(before, bim.bbox3) : (camera: Camera) => camera;
  const context = isElsewhere ? { ...setup.context, groundSize: groundSizeFor(bim) } : setup.context;
  const cameras = [...kept.map(follow), ...rooms];
  return withValidActive(normalizeCameras({ ...setup, context, cameras }, bim).scene);
}

type Box = BimModel["bbox3"];

const sizeOf = ({ min, max }: Box): number => Math.hypot(max[0] - min[0], max[1] - min[1]);

function isAnotherPlace(from: Box, to: Box): boolean {
  const isApart = [0, 1].some((axis) => from.max[axis] < to.min[axis] || to.max[axis] < from.min[axis]);
  const grown = sizeOf(to) / sizeOf(from);
  return isApart || grown > 2 || grown < 0.5;
}

/** Eyes keep their height beside the walls; what looks from above rises with the distance. */
function following(from: Box, to: Box): (camera: Camera) => Camera {
  const grown = sizeOf(to) / sizeOf(from) || 1;
  const along = (axis: 0 | 1, value: number) =>
    (to.min[axis] + to.max[axis]) / 2 + (value - (from.min[axis] + from.max[axis]) / 2) * grown;
  const [oldTop, top] = [from.max[2], to.max[2]];
  const height = (z: number) => (z > oldTop ? top + (z - oldTop) * grown : z * (top / oldTop || 1));
  const at = ([x, y, z]: Camera["position"]): Camera["position"] => [along(0, x), along(1, y), height(z)];
  return (camera) => ({ ...camera, position: at(camera.position), target: at(camera.target) });
}

function withValidActive(setup: SceneSetup): SceneSetup {
  if (setup.cameras.some((camera) => camera.id === setup.activeCameraId)) return setup;
  return { ...setup, activeCameraId: setup.cameras[0]?.id ?? "" };
}

/** The cameras of a model that was set lower by so many metres. */
export function lowerCameras(setup: SceneSetup, metres: number): SceneSetup {
  if (Math.abs(metres) <= 1e-6) return setup;
  const lowered = ([x, y, z]: Camera["position"]): Camera["position"] => [x, y, z - metres];
  const cameras = setup.cameras.map((camera) => ({
    ...camera,
    position: lowered(camera.position),
    target: lowered(camera.target),
  }));
  return { ...setup, cameras };
}

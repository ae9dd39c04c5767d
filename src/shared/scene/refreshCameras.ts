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
 * the user left them. A 3D plan gets all its own views anew. Every other camera is the user's and stays.
 */
export function refreshCameras(setup: SceneSetup, bim: BimModel): SceneSetup {
  const fresh = defaultCameras(bim);
  if (bim.plan3d) {
    const own = setup.cameras.filter((camera) => !GENERATED_ID.test(camera.id));
    const context = { ...setup.context, groundSize: groundSizeFor(bim) };
    return withValidActive({ ...setup, context, cameras: [...fresh, ...own] });
  }
  const kept = setup.cameras.filter((camera) => !INTERIOR_ID.test(camera.id));
  const rooms = fresh.filter((camera) => camera.type === "interior");
  return withValidActive(normalizeCameras({ ...setup, cameras: [...kept, ...rooms] }, bim).scene);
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

import type { BimModel } from "../bim/model";
import type { Camera } from "./camera";
import { aerialCamera, exteriorCameras } from "./exteriorCameras";
import { interiorCameras } from "./interiorCameras";
import { planCameras } from "./planCameras";

/** The views that every model comes with; the first one is shown first. */
export function defaultCameras(bim: BimModel): Camera[] {
  if (bim.plan3d) return planCameras(bim);
  return [...exteriorCameras(bim), aerialCamera(bim), ...interiorCameras(bim)];
}

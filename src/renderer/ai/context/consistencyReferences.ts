import type { ConsistencyRef } from "../../../shared/ai/images";
import type { AiImage, Project } from "../../../shared/project/project";
import type { Camera } from "../../../shared/scene/camera";
import { viewOverlap } from "../../../shared/scene/viewOverlap";
import { base64Of } from "../../lib/dataUrl";
import { store } from "../../store/store";
import { asSeenBy, cameraIn, cameraOf, viewGeometryOf } from "./viewInfo";

/** Views that share less have nothing to agree on. */
const LEAST_OVERLAP = 0.12;

/**
 * The accepted images that a new one of this camera must agree with, the nearest view first. The texts for the models
 * number them from 1, in this order.
 */
export function consistencyRefsFor(cameraId: string, max = 3, project = store().project): ConsistencyRef[] {
  const view = viewGeometryOf(cameraId, project);
  if (!view || project.ai.useConsistency === false) return [];
  const camera = cameraIn(project, cameraId);
  return newestPerView(project)
    .flatMap(([before, image]): ConsistencyRef[] => {
      const own = { imageId: image.id, cameraName: before.name, imageBase64: base64Of(image.dataUrl) };
      if (before === camera) {
        return [{ ...own, shared: ["same view (earlier attempt)"], score: 1, sameCamera: true }];
      }
      const other = viewGeometryOf(before.id, asSeenBy(image, project));
      const overlap = other && viewOverlap(view, other);
      return overlap && overlap.score >= LEAST_OVERLAP ? [{ ...own, ...overlap }] : [];
    })
    .sort((a, b) => b.score - a.score)
    .slice(0, max);
}

/** A camera that was moved has several views. */
function newestPerView(project: Project): [Camera, AiImage][] {
  const newest = new Map<string, [Camera, AiImage]>();
  for (const image of project.aiImages) {
    const camera = cameraOf(image, project);
    if (!camera || image.excluded || !image.dataUrl?.startsWith("data:image/")) continue;
    const { id, position, target, fov } = camera;
    const view = JSON.stringify([id, position, target, fov]);
    const known = newest.get(view)?.[1];
    if (!known || image.createdAt > known.createdAt) newest.set(view, [camera, image]);
  }
  return [...newest.values()];
}

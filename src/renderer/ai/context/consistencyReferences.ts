import type { ConsistencyRef } from "../../../shared/ai/images";
import type { AiImage } from "../../../shared/project/project";
import { viewOverlap } from "../../../shared/scene/viewOverlap";
import { base64Of } from "../../lib/dataUrl";
import { store } from "../../store/store";
import { cameraIn, viewGeometryOf } from "./viewInfo";

/** Views that share less have nothing to agree on. */
const LEAST_OVERLAP = 0.12;

/**
 * The accepted images that a new one of this camera must agree with, the nearest view first. The texts for the models
 * number them from 1, in this order.
 */
export function consistencyRefsFor(cameraId: string, max = 3, project = store().project): ConsistencyRef[] {
  const view = viewGeometryOf(cameraId, project);
  if (!view || project.ai.useConsistency === false) return [];
  return newestPerCamera(project.aiImages)
    .flatMap((image): ConsistencyRef[] => {
      const own = {
        imageId: image.id,
        cameraName: cameraIn(project, image.cameraId)?.name ?? image.cameraId,
        imageBase64: base64Of(image.dataUrl),
      };
      if (image.cameraId === cameraId) {
        return [{ ...own, shared: ["same view (earlier attempt)"], score: 1, sameCamera: true }];
      }
      const other = viewGeometryOf(image.cameraId, project);
      const overlap = other && viewOverlap(view, other);
      return overlap && overlap.score >= LEAST_OVERLAP ? [{ ...own, ...overlap }] : [];
    })
    .sort((a, b) => b.score - a.score)
    .slice(0, max);
}

function newestPerCamera(images: readonly AiImage[]): AiImage[] {
  const newest = new Map<string, AiImage>();
  for (const image of images) {
    if (image.excluded || !image.dataUrl?.startsWith("data:image/")) continue;
    const known = newest.get(image.cameraId);
    if (!known || image.createdAt > known.createdAt) newest.set(image.cameraId, image);
  }
  return [...newest.values()];
}

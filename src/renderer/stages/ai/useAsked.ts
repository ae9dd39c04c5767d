/*
 * Gathers from the project what a camera's cost estimates depend on, and rerenders its user when
 * one of those changes.
 */
import type { Project } from "../../../shared/project/project";
import type { CameraType } from "../../../shared/scene/camera";
import { cameraIn, effectiveCameraOf } from "../../ai/context/viewInfo";
import { useStore } from "../../store/store";
import type { Asked } from "./costs";

export const typeOf = (cameraId: string, project: Project): CameraType =>
  (effectiveCameraOf(cameraId, project)?.cam ?? cameraIn(project, cameraId))?.type ?? "exterior";

/** What the next image of a camera will cost hangs on this. */
export function useAsked(cameraId: string): Asked {
  // Three selectors rather than one: a single selector building an object would return a new one
  // on each read.
  const ai = useStore(({ project }) => project.ai);
  const references = useStore(({ project }) => project.references.filter(({ enabled }) => enabled).length);
  const type = useStore(({ project }) => typeOf(cameraId, project));
  return { ai, references, type };
}

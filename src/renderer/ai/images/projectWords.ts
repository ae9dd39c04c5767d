import type { BimModel } from "../../../shared/bim/model";
import { annotationsSummary } from "../../../shared/bim/notes/noteTexts";
import { scheduleSummary } from "../../../shared/bim/openings/schedule";
import { summarizeBim } from "../../../shared/bim/summarizeBim";
import type { Project } from "../../../shared/project/project";
import type { SceneSetup } from "../../../shared/scene/setup";
import { NO_SCENE } from "../../graphics/frame/types";

/** A project that images can be made of. */
export type DressedProject = Project & { bim: BimModel; scene: SceneSetup };

export function dressed(project: Project): DressedProject {
  if (!project.bim || !project.scene) throw new Error(NO_SCENE);
  return project as DressedProject;
}

/** The building, the user's notes and the opening schedule in words. */
export function buildingInWords({ bim, params, annotations, scene, schedule = [] }: DressedProject): string {
  const parts = [
    summarizeBim(bim, params ?? undefined),
    annotationsSummary(annotations, bim, scene.furnitureVolumes),
    scheduleSummary(bim, schedule),
  ];
  return parts.filter(Boolean).join("\n\n");
}

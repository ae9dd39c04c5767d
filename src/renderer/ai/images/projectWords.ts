import type { BimModel } from "../../../shared/bim/model";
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

/** The building and its opening schedule in words. Its notes are told as each view has them, or every room would get them. */
export const buildingInWords = ({ bim, params, schedule = [] }: DressedProject): string =>
  [summarizeBim(bim, params ?? undefined), scheduleSummary(bim, schedule)].filter(Boolean).join("\n\n");

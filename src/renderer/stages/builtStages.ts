import type { Project } from "../../shared/project/project";
import { visibleStages } from "../../shared/project/stageRules";
import type { StageId } from "../../shared/project/stages";

/** The stages that have a screen. What leads to another one isn't shown. */
export const BUILT_STAGES = [
  "import",
  "plan3d",
  "interpret",
  "params",
  "bim",
  "scene",
  "render",
  "ai",
  "export",
] as const;

export const isBuilt = (stage: StageId): boolean => (BUILT_STAGES as readonly StageId[]).includes(stage);

/** The side list, without the stages that have no screen yet. */
export const listedStages = (project: Project, current: StageId): StageId[] =>
  visibleStages(project, current).filter(isBuilt);

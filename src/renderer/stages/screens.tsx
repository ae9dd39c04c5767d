import { type ComponentType, lazy } from "react";
import type { Project } from "../../shared/project/project";
import { visibleStages } from "../../shared/project/stageRules";
import type { StageId } from "../../shared/project/stages";

/** The screen of each stage that has one; it is loaded when it is first shown. */
export const SCREENS: Partial<Record<StageId, ComponentType>> = {
  import: lazy(async () => ({ default: (await import("./import/ImportStage")).ImportStage })),
  interpret: lazy(async () => ({ default: (await import("./interpret/InterpretStage")).InterpretStage })),
  params: lazy(async () => ({ default: (await import("./params/ParamsStage")).ParamsStage })),
  bim: lazy(async () => ({ default: (await import("./bim/BimStage")).BimStage })),
  scene: lazy(async () => ({ default: (await import("./scene/SceneStage")).SceneStage })),
  render: lazy(async () => ({ default: (await import("./render/RenderStage")).RenderStage })),
};

/** The side list, without the stages that have no screen yet. */
export const listedStages = (project: Project, current: StageId): StageId[] =>
  visibleStages(project, current).filter((stage) => Object.hasOwn(SCREENS, stage));

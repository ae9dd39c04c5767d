import { type ComponentType, lazy } from "react";
import type { StageId } from "../../shared/project/stages";

/** Each screen is loaded when it is first shown. */
export const SCREENS: Record<StageId, ComponentType> = {
  import: lazy(async () => ({ default: (await import("./import/ImportStage")).ImportStage })),
  plan3d: lazy(async () => ({ default: (await import("./plan3d/Plan3DStage")).Plan3DStage })),
  interpret: lazy(async () => ({ default: (await import("./interpret/InterpretStage")).InterpretStage })),
  params: lazy(async () => ({ default: (await import("./params/ParamsStage")).ParamsStage })),
  bim: lazy(async () => ({ default: (await import("./bim/BimStage")).BimStage })),
  scene: lazy(async () => ({ default: (await import("./scene/SceneStage")).SceneStage })),
  render: lazy(async () => ({ default: (await import("./render/RenderStage")).RenderStage })),
  ai: lazy(async () => ({ default: (await import("./ai/AiStage")).AiStage })),
  export: lazy(async () => ({ default: (await import("./export/ExportStage")).ExportStage })),
};

import type { StoreState } from "./state";

/** Whether the drawings and parameters ask for another model than the one that is there. */
export const isOutdated = ({ project, ui }: Pick<StoreState, "project" | "ui">): boolean =>
  project.source === "dxf" && project.bim !== null && (!!ui.stale.bim || !!project.isModelOutdated);

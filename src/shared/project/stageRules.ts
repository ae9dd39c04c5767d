import type { Project } from "./project";
import { STAGE_ORDER, type StageId } from "./stages";

type Facts = Pick<Project, "source" | "floors" | "bim" | "scene" | "plan3d">;

/** May the stage be entered? */
export function stageAvailable(project: Facts, stage: string): boolean {
  const hasFloors = project.floors.length > 0;
  const hasModel = project.bim !== null;
  switch (stage) {
    case "import":
    case "plan3d":
      return true;
    case "interpret":
      return hasFloors;
    case "params":
      return hasFloors || (project.source !== "dxf" && hasModel);
    case "bim":
      return hasFloors || hasModel;
    case "scene":
    case "render":
    case "export":
      return hasModel;
    case "ai":
      return hasModel && project.scene !== null;
    default:
      return false;
  }
}

/** Does the side list show it? How the project was made decides. */
export function stageVisible(project: Facts, stage: string): boolean {
  const fromLayers = project.source === "dxf" && !project.plan3d && project.floors.length > 0;
  switch (stage) {
    case "interpret":
      return fromLayers;
    case "params":
      return fromLayers || (project.source !== "dxf" && project.bim !== null);
    case "bim":
      return !project.plan3d;
    default:
      return true;
  }
}

/** The stages whose results are older than a change before them. */
export function staleStages({ stageStamps, stageChanges = {} }: Project): Partial<Record<StageId, boolean>> {
  const isStale = (stage: StageId, place: number) =>
    STAGE_ORDER.slice(0, place).some((before) => (stageChanges[before] ?? "") > (stageStamps[stage] ?? ""));
  return Object.fromEntries(STAGE_ORDER.filter(isStale).map((stage) => [stage, true]));
}

/** The side list: the stage on screen always stands in it. */
export const visibleStages = (project: Facts, current: string): StageId[] =>
  STAGE_ORDER.filter((stage) => stage === current || stageVisible(project, stage));

/** From 1; 0 for a stage that the side list doesn't show. */
export const stageNumber = (project: Facts, current: string, stage: string): number =>
  visibleStages(project, current).indexOf(stage as StageId) + 1;

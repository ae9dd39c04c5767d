import type { Project } from "../../shared/project/project";
import { activeFloorOf } from "../../shared/project/projectRecord";
import { useStore } from "./store";

/** The storey that the active floor's plan serves, the lowest of several. */
export function activeStorey(project: Project = useStore.getState().project): number {
  const floor = activeFloorOf(project);
  if (!floor || !project.params) return 0;
  const chosen = project.params.storeyPlans?.indexOf(floor.id) ?? -1;
  return chosen >= 0 ? chosen : Math.max(0, project.floors.indexOf(floor));
}

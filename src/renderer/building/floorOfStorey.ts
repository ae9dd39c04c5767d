import { defaultParams, plansFromFloors, storeyPlanIds } from "../../shared/bim/params";
import type { Project } from "../../shared/project/project";
import { useStore } from "../store/store";

/** The id of the floor whose drawing serves a storey; imported models have none. */
export const floorOfStorey = ({ floors, params }: Project, storey: number): string | undefined =>
  floors.length > 0 ? storeyPlanIds(plansFromFloors(floors), params ?? defaultParams())[storey] : undefined;

/** Corrections go to the active floor, and the plan and the lists show it. */
export function activateFloorOf(storey: number): void {
  const { project, setActiveFloor } = useStore.getState();
  const id = floorOfStorey(project, storey);
  if (id && id !== project.activeFloorId) setActiveFloor(id);
}

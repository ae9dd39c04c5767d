import type { Project } from "../../../shared/project/project";
import { activeFloorOf } from "../../../shared/project/projectRecord";

/** Whether windows and doors can be turned into each other. A 3D plan has its openings from its sheets. */
export function canTurnOpenings(project: Project): boolean {
  const { bim, params, source } = project;
  if (!bim?.openings.length || params?.plan3d) return false;
  return source === "ifc" || (source === "dxf" && activeFloorOf(project) !== undefined);
}

/** A plan whose openings were stated takes no further ones; of one that was found a door may have been missed. */
export function canAddOpenings(project: Project): boolean {
  const plan = activeFloorOf(project)?.interpretation.plan;
  return !plan || plan.found === true;
}

import type { Project } from "../../../shared/project/project";
import { activeFloorOf } from "../../../shared/project/projectRecord";

/** Whether windows and doors can be turned into each other. A 3D plan has its openings from its sheets. */
export function canTurnOpenings(project: Project): boolean {
  const { bim, params, source } = project;
  if (!bim?.openings.length || params?.plan3d) return false;
  return source === "ifc" || (source === "dxf" && activeFloorOf(project) !== undefined);
}

import { judgedUnit } from "../bim/roles/judgedUnit";
import { judgeRoles } from "../bim/roles/judgeRoles";
import type { DxfModel } from "../dxf/model";
import { heuristicInterpretation } from "../interpretation/heuristic";
import type { Interpretation } from "../interpretation/record";

/** What a drawing means by its names, then by its lines: first the unit, then what lies on its layers. */
export function readRoles(model: DxfModel): Interpretation {
  const named = heuristicInterpretation(model);
  return judgeRoles(model, { ...named, units: judgedUnit(model, named.units) });
}

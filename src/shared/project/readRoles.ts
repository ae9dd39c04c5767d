import { judgedUnit } from "../bim/roles/judgedUnit";
import { judgeRoles } from "../bim/roles/judgeRoles";
import type { DxfModel } from "../dxf/model";
import { heuristicInterpretation } from "../interpretation/heuristic";
import type { Interpretation, UnitGuess } from "../interpretation/record";

/**
 * What a drawing means by its names, then by its lines: first the unit, unless it is known, then what lies on its
 * layers.
 */
export function readRoles(model: DxfModel, units?: UnitGuess): Interpretation {
  const named = heuristicInterpretation(model);
  return judgeRoles(model, { ...named, units: units ?? judgedUnit(model, named.units) });
}

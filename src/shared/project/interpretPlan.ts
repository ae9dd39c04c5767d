import type { DxfModel } from "../dxf/model";
import type { Interpretation, UnitGuess } from "../interpretation/record";
import { withFoundPlan } from "../reading/plan/foundPlan";
import { readRoles } from "./readRoles";

/** Entities of a drawing whose rooms are looked for before anybody wants its model. */
const SOON = 10_000;

/** What a plan's layers mean; where they give no rooms, with the walls and openings that its lines alone give. */
export const interpretPlan = (dxf: DxfModel, units: UnitGuess): Interpretation =>
  withOwnPlan(dxf, readRoles(dxf, units));

/** The same for roles that are known. */
export function withOwnPlan(dxf: DxfModel, roles: Interpretation): Interpretation {
  const isLarge = dxf.entities.length > SOON && roles.layers.some(({ role }) => role === "wall");
  return isLarge ? roles : withFoundPlan(dxf, roles);
}

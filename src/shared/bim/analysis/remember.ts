import type { DxfModel } from "../../dxf/model";
import { emptyOverrides, type Interpretation } from "../../interpretation/record";
import type { PlanInput } from "../params";
import type { PlanAnalysis } from "./types";

/** Enough for the floors that share a drawing, and for one step back; an analysis can hold many megabytes. */
const KEPT = 4;

/** The latest analyses of each drawing. They live as long as its record does. */
const analyses = new WeakMap<DxfModel, { plan: PlanInput; analysis: PlanAnalysis }[]>();

/**
 * Analyses a plan unless it was done already. Records are replaced and never changed, so the same drawing, the same
 * interpretation and the same place give the same answer. What the user says of single openings and rooms comes later.
 */
export function remember(plan: PlanInput, analyse: (plan: PlanInput) => PlanAnalysis): PlanAnalysis {
  const known = analyses.get(plan.dxf)?.find((entry) => isSamePlan(entry.plan, plan));
  const analysis = known?.analysis ?? analyse(plan);
  // One analysis may have asked for another.
  const others = (analyses.get(plan.dxf) ?? []).filter((entry) => entry !== known);
  analyses.set(plan.dxf, [{ plan, analysis }, ...others].slice(0, KEPT));
  return analysis;
}

export const knownAnalysis = (plan: PlanInput): PlanAnalysis | undefined =>
  analyses.get(plan.dxf)?.find((entry) => isSamePlan(entry.plan, plan))?.analysis;

/** Takes over what was found elsewhere. */
export const learn = (plan: PlanInput, analysis: PlanAnalysis): void => void remember(plan, () => analysis);

/** An analysis of the same plan with other furniture, which changes no wall. */
export const knownButFurniture = (plan: PlanInput): PlanAnalysis | undefined =>
  analyses
    .get(plan.dxf)
    ?.find((entry) => isSamePlace(entry.plan, plan) && isSameBuilding(entry.plan.interp, plan.interp))?.analysis;

const isSamePlan = (a: PlanInput, b: PlanInput): boolean =>
  isSamePlace(a, b) &&
  (a.interp === b.interp ||
    (a.interp.furnitureItems === b.interp.furnitureItems && isSameBuilding(a.interp, b.interp)));

function isSamePlace(a: PlanInput, b: PlanInput): boolean {
  const [ax, ay] = a.offset ?? [0, 0];
  const [bx, by] = b.offset ?? [0, 0];
  return ax === bx && ay === by && (a.rotationDeg ?? 0) === (b.rotationDeg ?? 0);
}

function isSameBuilding(a: Interpretation, b: Interpretation): boolean {
  const fields = new Set([...Object.keys(a), ...Object.keys(b)]) as Set<keyof Interpretation>;
  for (const field of ["furnitureItems", "notes", "overrides", "rooms"] as const) fields.delete(field);
  return (
    [...fields].every((field) => a[field] === b[field]) &&
    areAlike(a.rooms, b.rooms) &&
    areAlike(addedIn(a), addedIn(b)) &&
    areAlike(ignoredIn(a), ignoredIn(b))
  );
}

const NONE = emptyOverrides();
const addedIn = ({ overrides = NONE }: Interpretation) => overrides.extraOpenings;
const ignoredIn = ({ overrides = NONE }: Interpretation) => overrides.ignoredEntityIds;

const areAlike = (a: readonly unknown[], b: readonly unknown[]): boolean =>
  a === b || (a.length === b.length && JSON.stringify(a) === JSON.stringify(b));

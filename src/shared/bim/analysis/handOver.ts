import type { DxfModel } from "../../dxf/model";
import { type FloorAreas, knownAreas } from "../floor/floorAreas";
import { knownUnions } from "../geometry/ringUnion";
import type { PlanInput } from "../params";
import type { Found } from "../plan/perPlaces";
import { knownOutlines } from "./outline";
import { knownRegions } from "./readWalls";
import type { RegionWalls } from "./regionWalls";
import { knownAnalysis, learn } from "./remember";
import type { PlanAnalysis } from "./types";

/** All that is known of a plan: plain data, for whoever asks about another record of the same drawing. */
export interface KnownPlan {
  analysis: PlanAnalysis;
  findings: Findings;
}

/** What was found on the way to an analysis, and needn't be found again for the next one of the same drawing. */
export interface Findings {
  regions: readonly Found<RegionWalls | null>[];
  areas: readonly Found<FloorAreas>[];
  outlines: typeof knownOutlines.known;
  unions: typeof knownUnions.known;
}

export function knownOf(plan: PlanInput): KnownPlan | null {
  const analysis = knownAnalysis(plan);
  return analysis ? { analysis, findings: findingsIn(plan.dxf) } : null;
}

export function learnPlan(plan: PlanInput, { analysis, findings }: KnownPlan): void {
  learn(plan, analysis);
  takeOver(plan.dxf, findings);
}

export const findingsIn = (dxf: DxfModel): Findings => ({
  regions: knownRegions.of(dxf),
  areas: knownAreas.of(dxf),
  outlines: knownOutlines.known,
  unions: knownUnions.known,
});

/** What others have found stays known. */
export function takeOver(dxf: DxfModel, { regions, areas, outlines, unions }: Findings): void {
  knownRegions.learn(dxf, regions);
  knownAreas.learn(dxf, areas);
  knownOutlines.learn(outlines);
  knownUnions.learn(unions);
}

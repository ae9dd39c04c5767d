import { type FloorAreas, knownAreas } from "../floor/floorAreas";
import type { PlanInput } from "../params";
import type { Found } from "../plan/perPlaces";
import { foundIn } from "./analyzePlan";
import { knownRegions } from "./readWalls";
import type { RegionWalls } from "./regionWalls";
import { learn } from "./remember";
import type { PlanAnalysis } from "./types";

/** An analysis on its way from a worker, with what the next one of the same drawing needn't find again. */
export interface AnalysisReport {
  analysis: PlanAnalysis;
  regions: readonly Found<RegionWalls | null>[];
  areas: readonly Found<FloorAreas>[];
}

export function report(plan: PlanInput): AnalysisReport {
  const analysis = foundIn(plan);
  return { analysis, regions: knownRegions.of(plan.dxf), areas: knownAreas.of(plan.dxf) };
}

/** Takes over what was found elsewhere. */
export function takeOver(plan: PlanInput, { analysis, regions, areas }: AnalysisReport): void {
  learn(plan, analysis);
  knownRegions.learn(plan.dxf, regions);
  knownAreas.learn(plan.dxf, areas);
}

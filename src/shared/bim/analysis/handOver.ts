import type { DxfModel } from "../../dxf/model";
import { type FloorAreas, knownAreas } from "../floor/floorAreas";
import { knownUnions } from "../geometry/ringUnion";
import type { Found } from "../plan/perPlaces";
import { knownOutlines } from "./outline";
import { knownRegions } from "./readWalls";
import type { RegionWalls } from "./regionWalls";

/** What was found on the way to an analysis, and needn't be found again for the next one of the same drawing. */
export interface Findings {
  regions: readonly Found<RegionWalls | null>[];
  areas: readonly Found<FloorAreas>[];
  outlines: typeof knownOutlines;
  unions: typeof knownUnions;
}

/** Plain data, for a worker or from one. */
export const findingsIn = (dxf: DxfModel): Findings => ({
  regions: knownRegions.of(dxf),
  areas: knownAreas.of(dxf),
  outlines: knownOutlines,
  unions: knownUnions,
});

/** The findings also hold those that were handed to whoever found them. */
export function takeOver(dxf: DxfModel, { regions, areas, outlines, unions }: Findings): void {
  knownRegions.learn(dxf, regions);
  knownAreas.learn(dxf, areas);
  knownOutlines.splice(0, knownOutlines.length, ...outlines);
  for (const [rings, united] of unions) knownUnions.set(rings, united);
}

import { pointInPolygon, polygonArea, polygonCentroid, type Ring } from "../../geometry/polygon";
import { round } from "../../geometry/vector";
import type { PlanAnalysis } from "../analysis/types";
import { coveredArea } from "../geometry/coveredArea";
import { offsetPolygon } from "../geometry/offsetPolygon";
import { unionWithin } from "../geometry/ringUnion";
import type { Slab, Stair, StairStep } from "../model";
import { holesOf } from "../spaces";
import { voidsOf } from "./voids";

/** Metres round the stair. */
const CLEARANCE = 0.02;
/** Metres between two flights that are no floor to stand on. */
const BETWEEN_FLIGHTS = 0.3;
/** Metres along the edge of a floor, and of a room, on which the walls stand. */
const RIM = 0.1;
/** Of the steps: a room that lies over fewer of them is not the one to which they lead. */
const OWN_SHARE = 0.35;
const TOUCHED = 0.02;

/** What a floor leaves open over these steps. */
export function stairWell(steps: readonly Ring[], plan: PlanAnalysis, floor: Ring): Ring[] {
  const flights = steps.map((step) => [step]);
  const area = coveredArea(flights);
  const places = [...plan.faceSpaces.map(({ polygon }) => polygon), ...voidsOf(plan)];
  const others = places.filter((place) => {
    const share = (area + Math.abs(polygonArea(place)) - coveredArea([[place], ...flights])) / area;
    return share > TOUCHED && share < OWN_SHARE;
  });
  // A stair may be drawn into the wall at which it ends: the hole for it stops there.
  return unionWithin(
    steps.map((step) => offsetPolygon(step, CLEARANCE)),
    {
      without: others.map((place) => offsetPolygon(place, RIM)),
      within: offsetPolygon(floor, -RIM),
      gap: BETWEEN_FLIGHTS,
    },
  );
}

/** Metres of concrete below the risers of a flight. */
const WAIST = 0.15;

/** Steps stand on their floor; where it is open to the stair below, they hang over that one. */
export function overStairwell(stair: Stair, slabs: readonly Slab[]): Stair {
  const wells = slabs.filter(({ kind, storey }) => kind === "floor" && storey === stair.storey).flatMap(holesOf);
  if (wells.length === 0) return stair;
  const hung = (step: StairStep): StairStep => {
    const height = Math.min(step.height, stair.riser + WAIST);
    const isOver = wells.some((well) => pointInPolygon(polygonCentroid(step.polygon), well));
    return isOver ? { ...step, elevation: round(step.elevation + step.height - height, 3), height } : step;
  };
  return { ...stair, steps: stair.steps.map(hung) };
}

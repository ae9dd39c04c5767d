import type { DxfModel } from "../dxf/model";
import type { Point } from "../geometry/vector";
import type { Interpretation } from "../interpretation/record";

/** What the plans do not tell: heights, storeys, roof, stairs. Metres, and degrees where the name says so. */
export interface BuildParams {
  storeys: number;
  storeyHeight: number;
  /** Floor-to-floor heights from the lowest storey on; an entry counts from 2.2 to 8. */
  storeyHeights?: number[];
  /** The user has set `storeyHeight`: above ground it counts for every storey, whatever the drawings say. */
  ownHeight?: true;
  basements?: number;
  slabThickness: number;
  groundSlabThickness: number;
  doorHeight: number;
  windowSill: number;
  windowHeight: number;
  roof: RoofParams;
  /** Clockwise from the drawing's +y axis. */
  northAngleDeg: number;
  location: { lat: number; lon: number; name: string };
  extra: Record<string, unknown>;
  includeFurniture: boolean;
  includeColumns: boolean;
  /** Plan id chosen for each storey. */
  storeyPlans?: string[];
  balcony: { thickness: number; railingHeight: number; parapetHeight: number };
  fenceHeight: number;
  stairs: {
    riserMax: number;
    width: number;
    /** "<plan id>:<stair index>" → walk that stair the other way. */
    flip: Record<string, boolean>;
  };
  plan3d?: { wallHeight: number; ceiling?: true };
}

export interface RoofParams {
  type: "flat" | "gable" | "hip";
  pitchDeg: number;
  overhang: number;
  parapet: number;
  /** Height of the eaves above the top slab, for a pitched roof. */
  eavesOffset?: number;
  ridgeAlong?: "long" | "short";
  /** Cuts the roof into strips at these fractions of its extent across the ridges. */
  ridges?: { axis: "x" | "y"; cuts: number[] };
}

/** Never changed: copy it deeply to start a parameter set. */
export const DEFAULT_PARAMS: Readonly<BuildParams> = {
  storeys: 1,
  storeyHeight: 3,
  slabThickness: 0.2,
  groundSlabThickness: 0.3,
  doorHeight: 2.1,
  windowSill: 0.9,
  windowHeight: 1.3,
  roof: { type: "flat", pitchDeg: 25, overhang: 0.5, parapet: 0.6 },
  northAngleDeg: 0,
  location: { lat: 37.98, lon: 23.73, name: "Αθήνα" },
  extra: {},
  includeFurniture: false,
  includeColumns: true,
  balcony: { thickness: 0.18, railingHeight: 1.05, parapetHeight: 1 },
  fenceHeight: 1.6,
  stairs: { riserMax: 0.18, width: 1, flip: {} },
};

export const defaultParams = (): BuildParams => structuredClone(DEFAULT_PARAMS) as BuildParams;

/** One plan handed to the builder. */
export interface PlanInput {
  id: string;
  name?: string;
  dxf: DxfModel;
  interp: Interpretation;
  /** Metres. */
  offset?: Point;
  rotationDeg?: number;
}

/** What the builder reads of a project's floor. */
export interface PlanFloor {
  id: string;
  name: string;
  dxf: DxfModel;
  interpretation: Interpretation;
  offset: Point;
  rotationDeg: number;
}

export const plansFromFloors = (floors: readonly PlanFloor[]): PlanInput[] =>
  floors.map(({ id, name, dxf, interpretation, offset, rotationDeg }) => ({
    id,
    name,
    dxf,
    interp: interpretation,
    offset,
    rotationDeg,
  }));

export const MAX_STOREYS = 30;

/**
 * The plan that serves each storey: the one chosen for it, and above all chosen ones the same as below. Where nobody has
 * chosen, the plan at its position, the last one upwards.
 */
export function storeyPlanIds(
  plans: readonly Pick<PlanInput, "id">[],
  { storeys, storeyPlans = [] }: Pick<BuildParams, "storeys" | "storeyPlans">,
): string[] {
  const count = Math.min(MAX_STOREYS, Math.max(1, Math.round(storeys) || 1));
  const known = new Set(plans.map((plan) => plan.id));
  return Array.from({ length: count }, (_, storey) => {
    // Basements stand last among the plans, but not on top of the house.
    const chosen = storeyPlans[Math.min(storey, storeyPlans.length - 1)];
    return chosen && known.has(chosen) ? chosen : plans[Math.min(storey, plans.length - 1)].id;
  });
}

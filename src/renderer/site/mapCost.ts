import type { CostEstimate } from "../account/estimates";

/** Of one satellite image. */
export const MAP_COST: CostEstimate = { usd: 0.002, credits: 2 };

import type { PlanCheck } from "../ai/planReading";
import { midpoint } from "../bim/walls/measures";
import { centreOf } from "../geometry/polygon";
import type { FixStep, WeldedPlan } from "../reading/plan/weldedPlan";
import type { SheetFix } from "./types";

/** The number of the first opening and of the first stair on the picture of a model. Walls count from 1. */
export function firstNumbers({ walls, openings }: Pick<WeldedPlan, "walls" | "openings">) {
  const opening = nextHundred(walls.length);
  return { opening, stair: nextHundred(opening + Math.max(0, openings.length - 1)) };
}

/** Two things on one picture never share a number: each kind begins a hundred of its own. */
const nextHundred = (last: number): number => 100 * Math.max(1, Math.ceil(last / 100)) + 1;

/** What a check corrects in the plan whose numbers it was asked with; null when that is nothing. */
export function fixStepOf(answer: PlanCheck, plan: WeldedPlan): FixStep | null {
  const { walls, openings, stairs } = plan;
  const first = firstNumbers(plan);
  const struck = new Set(answer.removeWalls.flatMap((n) => walls[n - 1] ?? []));
  const step = {
    addWalls: answer.addWalls,
    removeWalls: [],
    struckWalls: [...struck].map(({ a, b }) => ({ a, b })),
    addOpenings: answer.addOpenings,
    removeOpenings: answer.removeOpenings.flatMap((n) => {
      const opening = openings[n - first.opening];
      return opening ? [midpoint(opening.a, opening.b)] : [];
    }),
    addStairs: answer.addStairs,
    removeStairs: answer.removeStairs.flatMap((n) => {
      const stair = stairs[n - first.stair];
      return stair ? [centreOf(stair.polygon)] : [];
    }),
  };
  return Object.values(step).some((list) => list.length > 0) ? step : null;
}

/** A finished check laid over the corrections that the sheet has by then. */
export function withCheck(
  fix: SheetFix | undefined,
  step: FixStep | null,
  { notes, model }: Pick<PlanCheck, "notes" | "model">,
  round: number,
): SheetFix {
  return {
    steps: [...(fix?.steps ?? []), ...(step ? [step] : [])],
    notes: [fix?.notes, notes].filter(Boolean).join(" "),
    rounds: round,
    model,
  };
}

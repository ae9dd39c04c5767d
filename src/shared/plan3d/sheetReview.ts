import type { WallNetwork } from "../reading/plan/wallNetwork";
import type { WallRun } from "../reading/plan/wallRuns";
import type { FixStep, PlanFix, WallChoice } from "../reading/plan/weldedPlan";
import type { Plan3DSheet } from "./types";

/** Whether a numbered wall, or a proposal of one, stands: the user's word comes before the review's. */
export function wallIsOn(
  { wallChoice, review }: Pick<Plan3DSheet, "wallChoice" | "review">,
  { n, sure }: Pick<WallRun, "n" | "sure">,
  proposal: boolean,
): boolean {
  if (Object.hasOwn(wallChoice, n)) return wallChoice[n];
  if (proposal) return review ? review.accept.includes(n) : Boolean(sure);
  return !review?.wrong.includes(n);
}

/** What the user, and then the checks, say of a plan as it was read. `net`: the numbered walls of one read by sight. */
export function withUserSteps(sheet: Plan3DSheet, net: WallNetwork | null): PlanFix {
  const { extraWalls, fix, userOpenings } = sheet;
  const drawn: FixStep = { addWalls: extraWalls, removeWalls: [], addOpenings: [], removeOpenings: [] };
  return {
    ...(net && { choice: choiceOf(sheet, net) }),
    steps: [...(extraWalls.length > 0 ? [drawn] : []), ...(fix?.steps ?? [])],
    ...(userOpenings && { own: userOpenings }),
  };
}

/** Where the user's word on a wall differs from the review's. */
function choiceOf(sheet: Plan3DSheet, { runs, proposals }: WallNetwork): WallChoice {
  const { review, wallChoice } = sheet;
  const isOther = (isProposal: boolean) => (run: WallRun) =>
    wallIsOn(sheet, run, isProposal) !== wallIsOn({ review, wallChoice: {} }, run, isProposal);
  const others = [...runs.filter(isOther(false)), ...proposals.filter(isOther(true))];
  return {
    off: new Set(others.filter(({ n }) => !wallChoice[n]).map(({ n }) => n)),
    on: others.filter(({ n }) => wallChoice[n]),
  };
}

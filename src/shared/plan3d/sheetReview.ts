import type { WallReview } from "../reading/plan/planTrace";
import type { WallNetwork } from "../reading/plan/wallNetwork";
import type { WallRun } from "../reading/plan/wallRuns";
import type { PlanFix } from "../reading/plan/weldedPlan";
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

/** The review as the user has changed it. Walls that the user drew are walls that it missed. */
export const effectiveReview = (sheet: Plan3DSheet, { runs, proposals }: WallNetwork): WallReview => ({
  wrong: runs.filter((run) => !wallIsOn(sheet, run, false)).map(({ n }) => n),
  accept: proposals.filter((run) => wallIsOn(sheet, run, true)).map(({ n }) => n),
  missing: [...(sheet.review?.missing ?? []), ...sheet.extraWalls],
  verdicts: sheet.review?.verdicts ?? [],
  notes: sheet.review?.notes ?? "",
  model: sheet.review?.model ?? "",
});

/** The corrections of the checks, then the user's own openings: what the user says stands. */
export function withUserSteps({ fix, userOpenings }: Pick<Plan3DSheet, "fix" | "userOpenings">): PlanFix | null {
  if (!userOpenings || userOpenings.add.length + userOpenings.remove.length === 0) return fix ?? null;
  const step = {
    addWalls: [],
    removeWalls: [],
    addOpenings: userOpenings.add.map((opening) => ({ ...opening, exact: true })),
    removeOpenings: userOpenings.remove,
  };
  return { ...fix, steps: [...(fix?.steps ?? []), step] };
}

import type { Ring } from "../../geometry/polygon";
import { round } from "../../geometry/vector";
import type { Stair, StairStep, Storey } from "../model";
import type { BuildParams } from "../params";
import { buildStair } from "../stairs/buildStair";
import { outlines } from "./outlines";
import { cutHeight, type StoreyPlan } from "./storeys";

/** Stairs up from a storey, and for each the steps that need a hole in the floor above. */
export function storeyStairs(
  level: StoreyPlan,
  isTop: boolean,
  params: BuildParams,
  warnings: string[],
): { stairs: Stair[]; wells: Ring[][] } {
  const clusters = level.plan.col.stairs;
  const cut = cutHeight(params);
  if (cut !== null) {
    const stairs = clusters.flatMap((_, k) => cutStair(stairOf(level, k, 3, params, []), cut, level));
    return { stairs, wells: [] };
  }
  const { height } = level.storey;
  const told = isTop ? [] : warnings;
  const built = clusters.map((_, k) => stairOf(level, k, height, params, told));
  // Upstairs the steps before the front door would hang in the air.
  const stairs = built.flatMap((stair) => (stair && (leadsDown(stair, level) ? level.isGround : !isTop) ? stair : []));
  if (isTop) {
    if (built.some((stair) => !stair || !leadsDown(stair, level))) {
      warnings.push("Κλίμακες στον τελευταίο όροφο δεν μοντελοποιούνται (δεν υπάρχει όροφος από πάνω).");
    }
    return { stairs, wells: [] };
  }
  if (built.includes(null)) {
    warnings.push(`Κλίμακα στο ${level.plan.id}: δεν αναγνωρίστηκαν πατήματα (παράλληλες γραμμές) — παραλείπεται.`);
  }
  // Steps to a half level need none.
  const upwards = stairs.filter(({ totalRise }) => totalRise >= height);
  return { stairs, wells: upwards.map((stair) => lowSteps(stair, level.storey, params.slabThickness)) };
}

/** Metres over a step that let one walk under the floor above. */
const HEADROOM = 2.1;
/** All but the first ones: those leave room enough below the floor above. */
function lowSteps({ steps }: Stair, { elevation, height }: Storey, slabThickness: number): Ring[] {
  const ceiling = elevation + height - slabThickness;
  return steps.filter((step) => step.elevation + step.height > ceiling - HEADROOM).map(({ polygon }) => polygon);
}

export const leadsDown = ({ steps }: Stair, { storey }: StoreyPlan): boolean => steps[0].elevation < storey.elevation;

function stairOf({ storey, plan }: StoreyPlan, k: number, rise: number, params: BuildParams, warnings: string[]) {
  const cluster = plan.col.stairs[k];
  const { riserMax, flip } = params.stairs;
  const options = {
    rise,
    riserMax,
    flip: flip[`${plan.id}:${k}`] === true,
    foot: cluster.foot,
    level: cluster.level,
    house: outlines(plan),
    asDrawn: params.plan3d !== undefined,
  };
  return buildStair(cluster, `ST${storey.index}-${k}`, storey.index, storey.elevation, options, warnings);
}

/** Thinnest slice that a cut leaves of a step. */
const MIN_STEP = 0.04;

function cutStair(stair: Stair | null, cut: number, { storey }: StoreyPlan): Stair | [] {
  if (!stair || stair.steps.length === 0) return [];
  const cutStep = (step: StairStep): StairStep => {
    const base = step.elevation - storey.elevation;
    if (base + step.height <= cut + 0.02) return step;
    const kept = Math.min(cut - MIN_STEP, Math.max(0, base));
    return {
      ...step,
      elevation: round(storey.elevation + kept, 3),
      height: round(Math.max(MIN_STEP, cut - kept), 3),
    };
  };
  return { ...stair, steps: stair.steps.map(cutStep) };
}

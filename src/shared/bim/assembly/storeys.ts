import { pointInPolygon, type Ring } from "../../geometry/polygon";
import { round } from "../../geometry/vector";
import type { PlanAnalysis } from "../analysis/types";
import type { ModelLevel, Storey } from "../model";
import type { BuildParams } from "../params";
import { storeyLabel } from "../storeyLabel";
import { standsOnFloor } from "./outlines";
import { asCellar, withoutGarden } from "./withoutGarden";

/** A storey with the plan that serves it. */
export interface StoreyPlan {
  storey: Storey;
  plan: PlanAnalysis;
  /** Of the storey that stands on it. */
  above?: PlanAnalysis;
  /** Of walls, columns and rooms. */
  wallHeight: number;
  /** At ±0.00: gardens, fences and pools belong to it. */
  isGround: boolean;
  /** Of what stands beside the storey's floor: on the ground storey that of the earth. */
  yard: number;
  /** Its plan is that of the ground storey, with the garden on it. */
  showsGarden: boolean;
}

/** The elevation of what is drawn on a storey's plan: its floor's, or the yard's. */
export const footOf = (points: Ring, { storey, plan, yard }: StoreyPlan): number =>
  yard === storey.elevation || standsOnFloor(points, plan) ? storey.elevation : yard;

/** The height at which a 3D plan is cut open; null for a whole building. */
export function cutHeight({ plan3d }: BuildParams): number | null {
  return plan3d ? Math.min(3, Math.max(0.2, plan3d.wallHeight || 1.1)) : null;
}

/** How far the eaves lie above the height of the top storey, or below it. */
export const eavesOffset = ({ roof }: BuildParams): number =>
  roof.type === "flat" ? 0 : Math.min(3, Math.max(-1.5, roof.eavesOffset ?? 0));

/** Stacks the storeys from the lowest up, `plans` naming the plan of each, and sets the ground storey at 0. */
export function stackStoreys(plans: readonly PlanAnalysis[], params: BuildParams, warnings: string[]): StoreyPlan[] {
  const cut = cutHeight(params);
  const basements = cut === null ? Math.round(params.basements ?? 0) || 0 : 0;
  const ground = Math.min(plans.length - 1, Math.max(0, basements));
  const floors = floorsFromTheFoot(plans, ground, params, warnings);
  return plans.map((plan, index) => {
    const above = floors[index + 1];
    const elevation = round(floors[index] - floors[ground]);
    const height = above === undefined ? heightOf(index, ground, params) : round(above - floors[index]);
    // Under low eaves the rooms are lower, or they would stand out of the roof.
    const lowered = above === undefined ? Math.min(0, eavesOffset(params)) : 0;
    const isGround = index === ground;
    return {
      storey: { index, name: storeyLabel(index - ground), elevation, height },
      plan: isGround || plan.col !== plans[ground].col ? plan : index < ground ? asCellar(plan) : withoutGarden(plan),
      above: plans[index + 1],
      wallHeight: cut ?? round(height - params.slabThickness + lowered, 3),
      isGround,
      yard: elevation,
      showsGarden: plan.id === plans[ground].id,
    };
  });
}

/** Floor levels, counted from the lowest storey's floor. */
function floorsFromTheFoot(
  plans: readonly PlanAnalysis[],
  ground: number,
  params: BuildParams,
  warnings: string[],
): number[] {
  const floors = [0];
  const groundLevel = ownLevel(plans[ground]);
  for (let i = 1; i < plans.length; i++) {
    const below = floors[i - 1];
    const usual = round(below + heightOf(i - 1, ground, params));
    // A repeated plan carries the marks of the storey that it was drawn for.
    const hasOwnMarks = i > ground && plans[i].id !== plans[i - 1].id && !params.ownHeight;
    const marked = hasOwnMarks ? markedFloor(plans[i], below, floors[ground] - groundLevel, usual) : null;
    floors.push(marked ?? usual);
    if (marked !== null) {
      warnings.push(`Στάθμη ορόφου ${i} από το σχέδιο: ${marked.toFixed(2)} m (υψομετρική ένδειξη).`);
    }
  }
  return floors;
}

/**
 * The written level that is the floor above `below`: a plan also names those of landings and of the storeys over it, so
 * the one nearest the `usual` height counts.
 */
function markedFloor(plan: PlanAnalysis, below: number, zero: number, usual: number): number | null {
  const candidates = levelMarks(plan)
    .map((mark) => mark.value + zero)
    .filter((level) => level > below + 2.2 && level < below + 6.5)
    .sort((a, b) => Math.abs(a - usual) - Math.abs(b - usual));
  return candidates.length > 0 ? round(candidates[0]) : null;
}

/** Metres; a written level beyond it is that of another storey. */
const HIGHEST_GROUND_FLOOR = 2;

/** What the ground plan writes into its rooms: a raised one stands at +0.60 or +1.20, and its yard at ±0.00. */
function ownLevel(plan: PlanAnalysis): number {
  const ring = plan.slabRing;
  const inside = levelMarks(plan)
    .filter(({ value, position }) => Math.abs(value) <= HIGHEST_GROUND_FLOOR && ring && pointInPolygon(position, ring))
    .map(({ value }) => value)
    .sort((a, b) => a - b);
  return inside[(inside.length - 1) >> 1] ?? 0;
}

/** Larger values are heights above the sea. */
const levelMarks = (plan: PlanAnalysis) => plan.col.levels.filter((mark) => Math.abs(mark.value) < 60);

function heightOf(index: number, ground: number, { storeyHeights, storeyHeight, ownHeight }: BuildParams): number {
  const own = ownHeight && index >= ground ? undefined : storeyHeights?.[index];
  return typeof own === "number" && own >= 2.2 && own <= 8 ? own : storeyHeight;
}

export const modelLevels = ({ storey, plan }: StoreyPlan): ModelLevel[] =>
  levelMarks(plan).map(({ value, position, text }) => ({ value, position, storey: storey.index, text }));

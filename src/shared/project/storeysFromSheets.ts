import { analyzePlan } from "../bim/analysis/analyzePlan";
import { storeyLabel } from "../bim/storeyLabel";
import type { DxfModel } from "../dxf/model";
import { unitsOfScale } from "../dxf/units";
import { polygonArea } from "../geometry/polygon";
import { type Point, round } from "../geometry/vector";
import type { Interpretation } from "../interpretation/record";
import { bboxArea } from "../reading/sheets/boxes";
import { isTypicalStorey } from "../reading/sheets/sheetWords";
import { layOver, type PlanLines, planLines } from "../reading/study/layOver";
import { isPartOf, standsBeside } from "../reading/study/plansOfHouse";
import type { FolderItem } from "../reading/study/records";
import { isBeside, isNumberedByOrder } from "../reading/study/settle";
import { interpretPlan } from "./interpretPlan";
import { asideOf, joinPlans } from "./joinPlans";
import type { Floor, Project } from "./project";
import { newFloorId } from "./projectRecord";

/** The floors of a building, and their order from the lowest storey up. */
export interface Storeys {
  /** The ground floor and those above it, then the basements from the highest down. */
  floors: Floor[];
  /** The floor that serves each storey, from the lowest up. */
  storeyPlans: string[];
  /** How many storeys lie below the ground floor. */
  basements: number;
}

export interface StackedSheets extends Storeys {
  /** The drawings that are no part of it. */
  left: FolderItem[];
}

interface Plan {
  storey: number;
  /** What it was drawn as; the first gives its name. */
  items: FolderItem[];
  dxf: DxfModel;
  interpretation: Interpretation;
  lines: PlanLines;
}

/** The plans in use, stacked. What stands beside a storey as it is drawn belongs to it, and so does a shed. */
export function storeysFromSheets(items: readonly FolderItem[], project: Pick<Project, "floors">): StackedSheets {
  const used = items.filter(({ sheet, dxf }) => sheet.kind === "plan" && sheet.use && dxf);
  const plans = stack(used.map(asPlan));
  for (const item of items) {
    const house = used.includes(item) ? undefined : plans.find((plan) => isShedOf(plan, item));
    if (house) addBeside(house, asPlan(item));
  }
  plans.sort((a, b) => a.storey - b.storey);
  const below = plans.filter(({ storey }) => storey < 0);
  // Without a ground floor the highest basement is the floor that the others refer to.
  const isGroundless = below.length === plans.length && project.floors.length === 0;
  const basements = below.slice(0, isGroundless ? -1 : undefined);
  const upper = plans.slice(basements.length);
  const ground = project.floors[0] ? groundOf(project.floors[0]) : { lines: upper[0]?.lines, offset: HERE };
  const serving = [...basements, ...upper.flatMap(servingUpTo)];
  const floorOf = (plan: Plan) => {
    const { title, isNamed } = plan.items[0].sheet;
    // What is built is counted from its own ground floor, whatever the drawing was titled; what the user has typed stays.
    const name = (isNamed && title.trim()) || storeyLabel(serving.indexOf(plan) - basements.length);
    return { ...toFloor(plan, ground, plans.length === 1), id: newFloorId(project), name };
  };
  const floors = new Map(plans.map((plan) => [plan, floorOf(plan)]));
  return {
    floors: [...upper, ...basements.toReversed()].flatMap((plan) => floors.get(plan) ?? []),
    storeyPlans: serving.map((plan) => floors.get(plan)?.id ?? ""),
    basements: basements.length,
    left: items.filter((item) => item.dxf && !plans.some((plan) => plan.items.includes(item))),
  };
}

/**
 * A storey that nobody has drawn is like the typical one below it, else like the one above: the ground floor is the one
 * that differs.
 */
function servingUpTo(plan: Plan, i: number, upper: readonly Plan[]): Plan[] {
  if (i === 0) return [plan];
  const below = upper[i - 1];
  const like = isTypicalStorey(below.items[0].sheet.title) ? below : plan;
  return [...Array<Plan>(Math.max(0, plan.storey - below.storey - 1)).fill(like), plan];
}

function asPlan(item: FolderItem): Plan {
  const dxf = item.dxf as DxfModel;
  const interpretation = item.interpretation ?? interpretPlan(dxf, unitsOfScale(item.toMeters));
  return { storey: item.sheet.storey ?? 0, items: [item], dxf, interpretation, lines: planLines(dxf, interpretation) };
}

/** One for each storey: what stands beside a house comes after it. */
function stack(plans: readonly Plan[]): Plan[] {
  const storeys: Plan[] = [];
  for (const plan of plans.toSorted((a, b) => Number(isBeside(a.items[0])) - Number(isBeside(b.items[0])))) {
    const house = storeys.find(({ storey }) => storey === plan.storey);
    if (house) addBeside(house, plan);
    else storeys.push(plan);
  }
  return storeys;
}

/** Makes a plan a part of the house that it is drawn beside, or should be. */
function addBeside(house: Plan, plan: Plan): void {
  const first = { ...house, offset: HERE };
  const second = { ...plan, offset: HERE };
  house.items.push(...plan.items);
  const offset = isPartOf(house.items[0], plan.items[0]) ? HERE : asideOf(first, second);
  Object.assign(house, joinPlans(first, { ...second, offset }));
}

const MOST_IN_SHED = 2000;

/**
 * Whether a drawing that isn't known for anything else is a small building beside the house: a room with its walls. Boxes
 * of single lines are tables, frames and details.
 */
function isShedOf({ items: [house], interpretation }: Plan, item: FolderItem): boolean {
  const { sheet, dxf, toMeters } = item;
  const isKnown = sheet.source === "user" || (sheet.kind === "plan" ? sheet.storey !== null : sheet.confidence >= 0.5);
  if (isKnown || !dxf?.bbox || dxf.entities.length > MOST_IN_SHED || !standsBeside(house, item)) return false;
  const area = bboxArea(dxf.bbox);
  const { faceSpaces, pairCoverage } = analyzePlan({ id: sheet.id, dxf, interp: interpretation });
  const rooms = faceSpaces.reduce((sum, { polygon }) => sum + Math.abs(polygonArea(polygon)), 0);
  return pairCoverage > 0.5 && rooms > 0.5 * area * toMeters ** 2;
}

/** What upper floors are laid over. */
interface Ground {
  lines: PlanLines;
  offset: Point;
}

const HERE: Point = [0, 0];

const groundOf = ({ dxf, interpretation, offset }: Floor): Ground => ({
  lines: planLines(dxf, interpretation),
  offset,
});

function toFloor(plan: Plan, ground: Ground, isAlone: boolean): Omit<Floor, "id" | "name"> {
  const { items, dxf, interpretation, lines } = plan;
  // A single storey needs no place among others.
  const note = isAlone && isNumberedByOrder(items[0]) ? "" : items[0].sheet.note;
  const notes = [interpretation.notes, note].filter(Boolean).join("\n");
  const shift = lines === ground.lines ? HERE : layOver(ground.lines, lines);
  return {
    dxf,
    interpretation: { ...interpretation, notes },
    offset: shift ? [round(shift[0] + ground.offset[0], 3), round(shift[1] + ground.offset[1], 3)] : HERE,
    rotationDeg: 0,
  };
}

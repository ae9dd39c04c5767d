import type { DxfModel } from "../../dxf/model";
import { bboxArea, bboxGap } from "../sheets/boxes";
import { coverage, layOver, type PlanLines } from "./layOver";
import type { FolderItem } from "./records";
import { flightNames } from "./storeyOrder";

/** A plan among others, with its walls. */
export interface WalledPlan {
  /** What it was drawn as. */
  items: readonly FolderItem[];
  dxf: DxfModel;
  lines: PlanLines;
}

/** The plans of a house among several that nothing names: the rest are other houses, or other designs of it. */
export interface HousePlans<Plan> {
  /** The one that the others are measured by. */
  house: Plan;
  storeys: Plan[];
  /** A garage, a shed. */
  beside: Plan[];
}

/** The share that two storeys of a house have in common, at least. */
const COVERS = 0.6;
/** The same for storeys that are drawn in line: an upper one may be far smaller. */
const COVERS_IN_LINE = 0.25;
/** The doors with leaves that a garage has at most. */
const MOST_GARAGE_DOORS = 3;

/** Tells the plans of one house from all others; `known` is one of its storeys that has a name. */
export function plansOfHouse<Plan extends WalledPlan>(plans: readonly Plan[], known?: Plan): HousePlans<Plan> {
  const bySize = plans.toSorted((a, b) => b.dxf.entities.length - a.dxf.entities.length);
  const house = known ?? houseOf(bySize);
  const storeys = storeysOf(house, bySize);
  const beside = bySize.filter((plan) => !storeys.includes(plan) && standsBeside(house.items[0], plan.items[0]));
  return { house, storeys, beside };
}

/** The plan that most others are in line with, of those that hold half as much as the largest. */
function houseOf<Plan extends WalledPlan>(bySize: readonly Plan[]): Plan {
  const large = bySize.filter(({ dxf }) => 2 * dxf.entities.length >= bySize[0].dxf.entities.length);
  const storeys = large.map((house) => storeysInLine(house, bySize).length);
  return large[storeys.indexOf(Math.max(...storeys))];
}

const storeysInLine = <Plan extends WalledPlan>(house: Plan, plans: readonly Plan[]): Plan[] =>
  plans.filter((plan) => {
    if (!isInLine(house, plan)) return false;
    // A garage stands in line with its house, too.
    const mayBeGarage = hasFewDoors(plan) && standsBeside(house.items[0], plan.items[0]);
    return coverage(house.lines, plan.lines) >= (mayBeGarage ? COVERS : COVERS_IN_LINE);
  });

/** Whether a plan has no more doors than a garage, to which nobody climbs. */
const hasFewDoors = ({ items: [{ features }], dxf }: WalledPlan): boolean =>
  (features?.doorArcs ?? 0) <= MOST_GARAGE_DOORS && flightNames(dxf).length === 0;

/** The plans that are storeys of a house, itself included. */
function storeysOf<Plan extends WalledPlan>(house: Plan, plans: readonly Plan[]): Plan[] {
  const inLine = storeysInLine(house, plans);
  return plans.filter((plan) => {
    if (plan === house || !areOnOneSheet(plan, house) || inLine.includes(plan)) return true;
    // Where the house's storeys are in line, what is not belongs to another house.
    if (inLine.length > 0) return false;
    // What stands beside it with the rooms of a dwelling is the storey under its roof.
    const isAttic = !hasFewDoors(plan) && standsBeside(house.items[0], plan.items[0]);
    return coverage(house.lines, plan.lines) >= (isAttic ? COVERS_IN_LINE : COVERS);
  });
}

/** Metres between the places of two storeys on a sheet across the direction that the first was copied in. */
const IN_LINE = 0.1;

/** Whether a plan was copied straight along the sheet from another one, to draw the next storey over it. */
function isInLine(house: WalledPlan, plan: WalledPlan): boolean {
  const shift = plan !== house && areOnOneSheet(plan, house) && layOver(house.lines, plan.lines);
  return shift ? Math.min(...shift.map(Math.abs)) <= IN_LINE : false;
}

export const areOnOneSheet = (a: WalledPlan, b: WalledPlan): boolean => a.items[0].fileIndex === b.items[0].fileIndex;

/** Metres between a house and what belongs to it. */
const BESIDE = 8;

/** Whether a drawing has the place and the size of a garage or a shed beside a house. */
export function standsBeside({ dxf: house, fileIndex }: FolderItem, { dxf, toMeters, ...item }: FolderItem): boolean {
  if (item.fileIndex !== fileIndex || !dxf?.bbox || !house?.bbox) return false;
  return bboxGap(dxf.bbox, house.bbox) * toMeters <= BESIDE && bboxArea(dxf.bbox) <= bboxArea(house.bbox) / 2;
}

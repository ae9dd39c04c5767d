import { bboxOverlap, bboxSize } from "../../geometry/box";
import { bboxArea, bboxGap } from "../sheets/boxes";
import { namesRooms } from "./drawnAgain";
import { copiedBy } from "./drawnOver";
import { coverage, layOver, type PlanLines, planLines, sharedWalls } from "./layOver";
import type { FolderItem } from "./records";
import { flightNames } from "./storeyOrder";

/** The plans of a house among several that nothing names: the rest are other houses, or other designs of it. */
export interface HousePlans {
  /** The one that the others are measured by. */
  house: FolderItem;
  storeys: FolderItem[];
  /** A garage, a shed. */
  beside: FolderItem[];
}

/** The share that two storeys of a house have in common, at least. */
const COVERS = 0.6;
/** The same for storeys that are drawn in line: an upper one may be far smaller. */
const COVERS_IN_LINE = 0.25;
/** The same for one that was begun as a copy, wherever it lies: less is a detail. */
const COVERS_AS_COPY = 0.2;
/** The share of its walls that one of two storeys has over those of the other, at least, where they are not in line. */
const SHARES = 0.6;
/** The doors with leaves that a garage has at most, and its square metres: many plans show their doors without leaves. */
const MOST_GARAGE_DOORS = 3;
const LARGEST_GARAGE = 100;

/** Tells the plans of one house from all others; `known` is one of its storeys that has a name. */
export function plansOfHouse(plans: readonly FolderItem[], known?: FolderItem): HousePlans {
  const house = known ?? houseOf(plans);
  // Symbols may lie about like walls, on the sheet and over the house.
  const roomy = plans.filter((plan) => plan === house || !isEmpty(plan) || isEmpty(house));
  const storeys = storeysOf(house, roomy);
  const beside = roomy.filter(
    (plan) => !storeys.includes(plan) && (standsBeside(house, plan) || isPartOf(house, plan)),
  );
  return { house, storeys, beside };
}

const isEmpty = ({ features }: FolderItem): boolean => features?.floorArea === 0;

/**
 * The plan that most others are in line with, of those that hold half as much as the fullest; of equals one that names
 * its rooms.
 */
function houseOf(plans: readonly FolderItem[]): FolderItem {
  const sizeOf = ({ dxf }: FolderItem) => dxf?.entities.length ?? 0;
  const bySize = livedIn(plans).toSorted((a, b) => sizeOf(b) - sizeOf(a));
  const large = bySize
    .filter((plan) => 2 * sizeOf(plan) >= sizeOf(bySize[0]))
    .sort((a, b) => Number(namesRooms(b)) - Number(namesRooms(a)));
  const storeys = large.map((house) => storeysInLine(house, plans).length);
  return large[storeys.indexOf(Math.max(...storeys))];
}

/** Those with doors and rooms, if there are any: an elevation or a lawn may have more lines than the house. */
function livedIn(plans: readonly FolderItem[]): readonly FolderItem[] {
  const roomy = plans.filter(({ features }) => features?.floorArea);
  const entered = roomy.filter(({ features }) => features?.doorArcs);
  return [entered, roomy, plans].find((list) => list.length > 0) ?? plans;
}

const storeysInLine = (house: FolderItem, plans: readonly FolderItem[]): FolderItem[] =>
  plans.filter((plan) => {
    if (plan === house || !areOnOneSheet(plan, house) || isPartOf(house, plan)) return false;
    const isStraight = isInLine(house, plan);
    if (wasBegunAsCopy(house, plan)) return isStraight || coverage(linesOf(house), linesOf(plan)) >= COVERS_AS_COPY;
    if (!isStraight) return false;
    // A garage stands in line with its house, too.
    const hasGarage = mayBeGarage(house, plan) || mayBeGarage(plan, house);
    return coverage(linesOf(house), linesOf(plan)) >= (hasGarage ? COVERS : COVERS_IN_LINE);
  });

const mayBeGarage = (house: FolderItem, plan: FolderItem): boolean => isLikeGarage(plan) && standsBeside(house, plan);

/** Whether a plan has no more doors and space than a garage, to which nobody climbs. */
const isLikeGarage = ({ features, dxf }: FolderItem): boolean =>
  (features?.doorArcs ?? 0) <= MOST_GARAGE_DOORS &&
  (features?.floorArea ?? 0) <= LARGEST_GARAGE &&
  !(dxf && flightNames(dxf).length > 0);

/** The plans that are storeys of a house, itself included. */
function storeysOf(house: FolderItem, plans: readonly FolderItem[]): FolderItem[] {
  const inLine = storeysInLine(house, plans);
  return plans.filter((plan) => {
    if (plan === house || !areOnOneSheet(plan, house) || inLine.includes(plan) || !plan.interpretation) return true;
    // Where the house's storeys are in line, what is not belongs to another house.
    if (inLine.length > 0 || isPartOf(house, plan)) return false;
    // What stands beside it with the rooms of a dwelling is the storey under its roof.
    const isAttic = !isLikeGarage(plan) && standsBeside(house, plan);
    if (isAttic) return coverage(linesOf(house), linesOf(plan)) >= COVERS_IN_LINE;
    return (
      coverage(linesOf(house), linesOf(plan)) >= COVERS &&
      Math.max(...sharedWalls(linesOf(house), linesOf(plan))) >= SHARES
    );
  });
}

/** Metres between the places of two storeys on a sheet across the direction that the first was copied in. */
const IN_LINE = 0.1;

/** Whether a plan was copied straight along the sheet from another one, to draw the next storey over it. */
function isInLine(house: FolderItem, plan: FolderItem): boolean {
  const shift = layOver(linesOf(house), linesOf(plan));
  return shift ? Math.min(...shift.map(Math.abs)) <= IN_LINE : false;
}

/** Whoever draws a storey over another one keeps what he needs of it, however little they share. */
const wasBegunAsCopy = (house: FolderItem, plan: FolderItem): boolean =>
  copiedBy(linesOf(house).marks, linesOf(plan).marks) !== null;

const areOnOneSheet = (a: FolderItem, b: FolderItem): boolean => a.fileIndex === b.fileIndex;

/** Metres by which the walls of one plan reach in between those of the other. */
const REACHES = 0.5;

/** Whether a drawing is the rest of a plan that came apart, as its halves hang together by no more than a wall. */
export function isPartOf(house: FolderItem, plan: FolderItem): boolean {
  const [a, b] = [house, plan].map((one) => linesOf(one).bbox);
  const common = plan !== house && areOnOneSheet(plan, house) && a && b && bboxOverlap(a, b);
  return common ? Math.min(...bboxSize(common)) >= REACHES : false;
}

const NO_LINES: PlanLines = { walls: [], stairs: [], bbox: null, marks: new Map() };

const linesOf = ({ dxf, interpretation }: FolderItem): PlanLines =>
  dxf && interpretation ? planLines(dxf, interpretation) : NO_LINES;

/** Metres between a house and what belongs to it. */
const BESIDE = 8;

/** Whether a drawing has the place and the size of a garage or a shed beside a house. */
export function standsBeside(house: FolderItem, item: FolderItem): boolean {
  if (!areOnOneSheet(house, item) || !item.dxf?.bbox || !house.dxf?.bbox) return false;
  return bboxGap(item.dxf.bbox, house.dxf.bbox) * house.toMeters <= BESIDE && groundArea(item) <= groundArea(house) / 2;
}

/** Square metres round the walls, where they are known: a frame, a garden or an axis makes a house no larger. */
function groundArea(item: FolderItem): number {
  const walls = linesOf(item).bbox;
  if (walls) return bboxArea(walls);
  return item.dxf?.bbox ? bboxArea(item.dxf.bbox) * item.toMeters ** 2 : 0;
}

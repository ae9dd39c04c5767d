import type { PlanAnalysis } from "../../bim/analysis/types";
import { roomFunctionOf } from "../../bim/roomFunctions";
import { entityPoints } from "../../dxf/blocks";
import type { DxfModel } from "../../dxf/model";
import { hasSizedRooms } from "../../dxf/sizes/roomSizes";
import { type BBox, bboxOfPoints, bboxSize, bboxUnion } from "../../geometry/box";
import { convexHull } from "../../geometry/hull";
import { polygonArea, type Ring } from "../../geometry/polygon";
import type { Point } from "../../geometry/vector";
import { TITLE_BLOCK } from "./classifySheet";
import { isTitled, type SheetPart } from "./sheetTitles";
import { storeyFromText } from "./sheetWords";

/** Doors that make a drawing a plan beyond doubt. */
const DOORS = 2;
/** Metres of a building, at most. */
const LONGEST = 500;

/**
 * Judges the drawings that nothing names by those beside them: where plans show their doors, one without any is no
 * further plan, unless it has the same outline.
 */
export function judgeBesidePlans(parts: readonly SheetPart[]): void {
  // A file's name tells the storey of one plan, not of several.
  const byFile = parts.filter(({ guess, features }) => {
    const titles = isTitled(guess) ? [guess.title, ...features.titles] : features.titles;
    return guess.storey !== null && titles.every((title) => storeyFromText(title) === null);
  });
  if (byFile.length > 1) for (const { guess } of byFile) guess.storey = null;

  const plans = parts.filter(({ guess, features }) => guess.kind === "plan" && features.doorArcs >= DOORS);
  if (plans.length === 0) return;
  const outlines = plans.map((plan) => outlineOf(plan.dxf));
  const narrowest = Math.min(...plans.flatMap(({ features }) => features.sizeM));
  for (const { dxf, guess, features } of parts) {
    const isNamed = isTitled(guess) || guess.title === TITLE_BLOCK;
    // No elevation shows a door from above. Pages of symbols do, at a scale of their own.
    const hasDoor = (features.doorArcs > 0 || features.swings > 0) && Math.max(...features.sizeM) < LONGEST;
    const isKnown = guess.kind !== "plan" && guess.confidence > 0.3;
    if (isNamed || hasDoor || isKnown) continue;
    const outline = outlineOf(dxf);
    if (outlines.some((plan) => areAlike(outline, plan))) continue;
    dismiss({ dxf, guess, features }, narrowest, "χωρίς πόρτες, δίπλα σε κάτοψη με πόρτες");
  }
}

/** Takes a drawing for an elevation, when it has the size of one beside plans, instead of a plan. */
function dismiss({ dxf, guess, features }: SheetPart, narrowest: number, why: string): void {
  const [width, height] = features.sizeM;
  const isTable = dxf.texts.length >= 0.2 * features.entities;
  const isFacade = !isTable && height >= 2 && width >= 0.5 * narrowest && features.entities >= 30;
  Object.assign(guess, {
    kind: isFacade ? "elevation" : "other",
    storey: null,
    confidence: isFacade ? 0.45 : 0.3,
    why,
  });
}

/** The share of a house's rooms that another of its storeys has, at least. */
const FEWEST_ROOMS = 0.45;

/**
 * Whether the rooms of a plan may say that it is none. Two doors with their leaves are enough to know it; beside other
 * plans a single one.
 */
export const isDoubtful = ({ features }: SheetPart, plans: number): boolean =>
  features.doorArcs < (plans === 1 ? DOORS : 1);

/**
 * Judges what only has the size of a plan, or its name, by the rooms that it shows: elevations, tables, layouts of beams
 * and parts of machines have few.
 */
export function judgeByRooms(plans: ReadonlyMap<SheetPart, PlanAnalysis>): void {
  const houses = [...plans].filter(showsHouse);
  const most = Math.max(...houses.map(([, analysis]) => roomArea(analysis)));
  const storeys = houses.filter(([, analysis]) => roomArea(analysis) >= FEWEST_ROOMS * most);
  const narrowest = Math.min(...storeys.flatMap(([{ features }]) => features.sizeM));
  // The name of a file tells of one drawing: of several it counts only where none shows a house.
  const hasName = (plan: ReadPart) => plan[0].guess.confidence >= 0.5 && houses.length === 0 && mayBeHouse(plan);
  // Beside a house that can be read, a storey that can't is one all the same.
  const hasTitle = ([{ guess }]: ReadPart) => isTitled(guess) && (houses.length > 0 || [...plans.keys()].some(hasDoor));
  for (const plan of plans) {
    const [part] = plan;
    const isStorey = (part.guess.confidence >= 0.5 ? houses : storeys).some(([storey]) => storey === part);
    if (isDoubtful(part, plans.size) && !isStorey && !hasName(plan) && !hasTitle(plan)) {
      dismiss(part, narrowest, "χωρίς χώρους με πόρτες ή παράθυρα");
    }
  }
}

const hasDoor = ({ features }: SheetPart): boolean => features.doorArcs > 0;

/** Square metres of the smallest place that is a room and no pane, no box of a table. */
const SMALLEST_ROOM = 2;
const SMALLEST_HOUSE = 6;
/** The share of what the walls of a house surround that its rooms take, at least; more where the walls are single lines. */
const FILLED = 0.5;
const WELL_FILLED = 0.6;
/** The share of its walls that have two faces: in a section or a table most lines stand alone. */
const PAIRED = 0.3;
/** Metres; a hall or a hospital shows its doors. */
const LONGEST_HOUSE = 120;

type ReadPart = readonly [SheetPart, PlanAnalysis];

/** Whether rooms say what they are, or fill what walls of two faces surround, and something opens into them. */
const showsHouse = ([part, analysis]: ReadPart): boolean =>
  hasToldRooms([part, analysis]) ||
  (hasWallsWithOpenings(analysis) && fill([part, analysis], hullOf(analysis), FILLED));

/** The same of what is called a plan: scraps may lie around it, and it may be drawn in single lines or without its doors. */
function mayBeHouse([part, analysis]: ReadPart): boolean {
  const { footprintClosed, slabRing, placed } = analysis;
  const isClosed = footprintClosed && slabRing !== null;
  if (showsHouse([part, analysis])) return true;
  if (isClosed && hasWallsWithOpenings(analysis) && fill([part, analysis], slabRing, FILLED)) return true;
  const isSmall = Math.max(...part.features.sizeM) < LONGEST_HOUSE;
  return (placed.length > 0 || (isClosed && isSmall)) && fill([part, analysis], hullOf(analysis), WELL_FILLED);
}

const hasWallsWithOpenings = ({ placed, pairCoverage }: PlanAnalysis): boolean =>
  placed.length > 0 && pairCoverage >= PAIRED;

/** Whether rooms bear the names of rooms, or are as large as is written in them. */
const hasToldRooms = ([{ dxf }, { faceSpaces }]: ReadPart): boolean =>
  faceSpaces.filter(({ area, name }) => area >= SMALLEST_ROOM && roomFunctionOf(name) !== "other").length >= 2 ||
  hasSizedRooms(dxf);

const hullOf = ({ axes }: PlanAnalysis): Ring => convexHull(axes.flatMap(({ start, end }) => [start, end]));

/** Whether rooms take that share of an outline, and there is space to live in them. */
function fill([{ features }, analysis]: ReadPart, outline: Ring, share: number): boolean {
  // A cabin is smaller, and known by the leaf of its door.
  const smallest = features.doorArcs > 0 ? SMALLEST_ROOM : SMALLEST_HOUSE;
  return roomArea(analysis) >= Math.max(smallest, share * Math.abs(polygonArea(outline)));
}

const roomArea = ({ faceSpaces }: PlanAnalysis): number =>
  faceSpaces.reduce((sum, { area }) => (area < SMALLEST_ROOM ? sum : sum + area), 0);

/** The size of what is drawn, without its lettering. */
function outlineOf({ entities, blocks }: DxfModel): Point {
  let box: BBox | null = null;
  for (const entity of entities) {
    if (entity.kind !== "text") box = bboxUnion(box, bboxOfPoints(entityPoints(entity, blocks)));
  }
  return box ? bboxSize(box) : [0, 0];
}

const areAlike = (a: Point, b: Point): boolean => a.every((side, i) => Math.abs(side / b[i] - 1) < 0.03);

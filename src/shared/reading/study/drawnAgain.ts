import { greekOrEnglishFunction, type RoomFunction } from "../../bim/roomFunctions";
import type { DxfModel } from "../../dxf/model";
import { type BBox, bboxSize } from "../../geometry/box";
import { add, dist, mul, type Point } from "../../geometry/vector";
import { shownDrawing } from "../../interpretation/hiddenLayers";
import { perRecord } from "../../perRecord";
import { designOf, foldText, isForTrade } from "../sheets/sheetWords";
import { copiedBy, shareOfCopies } from "./drawnOver";
import { layOver, type PlanLines, planLines, sharedWalls, type Turn, turnedLines } from "./layOver";
import type { FolderItem, FolderSheet } from "./records";
import { flightNames, showSameRooms } from "./storeyOrder";

export type ReadPlan = Pick<FolderItem, "dxf" | "interpretation">;

/** The share of its walls that a plan has in common with itself, drawn for another purpose; storeys share less. */
const SAME_WALLS = 0.9;
/** The same where it took over so much of all that lies within its walls, furniture and doors too. */
const SAME_WALLS_OF_COPY = 0.8;
const SAME_LINES = 0.6;
/** The share of its walls for one that was turned, and suited to its other plot. */
const SAME_TURNED = 0.8;

/**
 * Whether a plan shows again what the other does: a copy, a drawing for another trade or another year, another design of
 * the same storey, or the same house turned for another plot.
 */
export function isDrawnAgain(plan: ReadPlan, other: ReadPlan): boolean {
  if (!plan.dxf || !other.dxf) return false;
  if (showSameRooms(other.dxf, plan.dxf)) return true;
  const [lines, others] = [linesOf(plan), linesOf(other)];
  if (!lines?.bbox || !others?.bbox) return false;
  if (nameSameRooms(plan, other, () => layOver(others, lines))) return true;
  const asDrawn = isWithin(lines.bbox, others.bbox) ? shared(lines, others) : 0;
  const isSame = asDrawn >= SAME_WALLS || (asDrawn >= SAME_WALLS_OF_COPY && copied(lines, others) >= SAME_LINES);
  return (isSame && namesOnly(plan.dxf, other.dxf)) || isTurned(lines, others, asDrawn);
}

/** The share of what one of two plans shows within its walls that was taken over from the other. */
function copied(lines: PlanLines, others: PlanLines): number {
  const shift = copiedBy(others.marks, lines.marks);
  if (!shift || !lines.bbox || !others.bbox) return 0;
  return Math.max(
    shareOfCopies(others.marks, lines.marks, shift, lines.bbox),
    shareOfCopies(lines.marks, others.marks, mul(shift, -1), others.bbox),
  );
}

/** Metres between the names of a room in two designs. */
const SAME_PLACE = 1.5;
/** Baths lie over baths and bedrooms over bedrooms, but not so many kinds of rooms, nor such a share of them. */
const KINDS_ALIKE = 3;
const SHARE_ALIKE = 0.4;

/** Whether two plans name the same rooms in the same places, whatever walls stand between them. */
function nameSameRooms(plan: ReadPlan, other: ReadPlan, findShift: () => Point | null): boolean {
  const [rooms, others] = [plan, other].map(placedRooms);
  const areEnough = (some: readonly PlacedRoom[]) =>
    new Set(some.map(({ use }) => use)).size >= KINDS_ALIKE &&
    some.length > SHARE_ALIKE * Math.min(rooms.length, others.length);
  // Laying plans over each other takes far longer than reading their names.
  const shift = areEnough(rooms.filter(({ use }) => others.some((room) => room.use === use))) && findShift();
  if (!shift) return false;
  const isSame = ({ use, at }: PlacedRoom, room: PlacedRoom) =>
    room.use === use && dist(room.at, add(at, shift)) <= SAME_PLACE;
  return areEnough(rooms.filter((room) => others.some((one) => isSame(room, one))));
}

interface PlacedRoom {
  use: RoomFunction;
  /** Metres. */
  at: Point;
}

const placedRooms = ({ dxf, interpretation }: ReadPlan): PlacedRoom[] =>
  dxf
    ? namedRooms(dxf).map(({ use, position }) => ({ use, at: mul(position, interpretation?.units.toMeters ?? 1) }))
    : [];

const shared = (lines: PlanLines, others: PlanLines): number => Math.max(...sharedWalls(others, lines));

/** What storeys share when one of them is turned is never more than as they are drawn. */
function isTurned(lines: PlanLines, others: PlanLines, asDrawn: number): boolean {
  return TURNS.some((turn) => {
    const turned = turnedLines(lines, turn);
    const common = areAlike(turned.bbox, others.bbox) ? shared(turned, others) : 0;
    return common >= SAME_TURNED && common > 2 * asDrawn;
  });
}

/** Metres that a plan may be larger than itself, drawn again. */
const LARGER = 1;

/** Whether one of two boxes would fit into the other: else there is no need to look closer. */
function isWithin(a: BBox, b: BBox): boolean {
  const [[width, height], [otherWidth, otherHeight]] = [bboxSize(a), bboxSize(b)];
  const [wider, higher] = [width - otherWidth, height - otherHeight];
  return Math.max(wider, higher) <= LARGER || Math.min(wider, higher) >= -LARGER;
}

function areAlike(a: BBox | null, b: BBox | null): boolean {
  if (!a || !b) return false;
  const [size, other] = [bboxSize(a), bboxSize(b)];
  return size.every((side, i) => Math.abs(side - other[i]) <= LARGER);
}

/** By quarters of a turn, and as in a mirror. */
const TURNS: readonly Turn[] = [
  ([x, y]) => [-y, x],
  ([x, y]) => [-x, -y],
  ([x, y]) => [y, -x],
  ([x, y]) => [-x, y],
  ([x, y]) => [x, -y],
  ([x, y]) => [y, x],
  ([x, y]) => [-y, -x],
];

/** A cellar may have no walls but those that the ground floor has too: its rooms and flights have other names. */
const namesOnly = (plan: DxfModel, other: DxfModel): boolean => {
  const known = new Set([...roomNames(other), ...flightNames(other)]);
  return [...roomNames(plan), ...flightNames(plan)].every((name) => known.has(name));
};

const linesOf = ({ dxf, interpretation }: ReadPlan) => (dxf && interpretation ? planLines(dxf, interpretation) : null);

const namedRooms = perRecord((dxf: DxfModel) =>
  shownDrawing(dxf).texts.flatMap(({ text, position }) => {
    const use = greekOrEnglishFunction(text);
    return use === "other" ? [] : { use, position, name: foldText(text) };
  }),
);

const roomNames = (dxf: DxfModel): ReadonlySet<string> => new Set(namedRooms(dxf).map(({ name }) => name));

export const namesRooms = ({ dxf }: ReadPlan): boolean => dxf !== undefined && roomNames(dxf).size > 0;

interface NamedPlan extends ReadPlan {
  sheet: Pick<FolderSheet, "title" | "entities">;
}

/**
 * The plan that serves best among those that show the same comes first: no trade's, not of the house as it stands, with
 * its rooms named, the fullest.
 */
export function byWorth(a: NamedPlan, b: NamedPlan): number {
  const worth = ({ sheet, dxf }: NamedPlan) => [
    dxf && isTrades(sheet.title, dxf) ? 0 : 1,
    designOf(sheet.title) === "existing" ? 0 : 1,
    dxf ? roomNames(dxf).size : 0,
    sheet.entities ?? 0,
  ];
  const [p, q] = [worth(a), worth(b)];
  const at = p.findIndex((value, i) => value !== q[i]);
  return at < 0 ? 0 : q[at] - p[at];
}

/** Whether a drawing is made for a trade, by its title or by the layers of most of its lines. */
function isTrades(title: string, { layers }: DxfModel): boolean {
  const lengthOf = (list: DxfModel["layers"]) => list.reduce((sum, { length }) => sum + length, 0);
  return isForTrade(title) || lengthOf(layers.filter(({ name }) => isForTrade(name))) > 0.5 * lengthOf(layers);
}

import type { DxfModel, TextRecord } from "../../dxf/model";
import { dist } from "../../geometry/vector";
import { shownDrawing } from "../../interpretation/hiddenLayers";
import { parseLevelText } from "../../interpretation/levelText";
import { perRecord } from "../../perRecord";
import { withoutAccents } from "../../text/withoutAccents";
import { readingOrder } from "../sheets/sheetTitles";
import { foldText } from "../sheets/sheetWords";
import { planLines } from "./layOver";
import type { FolderItem } from "./records";

/** Room numbers count through a building, their hundreds through its storeys. */
const ROOM_NUMBER = /^\d{3}[A-Z]?$/;
const UPWARDS = /^(?:UP|ΑΝΟΔΟΣ|ΑΝΩ|SUBE|SOBE|SALE|MONTE|AUF)$/;
const DOWNWARDS = /^(?:DN|DOWN|ΚΑΘΟΔΟΣ|ΚΑΤΩ|BAJA|DESCE|SCENDE|DESCEND|AB)$/;

/** The rooms that carry a number right below their name. */
const numberedRooms = perRecord((dxf: DxfModel): ReadonlyMap<string, number> => {
  const { texts } = shownDrawing(dxf);
  const rooms = new Map<string, number>();
  const names = texts.filter(({ text }) => /\p{L}{3}/u.test(text));
  for (const number of texts) {
    const name = ROOM_NUMBER.test(number.text.trim()) && names.find((text) => isBelow(number, text));
    if (name) rooms.set(`${foldText(name.text)} ${number.text.trim()}`, Number.parseInt(number.text, 10));
  }
  return rooms;
});

function isBelow(number: TextRecord, name: TextRecord): boolean {
  const lines = name.text.split("\n").length;
  const drop = name.position[1] - number.position[1];
  const height = Math.max(name.height, number.height);
  return drop > 0 && drop <= (2 * lines + 1) * height && Math.abs(name.position[0] - number.position[0]) <= 6 * height;
}

/** Whether one drawing shows again what the other does: the same rooms under the same numbers. */
export function showSameRooms(a: DxfModel, b: DxfModel): boolean {
  const [rooms, others] = [numberedRooms(a), numberedRooms(b)];
  const shared = [...rooms.keys()].filter((room) => others.has(room)).length;
  return shared >= 2 && shared >= 0.3 * Math.min(rooms.size, others.size);
}

/** What a drawing says of where its stairs lead. */
export const flightNames = (dxf: DxfModel): string[] =>
  shownDrawing(dxf)
    .texts.map(({ text }) => foldText(text))
    .filter((name) => UPWARDS.test(name) || DOWNWARDS.test(name));

/**
 * The lowest first: by their room numbers, by the levels marked in them, else as they are read on their sheet, which goes
 * up through the house or down.
 */
export function inOrderOfHeight(plans: readonly FolderItem[]): FolderItem[] {
  const rows = inRows(plans);
  const heights = roomHeights(rows) ?? markedHeights(rows);
  if (!heights) return isFromTop(rows) ? rows.toReversed() : rows;
  return rows.toSorted((a, b) => heights[rows.indexOf(a)] - heights[rows.indexOf(b)]);
}

/** By the places of their walls, for axes and notes reach in all directions. */
function inRows(plans: readonly FolderItem[]): FolderItem[] {
  const boxOf = ({ dxf, interpretation }: FolderItem) => dxf && interpretation && planLines(dxf, interpretation).bbox;
  const walled = plans.flatMap((plan) => {
    const bbox = plan.fileIndex === plans[0].fileIndex && boxOf(plan);
    return bbox ? [{ plan, bbox }] : [];
  });
  return walled.length < plans.length ? [...plans] : readingOrder(walled, ({ bbox }) => bbox).map(({ plan }) => plan);
}

function roomHeights(plans: readonly FolderItem[]): number[] | null {
  const numbers = plans.map(({ dxf }) => (dxf ? [...numberedRooms(dxf).values()].sort((a, b) => a - b) : []));
  return numbers.every((list) => list.length >= 3) ? numbers.map((list) => list[list.length >> 1]) : null;
}

/** "План на отм. +3,300", «ΚΑΤΟΨΗ ΣΤΑΘΜΗΣ +3.20»: where a storey is called by its level. */
const TITLE_LEVEL = /(?:ОТМ|ΣΤΑΘΜ|LEVEL|NIVEL|COTA|QUOTA)\p{L}*\.? ?([±+−-]?) ?(\d{1,2}[.,]\d{2,3})(?!\d)/u;

function titledHeight(title: string): number | null {
  const [, sign, height] = TITLE_LEVEL.exec(withoutAccents(title).toUpperCase()) ?? [];
  return height === undefined ? null : parseLevelText(`${sign || "+"}${height}`);
}

/** Metres above the ground floor that a plan's title or its marks tell; a terrace or a landing may lie elsewhere. */
function markedHeight({ sheet, features }: FolderItem): number | undefined {
  const levels = features?.levels ?? [];
  return titledHeight(sheet.title) ?? levels[levels.length >> 1]?.value;
}

/** A plan without marks lies where it is drawn: above the one before it. */
function markedHeights(plans: readonly FolderItem[]): number[] | null {
  const known = plans.map(markedHeight);
  const marks = known.filter((height) => height !== undefined);
  if (marks.length < 2 || Math.max(...marks) - Math.min(...marks) < LOWEST_STOREY) return null;
  let last = marks[0];
  return known.map((height) => {
    last = height ?? last;
    return last;
  });
}

/** Metres from one floor to the next, at least. */
const LOWEST_STOREY = 2;

/** How many of these storeys their marks put below the ground floor, which lies nearest to the ground. */
export function countBasements(plans: readonly FolderItem[]): number {
  const heights = plans.flatMap((plan) => markedHeight(plan) ?? []);
  const above = heights.filter((height) => height > -LOWEST_STOREY).sort((a, b) => Math.abs(a) - Math.abs(b));
  const [ground = 0] = above;
  const below = heights.filter((height) => height <= ground - LOWEST_STOREY).length;
  return below < plans.length ? below : 0;
}

/** Whether the marks of two plans say that one lies above the other. */
export function areMarkedApart(plan: FolderItem, other: FolderItem): boolean {
  const [height, otherHeight] = [plan, other].map(markedHeight);
  return height !== undefined && otherHeight !== undefined && Math.abs(height - otherHeight) >= LOWEST_STOREY;
}

/** Metres by which the heights of storeys that one plan serves may differ. */
const ALIKE = 0.15;

/** How many storeys a plan serves by its marks: a typical one lists the levels of all. */
export function countServed({ features }: FolderItem): number {
  const levels = features?.levelsVertical ? [] : (features?.levels ?? []);
  const heights = levels.slice(1).map(({ value }, i) => value - levels[i].value);
  const [lowest, highest] = [Math.min(...heights), Math.max(...heights)];
  return heights.length >= 2 && lowest >= LOWEST_STOREY && highest - lowest <= ALIKE ? levels.length : 1;
}

/** Whether plans begin with the uppermost one. */
function isFromTop(plans: readonly FolderItem[]): boolean {
  const leads = ({ dxf }: FolderItem, way: RegExp) =>
    dxf !== undefined && flightNames(dxf).some((name) => way.test(name));
  const signs = plans.map((plan) => Number(leads(plan, DOWNWARDS)) - Number(leads(plan, UPWARDS)));
  // A storey may show only one of its flights: no more than a top before a bottom speaks against the order of the sheet.
  const firstTop = signs.indexOf(1);
  if (firstTop >= 0 && signs.lastIndexOf(-1) > firstTop) return true;
  const steps = [plans[0], plans.at(-1)].map((plan) => (plan?.dxf ? highestStep(plan.dxf) : 0));
  if (steps[0] !== steps[1] && !steps.includes(0)) return steps[0] > steps[1];
  const [first, last] = [plans[0], plans.at(-1)].map((plan) => plan?.features);
  if (first?.waysOut !== 0 || last?.waysOut === undefined) return false;
  // Nobody enters a house on a storey without a door to the outside. Without any leaves its largest storey lies lowest.
  return (last.waysOut > 0 && last.doorArcs > 0) || (last.floorArea ?? 0) > LARGER * (first.floorArea ?? 0);
}

/** Heights of its letters from the number of one step to that of the next, at most. */
const STEP = 8;

/** The highest number on the steps of a plan: where a flight begins only its first ones are drawn, where it ends all. */
const highestStep = perRecord((dxf: DxfModel): number => {
  const { texts } = shownDrawing(dxf);
  const numbers = new Map<number, TextRecord[]>();
  for (const text of texts) {
    if (!/^\d{1,2}$/.test(text.text.trim())) continue;
    const list = numbers.get(Number(text.text));
    if (list) list.push(text);
    else numbers.set(Number(text.text), [text]);
  }
  const follows = (number: number, text: TextRecord): TextRecord[] =>
    (numbers.get(number - 1) ?? []).filter(
      ({ position, height }) => height === text.height && dist(position, text.position) <= STEP * height,
    );
  const isStep = ([number, list]: readonly [number, readonly TextRecord[]]) =>
    list.some((text) => follows(number, text).some((before) => follows(number - 1, before).length > 0));
  return Math.max(0, ...[...numbers].filter(isStep).map(([number]) => number));
});

/** How much larger a storey is, to lie below another one for that alone. */
const LARGER = 1.5;

import type { DxfModel, TextRecord } from "../../dxf/model";
import { perRecord } from "../../perRecord";
import { readingOrder } from "../sheets/sheetTitles";
import { foldText } from "../sheets/sheetWords";
import { planLines } from "./layOver";
import type { FolderItem } from "./records";

/** Room numbers count through a building, their hundreds through its storeys. */
const ROOM_NUMBER = /^\d{3}[A-Z]?$/;
const UPWARDS = /^(?:UP|ΑΝΟΔΟΣ|ΑΝΩ)$/;
const DOWNWARDS = /^(?:DN|DOWN|ΚΑΘΟΔΟΣ|ΚΑΤΩ)$/;

/** The rooms that carry a number right below their name. */
const numberedRooms = perRecord(({ texts }: DxfModel): ReadonlyMap<string, number> => {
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
export const flightNames = ({ texts }: DxfModel): string[] =>
  texts.map(({ text }) => foldText(text)).filter((name) => UPWARDS.test(name) || DOWNWARDS.test(name));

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

/** Metres above the ground floor that a plan's marks tell; a terrace or a landing may lie elsewhere. */
function markedHeight({ features }: FolderItem): number | undefined {
  const levels = features?.levels ?? [];
  return levels[levels.length >> 1]?.value;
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

/** Whether a plan's marks say that it lies below the ground floor. */
export const isMarkedBelow = (plan: FolderItem): boolean => (markedHeight(plan) ?? 0) <= -LOWEST_STOREY;

/** Whether plans begin with the uppermost one. */
function isFromTop(plans: readonly FolderItem[]): boolean {
  const leads = ({ dxf }: FolderItem, way: RegExp) => dxf?.texts.some(({ text }) => way.test(foldText(text))) ?? false;
  const signs = plans.map((plan) => Number(leads(plan, DOWNWARDS)) - Number(leads(plan, UPWARDS)));
  // A storey may show only one of its flights: no more than a top before a bottom speaks against the order of the sheet.
  const firstTop = signs.indexOf(1);
  if (firstTop >= 0 && signs.lastIndexOf(-1) > firstTop) return true;
  const [first, last] = [plans[0], plans.at(-1)].map((plan) => plan?.features);
  if (first?.waysOut !== 0 || last?.waysOut === undefined) return false;
  // Nobody enters a house on a storey without a door to the outside. Without any doors its largest storey lies lowest.
  return last.waysOut > 0 || (last.floorArea ?? 0) > LARGER * (first.floorArea ?? 0);
}

/** How much larger a storey is, to lie below another one for that alone. */
const LARGER = 1.5;

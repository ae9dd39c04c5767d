import type { DxfModel, TextRecord } from "../../dxf/model";
import { foldText } from "../sheets/sheetWords";

/** Room numbers count through a building, their hundreds through its storeys. */
const ROOM_NUMBER = /^\d{3}[A-Z]?$/;
const UPWARDS = /^(?:UP|ΑΝΟΔΟΣ|ΑΝΩ)$/;
const DOWNWARDS = /^(?:DN|DOWN|ΚΑΘΟΔΟΣ|ΚΑΤΩ)$/;

/** The rooms that carry a number right below their name. */
function numberedRooms({ texts }: DxfModel): Map<string, number> {
  const rooms = new Map<string, number>();
  const names = texts.filter(({ text }) => /\p{L}{3}/u.test(text));
  for (const number of texts) {
    const name = ROOM_NUMBER.test(number.text.trim()) && names.find((text) => isBelow(number, text));
    if (name) rooms.set(`${foldText(name.text)} ${number.text.trim()}`, Number.parseInt(number.text, 10));
  }
  return rooms;
}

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

/** The lowest first, by their room numbers, else by where their stairs lead; equals stay as they come. */
export function inOrderOfHeight<Plan extends { dxf?: DxfModel }>(plans: readonly Plan[]): Plan[] {
  const heights = heightSigns(plans.map(({ dxf }) => dxf));
  return plans
    .map((plan, i) => ({ plan, height: heights[i] }))
    .sort((a, b) => a.height - b.height)
    .map(({ plan }) => plan);
}

/** What a drawing says of where its stairs lead. */
export const flightNames = ({ texts }: DxfModel): string[] =>
  texts.map(({ text }) => foldText(text)).filter((name) => UPWARDS.test(name) || DOWNWARDS.test(name));

function heightSigns(plans: readonly (DxfModel | undefined)[]): number[] {
  const numbers = plans.map((plan) => (plan ? [...numberedRooms(plan).values()].sort((a, b) => a - b) : []));
  if (numbers.every((list) => list.length >= 3)) return numbers.map((list) => list[list.length >> 1]);
  const signs = plans.map((plan) => {
    const leads = (way: RegExp) => plan?.texts.some(({ text }) => way.test(foldText(text)));
    return Number(leads(DOWNWARDS) ?? 0) - Number(leads(UPWARDS) ?? 0);
  });
  // A storey may show only one of its flights: no more than a top below a bottom speaks against the order of the sheet.
  const firstTop = signs.indexOf(1);
  return firstTop >= 0 && signs.lastIndexOf(-1) > firstTop ? signs : signs.map(() => 0);
}

import { cleanRoomName, isMeasure } from "../../dxf/roomNames";
import { polygonArea, polygonCentroid, type Ring } from "../../geometry/polygon";
import { dist, type Point, rotate, sub } from "../../geometry/vector";
import { groupBy } from "../../groupBy";
import { perRecord } from "../../perRecord";
import { wordsOf } from "../../text/words";
import { kindOfName } from "../furnitureNames";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { PlanCollection, PlanText } from "../plan/types";
import { isLift, LARGEST_LIFT, type RoomFunction, roomFunctionOf } from "../roomFunctions";
import { DOWN, UP } from "../stairs/drawnFoot";

/** A text that may name the room in which it stands, or a piece of its name. */
export interface RoomLabel {
  name: string;
  /** The middle of its first line. */
  position: Point;
  text: PlanText;
  /** It stands there in the letters in which the plan names its rooms. */
  hasStyle: boolean;
}

type GivenName = PlanCollection["roomTexts"][number];

/** The names of rooms that the user or the assistant gave to places in the plan, and not the drawing itself. */
export function givenNames({ allTexts, roomTexts }: Pick<PlanCollection, "allTexts" | "roomTexts">): GivenName[] {
  const near = findByPlace(allTexts, ({ position }) => boxOfLine(position));
  const isWritten = ({ name, position }: GivenName) =>
    near(boxOfLine(position), SAME_PLACE).some(({ text }) => cleanRoomName(text) === name);
  return roomTexts.filter((given) => !isWritten(given));
}

/** Metres. */
const SAME_PLACE = 0.01;

/** What of a plan's texts may name a room. */
export const roomLabels = perRecord((texts: PlanCollection["allTexts"]): RoomLabel[] =>
  [...groupBy(texts, styleOf).values()].flatMap(labelsOfStyle),
);

/** What is written on one layer in one height is of one kind: names, or the marks of an installation. */
const styleOf = ({ layer, height }: PlanText): string => `${height.toPrecision(2)} ${layer}`;

function labelsOfStyle(texts: readonly PlanText[]): RoomLabel[] {
  const labels = texts
    .filter(({ height }) => height > SMALLEST_LETTERS)
    .map((text) => ({ text, name: cleanRoomName(text.text), position: text.middle }))
    .filter(({ name }) => !isNote(name));
  const [marks, words] = [true, false].map(
    (areMarks) => new Set(labels.flatMap(({ name }) => (isMark(name) === areMarks ? name : []))),
  );
  const areNames = words.size >= marks.size;
  const hasStyle = labels.some(({ name }) => isRoomName(name));
  return labels
    .filter(({ name }) => isRoomName(name) || (areNames && (!marks.has(name) || ABBREVIATION.test(name))))
    .map((label) => ({ ...label, hasStyle: hasStyle && !marks.has(label.name) }));
}

/** "VR" among the names of rooms may be one, too, but neither "S" nor "F2". */
const ABBREVIATION = /^\P{N}*\p{L}\P{N}*\p{L}\P{N}*$/u;

/** Metres. Nobody reads smaller ones on paper: they are the marks of makers on their taps and stoves. */
const SMALLEST_LETTERS = 0.02;

/**
 * The name of a room by the labels in it. A word for a room beats all others; of several names that of the largest letters,
 * for things in a room are labelled smaller than the room itself; of those the one nearest to its middle.
 */
export function nameOfRoom(labels: readonly RoomLabel[], room: Ring): string | undefined {
  const middle = polygonCentroid(room);
  const area = polygonArea(room);
  const away = ({ position }: RoomLabel) => dist(position, middle);
  const farthest = Math.max(CORNER, 0.6 * Math.sqrt(area));
  const names = joined(joined(labels, isBeside, " "), isBelow, "\n").filter(
    (label) => away(label) < farthest && area < largestNamed(label.name) && !isRepeated(label, labels),
  );
  const [label] = names.toSorted((a, b) => rankOf(b) - rankOf(a) || sizeOf(b) - sizeOf(a) || away(a) - away(b));
  return label?.name;
}

/** In centimetres: nobody sees less. */
const sizeOf = ({ text }: RoomLabel): number => Math.round(100 * text.height);

/** Metres. So far from the middle of a hall a label names what lies in that corner: the plants beside a car park. */
const CORNER = 6;

/** Square metres, with the walls: where there is more, it is a way up that is named, and not its room. */
const LARGEST_STAIR = 30;

const largestNamed = (name: string): number =>
  isLift(name) ? LARGEST_LIFT : roomFunctionOf(name) === "stair" ? LARGEST_STAIR : Number.POSITIVE_INFINITY;

/** What stands in several places of a room names none of them, unless it is a word for rooms. */
const isRepeated = ({ name, position }: RoomLabel, labels: readonly RoomLabel[]): boolean =>
  !isRoomName(name) && labels.some((other) => other.name === name && dist(other.position, position) > 0.5);

/** Puts together what is written in pieces: "ENGINE" beside "ROOM", "MASTER" above "BEDROOM". */
function joined(
  labels: readonly RoomLabel[],
  follows: (next: PlanText, text: PlanText) => boolean,
  separator: string,
): RoomLabel[] {
  const pieces = labels.filter(({ text }) => !text.text.includes("\n"));
  const next = new Map(
    pieces.map((label) => [
      label,
      pieces.find(({ text }) => styleOf(text) === styleOf(label.text) && follows(text, label.text)),
    ]),
  );
  const later = new Set(next.values());
  const wholeName = (label: RoomLabel): string => {
    const more = next.get(label);
    return more ? `${label.name}${separator}${wholeName(more)}` : label.name;
  };
  return labels.filter((label) => !later.has(label)).map((label) => ({ ...label, name: wholeName(label) }));
}

/** From one line to the next, and from one word to the next, in heights of their letters. */
const LINE_SPACING = [0.9, 2.2];
const BLANK = [-0.5, 1.5];

function isBelow(lower: PlanText, { middle, position, angle, height }: PlanText): boolean {
  const [across, up] = rotate(sub(lower.middle, middle), -angle);
  const [start] = rotate(sub(lower.position, position), -angle);
  const isUnder = Math.min(Math.abs(across), Math.abs(start)) < 1.5 * height;
  return isUnder && isWithin(-up / height, LINE_SPACING);
}

function isBeside(right: PlanText, { middle, position, angle, height }: PlanText): boolean {
  const [start, up] = rotate(sub(right.position, position), -angle);
  const [half] = rotate(sub(middle, position), -angle);
  return Math.abs(up) < 0.2 * height && half > 0 && isWithin((start - 2 * half) / height, BLANK);
}

const isWithin = (value: number, [least, most]: number[]): boolean => value > least && value < most;

const isRoomName = (name: string): boolean => isVoid({ name }) || isSomeRoom(name) || roomFunctionOf(name) !== "other";

/** "ENGINE ROOM", "Gent's area". */
const isSomeRoom = (name: string): boolean => /(^|\s)(room|rm|hall|area|space|lab|shop)\P{L}*$/iu.test(name);

/** How surely a label is the name of the whole room. */
function rankOf({ name, hasStyle }: RoomLabel): number {
  const use = roomFunctionOf(name);
  // An open plan is the living room, with a kitchen.
  if (use === "living" || use === "living-kitchen") return 3;
  if (isSomeRoom(name)) return 2;
  if (use === "other") return Number(hasStyle || isVoid({ name }));
  return PARTS.has(use) ? 1 : 2;
}

/** What may be only a part of the room in which it stands. */
const PARTS: ReadonlySet<RoomFunction> = new Set([
  ...(["wc", "bathroom", "closet", "storage", "laundry", "stair", "hall", "corridor", "veranda", "utility"] as const),
]);

/** What lies open to the storey below. */
const OPEN_BELOW = /\bvoid\b(?!\s*(over|above))|^open to|κεν[όο](?!\p{L})/iu;

/** Roofs beside an upper storey, and the ground beside a cellar. */
const OUTSIDE =
  /\bbelow\W*$|\broof\b(?!\s*(light|lantern|window|terrace|garden|deck))|gutter|unexcavated|στ[έε]γη(?!\p{L})/iu;

/** The whole name: a winter garden is a room, and a roof garden has a floor. */
const GROUND =
  /^((front|back|inner)\s*)?((court)?yard|garden|αυλ[ήη]|κ[ήη]πος|jard[ií][nm]|quintal|giardino|cortile|garten|hof|podwórko|ogród|двор|сад)\P{L}*$/iu;

/** Whether it is called a yard or a garden. */
export const isYard = ({ name }: { name: string }): boolean => GROUND.test(name);

/** Whether its name says that nobody can stand there. */
export const isVoid = ({ name }: { name: string }): boolean => OPEN_BELOW.test(name) || OUTSIDE.test(name);

/** Whether its name says that the floor has a hole there; what is open to a roof below has that one for a floor. */
export const isOpenBelow = ({ name }: { name: string }): boolean =>
  OPEN_BELOW.test(name) && !/\broof\b|στ[έε]γη/iu.test(name);

/** A table in a room, though "STUDY TABLE" has the word for one: the last word says what it is, but not in "SALA DE TV". */
function isThing(name: string): boolean {
  const [thing] = wordsOf(name).split(/ (?:d[aeio]|del|du|με) /);
  const last = thing.split(" ").findLast((word) => !/\d/.test(word)) ?? "";
  return kindOfName(last) !== undefined && roomFunctionOf(last) === "other";
}

/** "SB", "K11", "O.K.B", "SDB 1": one of many such, and no word. */
const isMark = (name: string): boolean =>
  (!/[^\P{L}\p{Script=Han}]{3}/u.test(name) && !/\p{Script=Han}/u.test(name) && roomFunctionOf(name) === "other") ||
  /^\d*\p{Lu}{1,4}[\s_-]?\d+\w?$/u.test(name);

const LONGEST = 30;

/** "length:", "LEVEL + 3.50", "Users: …": what such a text says is no name. */
const VALUE = /[:：=+±]$|[:：=]\s*\S/;

/**
 * What stands on a floor without naming it: its level, its fall, the treads of a stair, a board of switches, a placeholder
 * never filled in.
 */
const NOTE =
  /^(?:ffl|ssl|sfl|level|fall|slope|κλ[ίι]ση)(?!\p{L})|^(?:tv|led|[elmps]?db|[at]jb)$|\briser|\btread|\bsteps?\b|ρ[ίι]χτ|^#|^[(（][^)）]*[)）]$/iu;

/** The title of the plan, or what another storey has there. */
const STOREY = /\b(floor|plan|piano|pavimento|planta)\b|κ[άα]τοψη|[όο]ροφο/iu;

/** Measures, levels ("+3.20 m") and what is noted beside a stair or a wall say nothing about a room. */
const isNote = (name: string): boolean =>
  name.length > LONGEST ||
  !/\p{L}/u.test(name) ||
  /^[+\-±]?\s*[\d.,]+\s*[a-zα-ωά-ώ.]{0,4}\.?$/i.test(name) ||
  [UP, DOWN, NOTE, STOREY, VALUE].some((pattern) => pattern.test(name)) ||
  isMeasure(name) ||
  isThing(name);

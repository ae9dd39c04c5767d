import { cleanRoomName, isMeasure } from "../../dxf/roomNames";
import { polygonArea, polygonCentroid, type Ring } from "../../geometry/polygon";
import { dist, type Point } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { PlanCollection } from "../plan/types";

/** A text that may name the room in which it stands. */
export interface RoomLabel {
  name: string;
  position: Point;
  height: number;
}

const LONGEST = 30;

/** What of a plan's texts may name a room, though it has no word that is known for one. */
export function roomLabels(texts: PlanCollection["allTexts"]): RoomLabel[] {
  const isTag = tagTest(texts);
  return texts
    .filter((label) => !isTag(label))
    .map(({ text, ...place }) => ({ ...place, name: cleanRoomName(text) || text.trim(), text: text.trim() }))
    .filter(({ text, name }) => name.length <= LONGEST && !isNote(text) && !ASKS_FOR_VALUE.test(name))
    .map(({ name, position, height }) => ({ name, position, height }));
}

/**
 * Of the labels in a room the largest, for things in a room are labelled smaller than the room itself; of several the one
 * nearest to its middle.
 */
export function labelOfRoom(labels: readonly RoomLabel[], room: Ring): RoomLabel | undefined {
  const middle = polygonCentroid(room);
  const area = polygonArea(room);
  const away = ({ position }: RoomLabel) => dist(position, middle);
  const farthest = Math.max(CORNER, 0.6 * Math.sqrt(area));
  return labels
    .filter((label) => away(label) < farthest && (area < LARGEST_LIFT || !LIFT.test(label.name)))
    .toSorted((a, b) => secondLine(a) - secondLine(b) || b.height - a.height || away(a) - away(b))
    .at(0);
}

/** Metres. So far from the middle of a hall a label names what lies in that corner: the plants beside a car park. */
const CORNER = 6;

/** 1 for what ends a name that begins in a text above it: "POWDER", "RM". */
const secondLine = ({ name }: RoomLabel): number => Number(/^(room|rm|area|unit|space)\.?$/i.test(name));

/** Written in front of its shaft, in the lobby; "LIFT LOBBY" names the lobby itself. */
const LIFT = /^(lift|elev(ator|ador)?|(ascens|ανελκ|ασανσ)\p{L}*)\P{L}*$/iu;
/** Square metres, with the walls. */
const LARGEST_LIFT = 12;

/** "length:", "Área: 55 m²", "LEVEL + 3.50": without its value such a text ends in a sign. */
const ASKS_FOR_VALUE = /[:=+±]$|[:=]\s*\d/;

/** What stands on a floor without naming it: its level, its fall, the treads of a stair, a placeholder never filled in. */
const NOTE = /^(?:ffl|ssl|sfl|level|fall|slope|κλ[ίι]ση)(?!\p{L})|^(?:tv|led)$|\briser|\btread|ρ[ίι]χτ|^#/iu;

/** Where a stair leads. */
const DIRECTION =
  /^(up|dn|down|άνω|ανω|κάτω|κατω|άνοδος|ανοδος|κάθοδος|καθοδος|sobe|desce|sube|baja|sale|scende|auf|ab)\.?$/i;

/** Measures, levels ("+3.20 m"), codes ("A12") and what is noted beside a stair or a wall say nothing about a room. */
const isNote = (text: string): boolean =>
  /^[+\-±]?\s*[\d.,]+\s*[a-zα-ωά-ώ.]{0,4}\.?$/i.test(text) ||
  /^[a-zα-ω]{1,2}\s?\d+[a-zα-ω]?$/i.test(text) ||
  DIRECTION.test(text) ||
  isMeasure(text) ||
  NOTE.test(text) ||
  // "W.C." and "W.I.C." are names without two letters in a row.
  !/[\p{Script=Latin}\p{Script=Greek}]{2}|^(\p{L}\.){2,}$/u.test(text);

/** Tells the two letters that say of a door or a window what it is: its number stands right beside them. */
function tagTest(texts: PlanCollection["allTexts"]): (label: PlanCollection["allTexts"][number]) => boolean {
  const numbers = texts.filter(({ text }) => /^\s*\d{1,2}\s*$/.test(text));
  const near = findByPlace(numbers, ({ position }) => boxOfLine(position));
  return ({ text, position, height }) =>
    /^\s*\p{Lu}{2}\s*$/u.test(text) &&
    near(boxOfLine(position), 2 * height).some((number) => dist(number.position, position) < 2 * height);
}

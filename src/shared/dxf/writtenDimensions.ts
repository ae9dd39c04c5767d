import { dist, type Point } from "../geometry/vector";
import type { DimensionRecord, DxfModel, TextEntity } from "./model";

/** Drawing units in the unit that lengths are written in: a drawing in centimetres shows 420 as "4.20". */
const SCALES = [1000, 100, 10, 1];
/** Numbers that settle the matter. */
const ENOUGH = 200;
const NUMBER = /^\d+([.,]\d+)?$/;

/**
 * Dimensions with the number that the drawing shows for them. It stands as a text of its own: in the picture that a
 * dimension keeps as a block, or at the line that an exploded one has left.
 */
export function writtenDimensions({
  dimensions,
  blocks,
  entities,
}: Pick<DxfModel, "dimensions" | "blocks" | "entities">): DimensionRecord[] {
  const pictures = Object.values(blocks).filter(({ name }) => /^\*D/i.test(name));
  const shown = pictures
    .flatMap((picture) => picture.entities.filter(isNumber).map(({ text }) => text))
    .slice(0, ENOUGH);
  const lengths = dimensions.map(({ length }) => length);
  // In the right unit every number has its dimension, in the others some do by chance.
  const [best, next] = SCALES.map((scale) => shown.flatMap((text) => recordOf(text, lengths, scale))).sort(
    (a, b) => b.length - a.length,
  );
  const isClear = best.length >= Math.max(3, 0.8 * shown.length) && best.length > 2 * next.length;
  return isClear ? best : explodedDimensions(entities);
}

const isNumber = (entity: DxfModel["entities"][number]): entity is TextEntity =>
  entity.kind === "text" && NUMBER.test(entity.text);

function recordOf(text: string, lengths: readonly number[], scale: number): DimensionRecord[] {
  const length = lengths.find((measured) => shows(text, measured, scale));
  return length === undefined ? [] : [{ length, text, layer: "" }];
}

/** The last digit is rounded. */
function shows(text: string, length: number, scale: number): boolean {
  const value = Number(text.replace(",", "."));
  const decimals = /[.,](\d+)/.exec(text)?.[1].length ?? 0;
  const tolerance = Math.min(0.51 * 10 ** -decimals, 0.01 * value);
  return value > 0 && Math.abs(length / scale - value) <= tolerance;
}

/** Text heights from the middle of a dimension line to where its number begins. */
const BESIDE = 5;

/** Numbers at the middle of a line of their own layer that is as long as they say. */
function explodedDimensions(entities: DxfModel["entities"]): DimensionRecord[] {
  const numbers = entities.filter(isNumber);
  const heights = numbers.map(({ height }) => height).sort((a, b) => a - b);
  const reach = BESIDE * heights[numbers.length >> 1];
  if (numbers.length < 3 || !(reach > 0)) return [];
  const cellOf = ([x, y]: Point, [column, row] = [0, 0]) =>
    `${Math.floor(x / reach) + column} ${Math.floor(y / reach) + row}`;

  const near = new Map<string, TextEntity[]>();
  for (const number of numbers) {
    for (const around of AROUND) {
      const cell = cellOf(number.position, around);
      const others = near.get(cell);
      if (others) others.push(number);
      else near.set(cell, [number]);
    }
  }
  const found = new Map<TextEntity, DimensionRecord>();
  for (const line of entities) {
    if (line.kind !== "line") continue;
    const middle: Point = [(line.a[0] + line.b[0]) / 2, (line.a[1] + line.b[1]) / 2];
    const length = dist(line.a, line.b);
    for (const number of near.get(cellOf(middle)) ?? []) {
      const { text, layer, position } = number;
      if (layer !== line.layer || dist(position, middle) > reach) continue;
      if (SCALES.some((scale) => shows(text, length, scale))) found.set(number, { length, text, layer });
    }
  }
  return found.size >= 3 ? [...found.values()] : [];
}

const AROUND: readonly Point[] = [-1, 0, 1].flatMap((column) => [-1, 0, 1].map((row): Point => [column, row]));

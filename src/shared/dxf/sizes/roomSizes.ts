import type { Point } from "../../geometry/vector";
import { perRecord } from "../../perRecord";
import type { DxfModel } from "../model";
import { type DrawingUnit, UNIT_TO_METERS } from "../units";
import { type StraightLine, straightLines } from "./placements";

const SIDE = String.raw`(\d+(?:[.,]\d+)?)\s*(['′]|[cm]?m)?(?:\s*-?\s*(\d+(?:\.\d+)?)\s*(?:["″]|''))?`;
const SIZE = new RegExp(`(?<![\\d.,])${SIDE}\\s*[x×*]\\s*${SIDE}`, "i");

function metresOf(length: string, unit: string | undefined, inches: string | undefined): number {
  const value = Number(length.replace(",", "."));
  if (unit === "'" || unit === "′") return 0.3048 * value + 0.0254 * Number(inches ?? 0);
  if (unit) return value * { mm: 0.001, cm: 0.01, m: 1 }[unit.toLowerCase() as "mm" | "cm" | "m"];
  return value >= 1000 ? value / 1000 : /[.,]/.test(length) ? value : 0;
}

const isSide = (metres: number): boolean => metres > 0.8 && metres < 60;

/** The sides of a room in metres as a text gives them: `KITCHEN 12'-0" x 9'-6"`, "4.70 x 3.10", "4700 X 3100". */
function sidesOf(text: string): Point | null {
  const match = SIZE.exec(text);
  if (!match) return null;
  const [, a, unitOfA, inchesOfA, b, unitOfB, inchesOfB] = match;
  const sides: Point = [metresOf(a, unitOfA ?? unitOfB, inchesOfA), metresOf(b, unitOfB ?? unitOfA, inchesOfB)];
  return sides.every(isSide) ? sides : null;
}

const UNITS: readonly DrawingUnit[] = ["mm", "cm", "m", "in", "ft"];
/** Rooms that settle a unit, at least. */
const ENOUGH = 3;
const MOST_TEXTS = 50;
/** Between what is written and drawn: with the plaster, over the wall, to the axis. */
const NEAR = 0.07;

interface SizedRooms {
  /** That say how large they are. */
  told: number;
  /** How many of them are that large, by the unit; most come first. */
  agreeing: { unit: DrawingUnit; count: number }[];
}

const sizedRooms = perRecord(({ texts, entities }: DxfModel): SizedRooms => {
  const sizes = texts.flatMap(({ text, position }) => {
    const sides = sidesOf(text);
    return sides ? [{ sides, position }] : [];
  });
  if (sizes.length < ENOUGH) return { told: sizes.length, agreeing: [] };
  const lines = straightLines(entities);
  const scales = sizes.slice(0, MOST_TEXTS).map(({ sides, position }) => scalesAt(position, sides, lines));
  const agreeing = UNITS.map((unit) => {
    const fits = (scale: number) => Math.abs(scale / UNIT_TO_METERS[unit] - 1) < NEAR;
    return { unit, count: scales.filter((some) => some.some(fits)).length };
  });
  return { told: scales.length, agreeing: agreeing.sort((p, q) => q.count - p.count) };
});

/** Whether some rooms are as large as is written in them. */
export function hasSizedRooms(model: DxfModel): boolean {
  const [best, second] = sizedRooms(model).agreeing;
  return best !== undefined && best.count >= ENOUGH && best.count >= 2 * second.count;
}

/** The unit in which most rooms are as large as is written in them; null where they don't agree. */
export function unitOfRoomSizes(model: DxfModel): DrawingUnit | null {
  const { told, agreeing } = sizedRooms(model);
  return hasSizedRooms(model) && agreeing[0].count >= told / 2 ? agreeing[0].unit : null;
}

/** Metres per drawing unit that would give the space between the lines around a place these sides. */
function scalesAt([x, y]: Readonly<Point>, [a, b]: Point, lines: readonly StraightLine[]): number[] {
  const widths = spansOver(lines, x, y, 0);
  const depths = spansOver(lines, y, x, 1);
  return widths.flatMap((width) =>
    depths.flatMap((depth) =>
      [a / width, b / width].filter((scale, i) => Math.abs((scale * depth) / (i === 0 ? b : a) - 1) < NEAR),
    ),
  );
}

/** Lines on either side that may be the room's: a counter or a pane may stand before its wall. */
const NEXT = 3;

/** The distances between the lines on both sides of a place along one axis, the nearest of those square to it. */
function spansOver(lines: readonly StraightLine[], at: number, across: number, axis: 0 | 1): number[] {
  const other = 1 - axis;
  const offsets = lines.flatMap(({ a, b, length }) => {
    const isSquare = Math.abs(a[axis] - b[axis]) < 1e-3 * length;
    return isSquare && (a[other] - across) * (b[other] - across) <= 0 ? [a[axis] - at] : [];
  });
  const nearest = (some: number[]) => some.sort((p, q) => Math.abs(p) - Math.abs(q)).slice(0, NEXT);
  const before = nearest(offsets.filter((offset) => offset < 0));
  const behind = nearest(offsets.filter((offset) => offset > 0));
  return before.flatMap((from) => behind.map((to) => to - from));
}

import { bboxOfPoints, bboxSize } from "./geometry/box";
import type { Point } from "./geometry/vector";
import { isRecord } from "./isRecord";

/** Whether a value out of a file is what the types say. */
export type Check<Type = unknown> = (value: unknown) => value is Type;

export const isText: Check<string> = (value) => typeof value === "string";
export const isNumber: Check<number> = (value): value is number => Number.isFinite(value);
export const isPoint: Check<Point> = (value): value is Point =>
  Array.isArray(value) && isNumber(value[0]) && isNumber(value[1]);

/** No grid has such coordinates, metres. */
const OFF_EARTH = 1e8;

/** Whether a building or its plot can reach there. */
export const isPlace: Check<Point> = (value): value is Point =>
  isPoint(value) && Math.abs(value[0]) < OFF_EARTH && Math.abs(value[1]) < OFF_EARTH;

/** Nothing of a building or its plot is longer, metres. */
const LONGEST = 20_000;

/** Points that can belong to one plot, wherever on earth it lies: a damaged one would have whole countries built on. */
export function lieTogether(points: readonly Point[]): boolean {
  const box = bboxOfPoints(points);
  return box === null || Math.max(...bboxSize(box)) < LONGEST;
}

export const isOutline: Check<Point[]> = (value): value is Point[] => listOf(isPoint)(value) && lieTogether(value);

export const listOf =
  <Item>(isItem: Check<Item>): Check<Item[]> =>
  (value): value is Item[] =>
    Array.isArray(value) && value.every(isItem);

/** Only these fields are looked at. */
export function recordOf<Type>(fields: Partial<Record<keyof Type, Check>>): Check<Type> {
  const checks = Object.entries(fields) as [string, Check][];
  return (value): value is Type => isRecord(value) && checks.every(([name, check]) => check(value[name]));
}

/** The record without those of these fields that are wrong. */
export function soundFields<Type extends object>(
  value: unknown,
  fields: Partial<Record<keyof Type, Check>>,
): Partial<Type> {
  const checks = new Map(Object.entries(fields) as [string, Check][]);
  const kept = Object.entries(isRecord(value) ? value : {}).filter(
    ([name, field]) => checks.get(name)?.(field) ?? true,
  );
  return Object.fromEntries(kept) as Partial<Type>;
}

/** Also null: a file says that for what was no number. */
export const maybe =
  <Type>(check: Check<Type>): Check<Type | null | undefined> =>
  (value): value is Type | null | undefined =>
    value === undefined || value === null || check(value);

export const oneOf =
  <Type>(values: readonly Type[]): Check<Type> =>
  (value): value is Type =>
    values.includes(value as Type);

/** The items of a list that are sound, the list itself when all are; none when it is no list. */
export function sound<Item>(list: unknown, isItem: Check<Item>): Item[] {
  if (!Array.isArray(list)) return [];
  return list.every(isItem) ? list : list.filter(isItem);
}

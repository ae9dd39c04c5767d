import type { Point } from "../../shared/geometry/vector";
import { isRecord } from "../../shared/isRecord";

/*
 * What a model writes into its tool's fields is checked one by one: what isn't of the expected type counts as absent,
 * and lists lose the entries that can't be used.
 */

export type Fields = Readonly<Record<string, unknown>>;

/** Only a real number: lengths written as text are guesses. */
export const numberIn = (value: unknown): number | undefined =>
  typeof value === "number" && Number.isFinite(value) ? value : undefined;

/** Three decimals; absent outside the bounds, which belong to it. */
export function numIn(value: unknown, low: number, high: number): number | undefined {
  const number = numberIn(value);
  return number === undefined || number < low || number > high ? undefined : Math.round(number * 1000) / 1000;
}

/** 0 to 1. */
export const shareIn = (value: unknown, otherwise: number): number =>
  Math.min(1, Math.max(0, numberIn(value) ?? otherwise));

/** The number of a listed thing, which may come as text. */
export function listedNumber(value: unknown): number | null {
  const number = typeof value === "string" && value.trim() ? Number(value) : value;
  return Number.isInteger(number) ? (number as number) : null;
}

/** "" for what has no text. */
export const textIn = (value: unknown): string =>
  value === undefined || value === null || typeof value === "object" ? "" : String(value);

/** Trimmed; absent when nothing is left. */
export const wordsIn = (value: unknown): string | undefined =>
  typeof value === "string" && value.trim() ? value.trim() : undefined;

export const listIn = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : []);

export const recordsIn = (value: unknown): Fields[] => listIn(value).filter(isRecord);

export const textsIn = (value: unknown): string[] => listIn(value).map(textIn);

export const oneOf = <T extends string>(values: readonly T[], value: unknown): T | undefined =>
  values.find((known) => known === value);

export function pointIn(x: unknown, y: unknown): Point | null {
  const [px, py] = [numberIn(x), numberIn(y)];
  return px === undefined || py === undefined ? null : [px, py];
}

/** Each entry as `read` sees it, without those that it makes nothing of. */
export const readAll = <T>(value: unknown, read: (fields: Fields) => T | null): T[] =>
  recordsIn(value)
    .map(read)
    .filter((entry) => entry !== null);

/** 0 is the ground floor; null for what has none. */
export function storeyIn(value: unknown): number | null {
  const storey = numberIn(value);
  return storey === undefined ? null : Math.min(29, Math.max(-3, Math.round(storey)));
}

/** Without the fields that have no value. */
export const known = <T extends object>(fields: T): T =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as T;

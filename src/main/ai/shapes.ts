import { isRecord } from "../../shared/isRecord";
import { numberIn, oneOf } from "./clean";

/**
 * Reads a value of one type; undefined for any other. Patches that a model writes are laid over the project as they
 * are, so whatever isn't of the expected type has to stay out, field by field.
 */
export type Shape<T = unknown> = (value: unknown) => T | undefined;

export const aNumber: Shape<number> = numberIn;
export const aText: Shape<string> = (value) => (typeof value === "string" ? value : undefined);
export const aFlag: Shape<boolean> = (value) => (typeof value === "boolean" ? value : undefined);

export const oneOfThese =
  <T extends string>(...values: readonly T[]): Shape<T> =>
  (value) =>
    oneOf(values, value);

export const orNothing =
  <T>(shape: Shape<T>): Shape<T | null> =>
  (value) =>
    value === null ? null : shape(value);

/** One wrong entry spoils the list: the others would count for something else. */
export const listOfAll =
  <T>(shape: Shape<T>, length?: number): Shape<T[]> =>
  (value) => {
    if (!Array.isArray(value) || (length !== undefined && value.length !== length)) return undefined;
    const entries = value.map(shape);
    return entries.includes(undefined) ? undefined : (entries as T[]);
  };

/** The known fields that are as they should be; nothing when none is, or when one of the `needed` isn't. */
export const fieldsOf =
  (shapes: Readonly<Record<string, Shape>>, needed: readonly string[] = []): Shape<Record<string, unknown>> =>
  (value) => {
    if (!isRecord(value)) return undefined;
    const good = Object.entries(shapes)
      .map(([name, shape]) => [name, Object.hasOwn(value, name) ? shape(value[name]) : undefined] as const)
      .filter(([, field]) => field !== undefined);
    const names = good.map(([name]) => name);
    return names.length > 0 && needed.every((name) => names.includes(name)) ? Object.fromEntries(good) : undefined;
  };

/** Under any name, each of the same kind. */
export const namedFields =
  (shape: Shape): Shape<Record<string, unknown>> =>
  (value) =>
    isRecord(value) ? fieldsOf(Object.fromEntries(Object.keys(value).map((name) => [name, shape])))(value) : undefined;

/*
 * Defines the schema for the assistant's questions to the user and turns its loosely typed answer
 * into typed questions, replacing or leaving out fields that don't fit.
 */
import type { UserQuestion } from "../../shared/interpretation/record";
import { isRecord } from "../../shared/isRecord";
import { listIn, oneOf, textIn, textsIn } from "./clean";
import { choice, listOf, record, type Schema, text } from "./schema";

const TYPES = ["number", "select", "text", "boolean"] as const;

/** What the assistant may ask the user about a drawing. */
export const questionsSchema = (description: string): Schema =>
  listOf(
    record({
      id: text(),
      label: text(),
      type: choice(TYPES),
      "default?": { type: ["string", "number", "boolean"] },
      "options?": listOf(text()),
      "unit?": text(),
      "reason?": text(),
    }),
    description,
  );

/** The first `most` of a list. An id may be missing or "". */
export const questionsIn = (
  value: unknown,
  most: number,
  idOf: (given: string, index: number) => string,
): UserQuestion[] =>
  listIn(value)
    .slice(0, most)
    .flatMap((fields, index) => {
      // An entry that isn't a record still uses up a place and an index: with a bad second entry
      // of three, `idOf` gets 0 and 2.
      if (!isRecord(fields)) return [];
      const { unit, reason, options } = fields;
      // Tests the type, not the truth, so `false`, 0 and "" stay as defaults, while null, a list
      // or a missing value is left out.
      const isUsual = ["string", "number", "boolean"].includes(typeof fields.default);
      return {
        id: idOf(textIn(fields.id), index),
        label: textIn(fields.label),
        type: oneOf(TYPES, fields.type) ?? "text",
        ...(isUsual && { default: fields.default as UserQuestion["default"] }),
        ...(Array.isArray(options) && { options: textsIn(options) }),
        ...(typeof unit === "string" && { unit }),
        ...(typeof reason === "string" && { reason }),
      };
    });

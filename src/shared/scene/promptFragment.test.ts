import { expect, it } from "vitest";
import { promptFragmentFor } from "./promptFragment";

const prompt = `A bright room. An oak dining table stands by the window; six chairs surround it.
The coffee table is glass. Sofa.
Η πολυθρόνα είναι δερμάτινη. A wall lamp hangs above the constructor's chest.`;

it.each([
  ["table", "dining table near window", 2, "An oak dining table stands by the window; The coffee table is glass."],
  ["note", "Πολυθρόνα", 2, "Η πολυθρόνα είναι δερμάτινη."],
  ["constructor", "near the wall", 2, ""],
  [undefined, "", 2, ""],
  ["chair", "", 1, "six chairs surround it."],
])("finds what a prompt says of a %s named %s", (kind, name, max, expected) => {
  expect(promptFragmentFor(prompt, kind, name, max)).toBe(expected);
});

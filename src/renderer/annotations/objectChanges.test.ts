import { expect, test } from "vitest";
import type { Annotation } from "../../shared/bim/annotation";
import { turnedInto, wholeTurn } from "./objectChanges";

const object = (parts: Partial<Annotation>) =>
  ({ kind: "generic", text: "αντικείμενο", placeholder: true, ...parts }) as Annotation;

test("another kind brings its size, and its name unless the user has given one", () => {
  const bed = { kind: "bed", placeholder: true, size: { w: 2, d: 1.6, h: 0.55 }, z: 0 };
  expect(turnedInto("bed", object({}))).toMatchObject({ ...bed, text: "κρεβάτι" });
  expect(turnedInto("bed", object({ text: "του παππού" }))).not.toHaveProperty("text");
  expect(turnedInto("note", object({}))).toEqual({ kind: "note", placeholder: false });
});

test("a library model belongs to the kind that it was chosen for", () => {
  expect(["volume", "plain", "bed-07"].map((look) => turnedInto("sofa", object({ look })).look)).toEqual([
    "volume",
    "plain",
    undefined,
  ]);
});

test("angles stay within a turn", () => {
  expect([-90, 360, 405].map(wholeTurn)).toEqual([270, 0, 45]);
});

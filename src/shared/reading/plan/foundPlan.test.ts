import { expect, it } from "vitest";
import { analyzePlan } from "../../bim/analysis/analyzePlan";
import { drawnHouse } from "../../bim/fixtures/drawnHouse";
import { emptyOverrides, type Interpretation } from "../../interpretation/record";
import { withFoundPlan } from "./foundPlan";

const { dxf, interp } = drawnHouse();
/** As if the layers had names that mean something else. */
const misled: Interpretation = {
  ...interp,
  layers: interp.layers.map((layer) => ({ ...layer, role: "furniture", confidence: 0.6 })),
};
const roomsOf = (interpretation: Interpretation) =>
  analyzePlan({ id: "plan", dxf, interp: interpretation })
    .faceSpaces.map(({ name }) => name)
    .sort();

it("finds the rooms where the layers mislead, and leaves good layers alone", () => {
  expect(withFoundPlan(dxf, interp)).toBe(interp);
  const found = withFoundPlan(dxf, misled);
  expect(roomsOf(misled)).toEqual([]);
  expect(roomsOf(found)).toEqual(roomsOf(interp));
});

it("gives way to the user's roles, and follows the unit", () => {
  const found = withFoundPlan(dxf, misled);
  const [first, ...others] = found.layers;
  expect(withFoundPlan(dxf, { ...found, layers: [{ ...first, confidence: 1 }, ...others] }).plan).toBeUndefined();
  const small = withFoundPlan(dxf, { ...found, units: { unit: "cm", toMeters: 0.01, source: "user" } });
  expect(small.plan).toBeUndefined();
  expect(withFoundPlan(dxf, { ...small, units: found.units }).plan).toEqual(found.plan);
});

it("takes the openings that the user adds", () => {
  const extraOpenings = [{ id: "1", kind: "window" as const, x: 12, y: 7, width: 1 }];
  const found = withFoundPlan(dxf, misled);
  const place = (interpretation: Interpretation) =>
    analyzePlan({ id: "plan", dxf, interp: interpretation }).placed.length;
  expect(place({ ...found, overrides: { ...emptyOverrides(), extraOpenings } })).toBe(place(found) + 1);
});

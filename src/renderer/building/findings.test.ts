import { expect, it } from "vitest";
import { buildBimFromPlans } from "../../shared/bim/assembly/buildBim";
import { drawnHouse } from "../../shared/bim/fixtures/drawnHouse";
import { defaultParams } from "../../shared/bim/params";
import { sortWarnings } from "./findings";

it("warns only of stairs that lead nowhere in a house that was read well", () => {
  const { warnings, findings } = sortWarnings(buildBimFromPlans([drawnHouse()], defaultParams()).warnings);
  expect(warnings).toEqual(["Κλίμακες στον τελευταίο όροφο δεν μοντελοποιούνται (δεν υπάρχει όροφος από πάνω)."]);
  expect(findings).toHaveLength(2);
});

it("warns of a plan without walls", () => {
  const house = drawnHouse();
  const layers = house.interp.layers.map((layer) => ({ ...layer, role: "ignore" as const }));
  const bim = buildBimFromPlans([{ ...house, interp: { ...house.interp, layers } }], defaultParams());
  expect(sortWarnings(bim.warnings).warnings).toContainEqual(expect.stringContaining("Δεν βρέθηκαν τοίχοι"));
});

import { expect, it } from "vitest";
import { emptyOverrides } from "../../interpretation/record";
import { drawnHouse } from "../fixtures/drawnHouse";
import { knownAreas } from "../floor/floorAreas";
import { analyzePlan, foundIn } from "./analyzePlan";
import { findingsIn, takeOver } from "./handOver";
import { knownRegions } from "./readWalls";
import { learn } from "./remember";

it("what a worker found serves the first correction, which finds the same as without it", () => {
  const plan = drawnHouse();
  const sent = structuredClone(plan);
  learn(plan, structuredClone(foundIn(sent)));
  takeOver(plan.dxf, structuredClone(findingsIn(sent.dxf)));
  const [regions] = knownRegions.of(plan.dxf);
  const [areas] = knownAreas.of(plan.dxf);
  expect(regions.value?.walls.length).toBeGreaterThan(0);

  const window = { id: "m1", kind: "window" as const, x: 0.125, y: 7, width: 1 };
  const overrides = { ...emptyOverrides(), extraOpenings: [window] };
  const correct = (drawn: typeof plan) => analyzePlan({ ...drawn, interp: { ...drawn.interp, overrides } });
  expect(correct(plan).placed).toHaveLength(9);
  expect(correct(plan)).toEqual(correct(drawnHouse()));
  expect(knownRegions.of(plan.dxf)).toEqual([regions]);
  expect(knownAreas.of(plan.dxf)).toEqual([areas]);
});

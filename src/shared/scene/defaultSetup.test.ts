/*
 * Checks what a fresh setup contains by building it from a fixture house and changing one thing at
 * a time: the rooms, the extent, the site or the 3D plan. The fixtures are called anew or spread
 * into new objects, so the cases don't depend on their order.
 */
import { expect, it } from "vitest";
import { spaceOf } from "../bim/fixtures/bimOf";
import type { BimModel } from "../bim/model";
import { DEFAULT_MATERIALS } from "./defaultMaterials";
import { defaultSceneSetup } from "./defaultSetup";
import { house, params, site, terrain } from "./fixtures/house";

/**
 * Changes nothing but the extent, from which the ground's size is worked out.
 */
const sized = (width: number, depth: number): BimModel => ({
  ...house(),
  bbox: { minX: 0, minY: 0, maxX: width, maxY: depth },
});

it("starts with the first outside view and its own copy of the materials", () => {
  const setup = defaultSceneSetup(house(), params, "νησιώτικο");
  expect(setup).toMatchObject({ activeCameraId: "ext-0", style: "νησιώτικο", materials: DEFAULT_MATERIALS });
  // Written into the first setup on purpose: with shared materials the second setup would show 1
  // instead of 0.25.
  setup.materials.glass.opacity = 1;
  expect(defaultSceneSetup(house(), params).materials.glass.opacity).toBe(0.25);
});

it("lays parquet neither in bathrooms nor in garages", () => {
  const spaces = ["ΣΑΛΟΝΙ", "WC ξένων", "ΓΚΑΡΑΖ"].map((name) => spaceOf(name, "0 0, 3 0, 3 3, 0 3"));
  const { spaceFloorOverrides } = defaultSceneSetup({ ...house(), spaces }, params);
  // The living room must be missing here, not listed with parquet: only departures from the floor
  // slot are stored.
  expect(Object.entries(spaceFloorOverrides).map(([room, { pattern }]) => `${room} ${pattern}`)).toEqual([
    "WC ξένων tiles",
    "ΓΚΑΡΑΖ concrete",
  ]);
});

it("lays ground wide enough for the house, and shows it where there is terrain", () => {
  // The diagonal of 10 × 10 m is 14.1 m, four times that is 56.6 m, so the minimum of 60 applies.
  // For 30 × 40 m it is 4 × 50 = 200.
  expect(defaultSceneSetup(sized(10, 10), params).context).toMatchObject({ ground: false, groundSize: 60 });
  expect(defaultSceneSetup(sized(30, 40), params).context.groundSize).toBe(200);
  expect(defaultSceneSetup({ ...house(), site: site() }, params).context.ground).toBe(false);
  expect(defaultSceneSetup({ ...house(), site: terrain(() => 0) }, params).context.ground).toBe(true);
});

it("lights a 3D plan the same way wherever it is built", () => {
  const plan = { ...house(), plan3d: { wallHeight: 1.1 } };
  const setup = defaultSceneSetup(plan, params);
  // Another latitude and another north, both of which go into `recomputeSun` for an ordinary
  // model.
  const elsewhere = defaultSceneSetup(plan, { northAngleDeg: 0, location: { ...params.location, lat: -33.9 } });
  expect(elsewhere.sun).toEqual(setup.sun);
  expect(setup).toMatchObject({ activeCameraId: "plan-front", context: { ground: false }, plan3d: { cut: "dark" } });
});

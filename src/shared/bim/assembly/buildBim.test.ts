import { describe, expect, it } from "vitest";
import { polyline } from "../../dxf/fixtures/drawing";
import { drawnHouse } from "../fixtures/drawnHouse";
import { knownHouse } from "../fixtures/knownHouse";
import { planOf } from "../fixtures/planOf";
import { outlineOf } from "../fixtures/wallBodies";
import { type BuildParams, defaultParams } from "../params";
import { buildBimFromPlans } from "./buildBim";

const params = (changes: Partial<BuildParams> = {}): BuildParams => ({ ...defaultParams(), ...changes });

describe("buildBimFromPlans", () => {
  it("builds a house of two drawn storeys", () => {
    const model = buildBimFromPlans([drawnHouse()], params({ storeys: 2 }));
    expect(model.spaces.filter((room) => room.storey === 0).map((room) => room.name)).toEqual(
      expect.arrayContaining(["ΣΑΛΟΝΙ", "ΧΩΛ", "ΚΟΥΖΙΝΑ", "ΥΠΝΟΔΩΜΑΤΙΟ"]),
    );
    expect(model.stats).toMatchObject({ doors: 7, windows: 9, spaces: 8, stairs: 1, balconies: 2, plans: 1 });
    const upperFloor = model.slabs.find((slab) => slab.id === "SL1");
    expect(upperFloor?.polygon).toHaveLength(2);
    expect(model.openings.filter((opening) => opening.swing)).toHaveLength(7);
  });

  it("puts the plan's name before its warnings when there are several", () => {
    const plans = [knownHouse(), { ...drawnHouse(), name: "Όροφος" }];
    const { warnings, stats, storeys } = buildBimFromPlans(plans, params());
    expect(storeys).toHaveLength(1);
    expect(stats.plans).toBe(2);
    expect(warnings.length).toBeGreaterThan(0);
    expect(warnings.every((warning) => warning.startsWith("[Όροφος] "))).toBe(true);
  });

  it("shows one plan of several in a 3D plan", () => {
    const plans = [knownHouse(), drawnHouse()];
    const model = buildBimFromPlans(plans, params({ storeys: 2, storeyPlans: ["drawn"], plan3d: { wallHeight: 1.1 } }));
    expect(model.storeys).toHaveLength(1);
    expect(model.spaces).toHaveLength(4);
  });

  it("has nothing to build without a plan", () => {
    expect(() => buildBimFromPlans([], params())).toThrow("Δεν υπάρχει κάτοψη.");
  });
});

it("builds the walls round a plot as fences, and no roof over the garden", () => {
  const house = ["0 0, 1 0.25", "3 0, 8 0.25", "0 5.75, 8 6", "0 0, 0.25 6", "7.75 0, 8 6"];
  const plot = ["-6 -5, 2 -4.8", "4 -5, 14 -4.8", "-6 -5, -5.8 12", "13.8 -5, 14 12", "-6 11.8, 14 12"];
  const window = polyline("1 0, 3 0, 3 0.25, 1 0.25", "window", { closed: true });
  const model = buildBimFromPlans([planOf([...outlineOf([...house, ...plot]), window])], defaultParams());
  expect(model.spaces.map((room) => room.area)).toEqual([41.25]);
  expect(model.stats).toMatchObject({ fences: 5, footprintArea: 48 });
});

import { describe, expect, it } from "vitest";
import { points } from "../../fixtures/points";
import { polygonArea } from "../../geometry/polygon";
import { rotate, round } from "../../geometry/vector";
import type { Roof } from "../model";
import { buildWingedRoof } from "./buildWingedRoof";

const L = "0 0, 12 0, 12 6, 5 6, 5 13, 0 13";
const T = "0 0, 14 0, 14 6, 9 6, 9 11, 5 11, 5 6, 0 6";
const U = "0 0, 15 0, 15 11, 10 11, 10 6, 5 6, 5 9, 0 9";
const Z = "0 0, 9 0, 9 5, 14 5, 14 11, 5 11, 5 5, 0 5";

/** At 45°, with its eaves at 3 m. */
const roofOver = (outline: string, type: Roof["type"], overhang = 0.5, turn = 0) =>
  buildWingedRoof(
    points(outline).map((p) => rotate(p, turn)),
    type,
    3,
    45,
    overhang,
  );

describe("the roof of a house with wings", () => {
  it.each([
    ["L", L, "hip", 6, 0, 3.5],
    ["L", L, "gable", 4, 2, 3.5],
    ["T", T, "hip", 7, 0, 3.5],
    ["T", T, "gable", 4, 3, 3.5],
    ["U", U, "gable", 6, 2, 3.5],
    ["Z", Z, "gable", 6, 2, 3.5],
  ] as const)("covers the form of an %s once (%#)", (_, outline, type, slopes, gables, ridgeHeight) => {
    for (const turn of [0, 0.1]) {
      const roof = roofOver(outline, type, 0.5, turn) as Roof;
      const areas = roof.faces.map((face) => polygonArea(face.map(([x, y]) => [x, y])));
      expect(areas.filter((area) => area > 0.01)).toHaveLength(slopes);
      expect(areas.filter((area) => Math.abs(area) < 1e-6)).toHaveLength(gables);
      expect(areas.reduce((sum, area) => sum + area, 0)).toBeCloseTo(polygonArea(roof.footprint), 3);
      expect(roof.ridgeHeight).toBeCloseTo(ridgeHeight, 3);
      // Slopes that meet are equally high there.
      const heights = new Map<string, number>();
      for (const [x, y, z] of roof.faces.flat()) {
        const at = `${round(x, 2)} ${round(y, 2)}`;
        expect(z).toBeCloseTo(heights.get(at) ?? z, 3);
        heights.set(at, z);
      }
    }
  });

  it("runs a narrower wing, with its lower ridge, into the slope of the wider one", () => {
    const corners = roofOver(T, "gable", 0)?.faces.flat() ?? [];
    const ridge = corners.filter(([x, , z]) => round(x, 3) === 7 && round(z, 3) === 5).map(([, y]) => round(y, 3));
    expect(new Set(ridge)).toEqual(new Set([4, 11]));
  });

  it("runs on over steps, bays and porches, but not over a yard", () => {
    const steps = "0 0, 5 0, 5 -0.8, 8 -0.8, 8 0, 14 0, 14 6.5, 12.6 6.5, 12.6 8, 7 8, 7 6, 5 6, 5 8, 0 8";
    expect(roofOver(steps, "hip")).toBeNull();
    expect(roofOver("0 0, 14 0, 14 10, 8.5 10, 8.5 4, 5.5 4, 5.5 10, 0 10", "hip")?.footprint).toHaveLength(8);
  });
});

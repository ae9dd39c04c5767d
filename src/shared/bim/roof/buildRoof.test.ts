import { describe, expect, it } from "vitest";
import { points } from "../../fixtures/points";
import { polygonArea } from "../../geometry/polygon";
import type { Point3, Roof } from "../model";
import { buildRoof } from "./buildRoof";

const HOUSE = points("0 0, 10 0, 10 6, 0 6");
const TAN_30 = Math.tan(Math.PI / 6);

/** The two ends of the ridge, as "x y". */
const ridgeOf = (roof: Roof) =>
  [roof.faces[0][3], roof.faces[0][2]].map(([x, y]) => `${x.toFixed(1)} ${y.toFixed(1)}`).sort();

/** The upward part of a face's normal (Newell), by its listed order. */
const upward = (face: Point3[]) => polygonArea(face.map(([x, y]) => [x, y]));

describe("buildRoof", () => {
  it("lays a flat plate over the outline", () => {
    const roof = buildRoof(HOUSE, "flat", 6.2, 25, 0);
    expect(roof).toMatchObject({ pitchDeg: 0, ridgeHeight: 0, elevation: 6.2, footprint: HOUSE });
    expect(roof.faces).toEqual([HOUSE.map(([x, y]) => [x, y, 6.2])]);
  });

  it.each([
    ["gable", "long", 3 * TAN_30, ["0.0 3.0", "10.0 3.0"]],
    ["gable", "short", 5 * TAN_30, ["5.0 0.0", "5.0 6.0"]],
    ["hip", "long", 3 * TAN_30, ["3.0 3.0", "7.0 3.0"]],
    ["hip", "short", 5 * TAN_30, ["5.0 3.0", "5.0 3.0"]],
  ] as const)("runs the ridge of a %s roof along the %s side", (type, along, height, ridge) => {
    const roof = buildRoof(HOUSE, type, 3, 30, 0, along);
    expect(roof.ridgeHeight).toBeCloseTo(height, 9);
    expect(ridgeOf(roof)).toEqual(ridge);
    // Seen from above, no face is listed the wrong way round; gable ends stand upright.
    for (const face of roof.faces) expect(upward(face)).toBeGreaterThan(-1e-9);
    expect(roof.faces.flat().every(([, , z]) => z >= 3)).toBe(true);
  });

  it.each([
    [70, 60],
    [2, 5],
  ])("builds a pitch of %d° at %d°, and records it as given", (pitch, built) => {
    const roof = buildRoof(HOUSE, "gable", 0, pitch, 0);
    expect(roof.pitchDeg).toBe(pitch);
    expect(roof.ridgeHeight).toBeCloseTo(3 * Math.tan((built * Math.PI) / 180), 9);
  });

  it("covers the overhang", () => {
    const { faces } = buildRoof(HOUSE, "gable", 0, 30, 0.5);
    expect(faces.reduce((sum, face) => sum + upward(face), 0)).toBeCloseTo(11 * 7, 6);
  });
});

/*
 * Checks how storeys, basements and roofs are read, first from bare lists of level marks and then
 * from the lines and texts of a roof plan. The level cases call heightsFromLevels directly, while
 * the roof cases build a small DXF drawing and parse it, so they cover layers, units and texts as
 * well.
 */
import { describe, expect, it } from "vitest";
import { dxf, line, polyline, text } from "../../dxf/fixtures/drawing";
import { parseDxf } from "../../dxf/parse";
import { heightsFromLevels } from "./levelHeights";
import { roofFromRoofPlan } from "./roofPlan";

describe("the level marks of elevations and sections", () => {
  it("give floors, heights and a parapet, with their evidence", () => {
    expect(heightsFromLevels([[0, 3.2, 6.4, 7.3]], 2)).toEqual({
      floorLevels: [0, 3.2],
      storeyHeights: [3.2, 3.2],
      storeys: 2,
      roof: { type: "flat", parapet: 0.9 },
      evidence: [
        "Στάθμες δαπέδων από όψεις/τομές: +0.00, +3.20, +6.40 → ύψη ορόφων 3.20 / 3.20 m.",
        "Στηθαίο δώματος 0.90 m (στάθμη +7.30).",
      ],
    });
  });

  // The half basement starts its floors at 1.2, because 1.2 lies 2.8 above -1.6 and the steps from
  // there are an even 3 and 3; from 0 they would be 4.2 and 3. In the rounding case 5.6 - 3.2
  // falls a hair below the least storey of 2.4 and still counts.
  it.each([
    ["a ridge", [0, 3, 6, 9.5], 2, 0, { storeys: 2, roof: { type: "gable" } }],
    ["a stair house over a parapet", [0, 3, 6, 9, 10, 11.6], 3, 0, { roof: { type: "flat", parapet: 1 } }],
    ["half a basement", [-1.6, 0, 1.2, 4.2, 7.2, 8.2], 2, 1, { storeyHeights: [3, 3], basementHeights: [2.8] }],
    ["a storey whose height only rounding makes too low", [0, 3.2, 5.6], 0, 0, { storeyHeights: [3.2, 2.4] }],
    ["a basement", [-3, -0.15, 0, 3.2], 1, 1, { storeyHeights: [3.2], basementHeights: [3] }],
    ["slabs below the floors, not the lintels", [0, 2.2, 2.9, 3.1, 5.3, 6, 6.2], 0, 0, { storeyHeights: [3.1, 3.1] }],
  ])("tell %s", (_, marks, storeys, basements, found) => {
    expect(heightsFromLevels([marks], storeys, basements)).toMatchObject(found);
  });

  it("are read as the roof plan is titled", () => {
    const roofOf = (marks: number[], titled: "flat" | "gable") => heightsFromLevels([marks], 2, 0, titled).roof?.type;
    // Without the title, 6.6 would pass for a parapet of 0.6 over the slab at 6.
    expect(roofOf([0, 3, 6, 6.6, 8.8], "gable")).toBe("gable");
    expect(roofOf([0, 3, 6, 8.8], "flat")).toBeUndefined();
  });

  // All three chains score alike alone; the second and third share steps of 3 and 3 and so
  // outweigh the first.
  it("count where drawings agree", () => {
    const building = heightsFromLevels(
      [
        [0, 3.5, 7],
        [0, 3, 6],
        [0, 3, 6, 9.9],
      ],
      2,
    );
    expect(building.storeyHeights).toEqual([3, 3]);
    expect(heightsFromLevels([])).toEqual({ evidence: [] });
  });
});

/** A roof of 20 x 12 m with these lines on it, in a unit of which `scale` make a metre. */
function roof(lines: string[], scale = 1) {
  const at = (path: string) => path.replace(/[\d.]+/g, (value) => String(Number(value) * scale));
  const entities = [
    polyline(at("0 0, 20 0, 20 12, 0 12, 0 0"), "ROOF"),
    ...lines.map((ends) => line(at(ends), "ROOF")),
    text("κλίση 44%", "1 1"),
    text("2%", "1 1"),
  ];
  // 44% is atan(0.44), about 24 degrees, and 2% is too flat to count as a roof's pitch.
  return roofFromRoofPlan(parseDxf(dxf({ entities })), 1 / scale);
}

/**
 * Each hip is about 8.5 m long, so the four make up roughly 34 of 106 m of lines, far above the
 * share that tells a hip roof.
 */
const HIPS = ["0 0, 6 6", "0 12, 6 6", "20 0, 14 6", "20 12, 14 6"];

describe("a roof plan", () => {
  it.each([
    ["a gable roof", ["0 6, 20 6"], { type: "gable", pitchDeg: 24 }],
    ["a hip roof", ["6 6, 14 6", ...HIPS], { type: "hip" }],
    ["two roofs side by side", ["0 3, 20 3.0000001", "0 9, 20 8.9999999"], { ridges: { axis: "x", cuts: [0.5] } }],
  ])("shows %s in metres and in centimetres", (_, lines, found) => {
    expect(roof(lines)).toMatchObject(found);
    // The whole reading must match, evidence included, so limits given in metres have to follow
    // the unit.
    expect(roof(lines, 100)).toEqual(roof(lines));
  });
});

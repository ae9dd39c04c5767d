import { readFileSync } from "node:fs";
import { join } from "node:path";
import { describe, expect, it } from "vitest";
import { readFloor } from "../../project/readFloor";
import { analyzePlan } from "./analyzePlan";

const folder = process.env.SAMPLE_DRAWINGS ?? "";

describe.skipIf(!folder)("a real plan (skipped where SAMPLE_DRAWINGS names no folder)", () => {
  it("gives the rooms, doors and windows of the house as it was dropped", () => {
    // Drawn in inches, though its header says millimetres; every opening is on one layer.
    const text = readFileSync(join(folder, "dxf/house_plan.dxf"), "utf8");
    const { dxf, interpretation } = readFloor(text, "house_plan.dxf");
    expect(interpretation.units.unit).toBe("in");
    const plan = { id: "house", dxf, interp: interpretation };
    const { faceSpaces, placed, footprintClosed, thicknessModes } = analyzePlan(plan);
    const areas = new Map(faceSpaces.map((room) => [room.name, room.area]));
    // With the porch and the covered deck; the entry lies open to the hall over 2.4 m.
    expect(faceSpaces).toHaveLength(16);
    expect(areas.get("2 CAR GARAGE")).toBeCloseTo(41, 1);
    expect(areas.get("BEDROOM 3")).toBeCloseTo(13.9, 1);
    expect(areas.get("UTIL.")).toBeCloseTo(3.2, 0);
    expect(placed).toHaveLength(27);
    expect(footprintClosed).toBe(true);
    // Not with the foundation that is drawn along them.
    expect(thicknessModes.slice(0, 2).map((mode) => mode.thickness)).toEqual([0.15, 0.1]);
  });
});

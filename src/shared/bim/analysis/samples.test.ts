import { readFileSync } from "node:fs";
import { join } from "node:path";
import { describe, expect, it } from "vitest";
import { parseDxf } from "../../dxf/parse";
import { heuristicInterpretation } from "../../interpretation/heuristic";
import type { LayerRole } from "../../interpretation/layerRoles";
import { analyzePlan } from "./analyzePlan";

const folder = process.env.SAMPLE_DRAWINGS ?? "";

describe.skipIf(!folder)("a real plan (skipped where SAMPLE_DRAWINGS names no folder)", () => {
  it("gives the rooms, doors and windows of the house", () => {
    const dxf = parseDxf(readFileSync(join(folder, "dxf/house_plan.dxf"), "utf8"), "house_plan.dxf");
    const guessed = heuristicInterpretation(dxf);
    // Drawn in inches, though its header says millimetres; every opening is on one layer.
    const roles: [layer: string, role: LayerRole][] = [
      ["A-WALL", "wall"],
      ["A-OPENING", "window"],
      ["S-STEM-WALL", "ignore"],
      ["R-BEAM", "ignore"],
    ];
    const interp = {
      ...guessed,
      units: { unit: "in", toMeters: 0.0254, source: "user" } as const,
      layers: guessed.layers.map((layer) => ({
        ...layer,
        role: roles.find(([name]) => layer.name.endsWith(name))?.[1] ?? layer.role,
      })),
    };
    const { faceSpaces, placed, footprintClosed, thicknessModes } = analyzePlan({ id: "house", dxf, interp });
    const areas = new Map(faceSpaces.map((room) => [room.name, room.area]));
    expect(faceSpaces).toHaveLength(16);
    expect(areas.get("2 CAR GARAGE")).toBeCloseTo(40.9, 0);
    expect(areas.get("BEDROOM 3")).toBeCloseTo(13.9, 0);
    expect(areas.get("UTIL.")).toBeCloseTo(3.3, 0);
    expect(placed).toHaveLength(28);
    expect(footprintClosed).toBe(true);
    expect(thicknessModes.map((mode) => mode.thickness)).toEqual([0.15, 0.1]);
  });
});

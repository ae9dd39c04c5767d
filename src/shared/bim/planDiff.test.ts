import { describe, expect, it } from "vitest";
import { dxf, line } from "../dxf/fixtures/drawing";
import { parseDxf } from "../dxf/parse";
import { heuristicInterpretation } from "../interpretation/heuristic";
import { buildBimFromPlans } from "./assembly/buildBim";
import { bimOf, openingOf, wallOf } from "./fixtures/bimOf";
import { drawnHouse } from "./fixtures/drawnHouse";
import { defaultParams, type PlanInput } from "./params";
import { planDiff, planDiffSummary } from "./planDiff";

function planOf(...lines: string[]): PlanInput {
  const drawing = parseDxf(dxf({ units: 6, entities: lines.map((ends) => line(ends, "WALL")) }));
  return { id: "p", dxf: drawing, interp: heuristicInterpretation(drawing) };
}

describe("planDiff", () => {
  it("finds nothing amiss in a house that stands turned", () => {
    const house = { ...drawnHouse(), rotationDeg: 45 };
    const model = buildBimFromPlans([house], defaultParams());
    expect(planDiff(house, model, 0)).toMatchObject({ uncovered: [], unsupported: [] });
  });

  it("finds nothing amiss in a house built from its drawing, and a wall taken out of it", () => {
    const house = drawnHouse();
    const model = buildBimFromPlans([house], defaultParams());
    expect(planDiff(house, model, 0)).toMatchObject({ uncovered: [], unsupported: [], coverage: 1, supported: 1 });

    // The partition between kitchen and bedroom.
    const isMissing = ({ start, end }: { start: number[]; end: number[] }) => start[1] === 4.45 && end[1] === 4.45;
    const without = { ...model, walls: model.walls.filter((wall) => !isMissing(wall)) };
    const { uncovered, uncoveredLength } = planDiff(house, without, 0);
    expect(without.walls).toHaveLength(model.walls.length - 1);
    expect(uncovered).toHaveLength(2);
    expect(uncovered.every(({ a, b }) => a[1] > 4.3 && b[1] > 4.3 && a[1] < 4.6 && b[1] < 4.6)).toBe(true);
    expect(Math.abs(uncoveredLength - 2 * 3.35)).toBeLessThan(0.3);
  });

  it.each([
    [0.13, 1],
    [0.16, 0],
  ])("covers a line %d m from the axis of a 20 cm wall: %d", (y, coverage) => {
    expect(planDiff(planOf(`0 ${y}, 4 ${y}`), bimOf({ walls: [wallOf("0 0, 4 0")] }), 0).coverage).toBe(coverage);
  });

  it.each([
    [1, 0.46, true],
    [0.6, 0.31, false],
  ])("supports a bridged wall with %d m of faces at each end: %d", (length, support, isSupported) => {
    const faces = [0, 5 - length].flatMap((x) => [`${x} 0, ${x + length} 0`, `${x} 0.25, ${x + length} 0.25`]);
    const model = bimOf({ walls: [wallOf("0 0.125, 5 0.125", { thickness: 0.25 })] });
    const { unsupported } = planDiff(planOf(...faces), model, 0);
    expect(unsupported).toEqual(isSupported ? [] : [{ wallId: "W0-0", support }]);
  });

  it("leaves jambs to their opening", () => {
    const jamb = planOf("2 0.2, 2 0.7");
    const door = { ...openingOf("door", 0.9, 2.1), offset: 2 };
    const walls = [wallOf("0 0, 5 0")];
    expect(planDiff(jamb, bimOf({ walls }), 0).uncoveredLength).toBe(0.5);
    expect(planDiff(jamb, bimOf({ walls, openings: [door] }), 0).uncoveredLength).toBe(0);
  });

  it("compares nothing with nothing", () => {
    expect(planDiff(planOf(), bimOf(), 0)).toMatchObject({ coverage: 1, supported: 1, totalDrawingLength: 0 });
  });
});

it("sums up for the AI, with the twelve longest pieces", () => {
  const lines = Array.from({ length: 14 }, (_, i) => `0 ${i}, ${i + 1} ${i}`);
  const summary = planDiffSummary(planDiff(planOf(...lines), bimOf({ walls: [wallOf("0 -9, 4 -9")] }), 0));
  expect(summary).toContain(
    "PLAN↔MODEL DIFF: drawing wall lines 105 m, covered 0.0 % (uncovered 105 m in 14 pieces: (0.00,13.00)→(14.00,13.00) 14 m; ",
  );
  expect(summary).toContain(
    "(0.00,2.00)→(3.00,2.00) 3 m); model walls with drawing support 0 % — unsupported: W0-0 (0 %).",
  );
  expect(planDiffSummary(planDiff(planOf(), bimOf(), 0))).toBe(
    "PLAN↔MODEL DIFF: drawing wall lines 0 m, covered 100.0 % (uncovered 0 m in 0 pieces); model walls with drawing support 100 %.",
  );
});

import { expect, it } from "vitest";
import { dxf, line, polyline } from "../../dxf/fixtures/drawing";
import { parseDxf } from "../../dxf/parse";
import { heuristicInterpretation } from "../../interpretation/heuristic";
import { layOver, planLines } from "./layOver";

it("knows a storey by its walls though their layer holds no more than the pieces that they are built of", () => {
  const pieces = Array.from({ length: 30 }, (_, i) => 0.4 * i).map((left) =>
    polyline(`${left} 0, ${left + 0.36} 0, ${left + 0.36} 0.25, ${left} 0.25`, "ΤΟΙΧΟΙ", { closed: true }),
  );
  const model = parseDxf(dxf({ units: 6, entities: pieces }), "plan.dxf");
  expect(planLines(model, heuristicInterpretation(model)).walls).not.toHaveLength(0);
});

function linesOf(...entities: string[]) {
  const drawing = parseDxf(dxf({ units: 6, entities }));
  return planLines(drawing, heuristicInterpretation(drawing));
}

const outline = (x: number, layer: string) =>
  [`${x} 0, ${x + 10} 0`, `${x + 10} 0, ${x + 10} 8`, `${x + 10} 8, ${x} 8`, `${x} 8, ${x} 0`].map((ends) =>
    line(ends, layer),
  );

it("lays windows over the walls below them, and a storey that was copied straight exactly so", () => {
  const below = linesOf(...outline(0, "WALL"), line("4 0, 4 8", "WALL"));
  const above = linesOf(...outline(20, "WINDOW"), line("20 0.04, 30 0.04", "WALL"), line("20 5, 29 5", "WALL"));
  expect(layOver(below, above)).toEqual([-20, 0]);
});

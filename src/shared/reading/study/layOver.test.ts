import { expect, it } from "vitest";
import { dxf, polyline } from "../../dxf/fixtures/drawing";
import { parseDxf } from "../../dxf/parse";
import { heuristicInterpretation } from "../../interpretation/heuristic";
import { planLines } from "./layOver";

it("knows a storey by its walls though their layer holds no more than the pieces that they are built of", () => {
  const pieces = Array.from({ length: 30 }, (_, i) => 0.4 * i).map((left) =>
    polyline(`${left} 0, ${left + 0.36} 0, ${left + 0.36} 0.25, ${left} 0.25`, "ΤΟΙΧΟΙ", { closed: true }),
  );
  const model = parseDxf(dxf({ units: 6, entities: pieces }), "plan.dxf");
  expect(planLines(model, heuristicInterpretation(model)).walls).not.toHaveLength(0);
});

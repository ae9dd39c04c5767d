import { expect, it } from "vitest";
import { polyline } from "../../dxf/fixtures/drawing";
import { analyzePlan } from "../analysis/analyzePlan";
import { planOf } from "../fixtures/planOf";

it("reads a room with a cross in it, like the one beside it", () => {
  const walls = ["0 0, 3 0, 3 2.2, 0 2.2, 0 0", "1.44 0.12, 1.44 2.08, 0.12 2.08, 0.12 0.12, 1.44 0.12"];
  const crossed = [
    "1.56 0.12, 2.88 0.12, 2.88 2.08, 1.56 2.08, 1.56 0.12",
    "1.56 0.12, 2.88 2.08",
    "1.56 2.08, 2.88 0.12",
  ];
  const { faceSpaces } = analyzePlan(planOf([...walls, ...crossed].map((line) => polyline(line, "wall"))));
  expect(faceSpaces).toHaveLength(2);
});

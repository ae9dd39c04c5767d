import { expect, it } from "vitest";
import { arc, polyline } from "../../dxf/fixtures/drawing";
import { analyzePlan } from "../analysis/analyzePlan";
import { planOf } from "../fixtures/planOf";

it("leaves a bathroom whole in which the bathtub is drawn like the walls", () => {
  const walls = ["0 0, 3 0, 3 2.2, 0 2.2, 0 0", "2.88 0.12, 2.88 2.08, 0.12 2.08, 0.12 0.12, 2.88 0.12"];
  const bath = ["1.2 0.22, 2.78 0.22, 2.78 1.02, 1.2 1.02, 1.2 0.22", "1.6 0.32, 2.68 0.32, 2.68 0.92, 1.6 0.92"];
  const plan = planOf([
    ...[...walls, ...bath].map((line) => polyline(line, "wall")),
    arc("1.6 0.62", 0.3, 90, 270, "wall"),
  ]);
  expect(analyzePlan(plan).faceSpaces.map(({ area }) => area)).toEqual([expect.closeTo(2.76 * 1.96, 1)]);
});

import { expect, it } from "vitest";
import { polyline, text } from "../../dxf/fixtures/drawing";
import { analyzePlan } from "../analysis/analyzePlan";
import { planOf } from "../fixtures/planOf";

it("takes the box round a level for no wall, but a column with its number for one", () => {
  const house = ["0 0, 8 0, 8 6, 0 6", "0.25 0.25, 7.75 0.25, 7.75 5.75, 0.25 5.75"].map((ring) =>
    polyline(ring, "wall", { closed: true }),
  );
  const box = polyline("3 3, 4 3, 4 3.25, 3 3.25", "wall", { closed: true });
  const wallsWith = (label: string) => analyzePlan(planOf([...house, box, text(label, "3.1 3.1")])).axes.length;
  expect([wallsWith("C12"), wallsWith("+3.20")]).toEqual([5, 4]);
});

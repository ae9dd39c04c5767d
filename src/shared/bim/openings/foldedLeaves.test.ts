import { expect, it } from "vitest";
import { line } from "../../dxf/fixtures/drawing";
import { analyzePlan } from "../analysis/analyzePlan";
import { planOf } from "../fixtures/planOf";
import { outlineOf } from "../fixtures/wallBodies";

/** A closet in the corner of a room, open over 1.5 m. */
const walls = outlineOf(["0 0, 6 0.2", "0 4.8, 6 5", "0 0, 0.2 5", "5.8 0, 6 5", "1.7 0, 1.8 0.8"]);
const panels = ["0.2 0.75, 0.5 0.9", "0.5 0.9, 0.8 0.75", "1.7 0.75, 1.4 0.9", "1.4 0.9, 1.1 0.75"];
const corners = ["0.2 0.75, 0.5 0.75", "0.5 0.75, 0.5 0.45", "1.7 0.75, 1.4 0.75", "1.4 0.75, 1.4 0.45"];

it.each([
  ["doors that fold close a closet, on any layer", panels, 1],
  ["shelves with square corners close none", corners, 0],
])("%s", (_, lines, doors) => {
  const { placed } = analyzePlan(planOf([...walls, ...lines.map((ends) => line(ends, "ignore"))]));
  expect(placed.filter(({ kind, width }) => kind === "door" && Math.abs(width - 1.5) < 0.1)).toHaveLength(doors);
});

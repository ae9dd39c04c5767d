/*
 * Checks on a house of 10 by 6 m, with walls 0.2 m thick, which lines are taken out as footings
 * and which stay.
 */
import { expect, it } from "vitest";
import { points } from "../../fixtures/points";
import type { PlanSegment } from "../plan/types";
import { withoutFootings } from "./footings";

const lines = (...drawn: string[]): PlanSegment[] =>
  drawn.map((ends) => {
    const [a, b] = points(ends);
    return { a, b, ids: [], layer: "" };
  });

/** The four sides of a rectangle about the middle of the house, `out` metres from its outer faces. */
const ring = (out: number): PlanSegment[] => {
  const [x0, y0, x1, y1] = [-out, -out, 10 + out, 6 + out];
  return lines(
    `${x0} ${y0}, ${x1} ${y0}`,
    `${x1} ${y0}, ${x1} ${y1}`,
    `${x1} ${y1}, ${x0} ${y1}`,
    `${x0} ${y1}, ${x0} ${y0}`,
  );
};

/**
 * Each jamb ends at both faces. That makes 12 ends on the outer face, where 32 m need more than
 * 6.4 to count as a wall.
 */
const jambs = lines(
  ...["2 0, 2 0.2", "3 0, 3 0.2", "7 0, 7 0.2", "8 0, 8 0.2", "2 5.8, 2 6", "3 5.8, 3 6", "7 5.8, 7 6", "8 5.8, 8 6"],
  ...["0 2, 0.2 2", "0 3, 0.2 3", "9.8 2, 10 2", "9.8 3, 10 3"],
);
const walls = [...ring(0), ...ring(-0.2), ...jambs];

it("leaves out what runs beside the walls on either side", () => {
  expect(withoutFootings([...walls, ...ring(0.1), ...ring(-0.3)])).toEqual(walls);
});

it("keeps the faces of a wall at which nothing ends, and a bench before it", () => {
  const plain = [...ring(0), ...ring(-0.2)];
  expect(withoutFootings(plain)).toEqual(plain);
  // The bench is only 0.3 m from the inner face, but its 2 m are far below the 20 m of a footing.
  const furnished = [...walls, ...lines("4 0.5, 6 0.5")];
  expect(withoutFootings(furnished)).toEqual(furnished);
});

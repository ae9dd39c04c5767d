import { expect, it } from "vitest";
import { points } from "../../fixtures/points";
import { clusterByBBox } from "./cluster";

it("groups what comes near over several steps, in the order of lowest members", () => {
  // The third lies between the others; the second is far away and the fourth has no points.
  const sets = [points("4 1, 5 0"), points("50 0"), points("2.1 1, 3.9 1"), [], points("0 0, 2 2"), points("50 0.3")];
  expect(clusterByBBox(sets, 0.11)).toEqual([[0, 2, 4], [1], [5]]);
  expect(clusterByBBox(sets, 0.11, (i, j) => i + j !== 2)).toEqual([[0], [1], [2, 4], [5]]);
});

import { expect, it } from "vitest";
import { points } from "../../fixtures/points";
import { axisOf } from "../fixtures/analysisOf";
import { openFronts } from "./openFronts";
import type { FaceSpace } from "./types";

it.each([
  [
    "fills the depth of the wall that it leads on from, though only two lines of a window tell it",
    -0.07,
    "2.98 0, 4.22 0",
    0.2,
  ],
  ["stands as it is drawn before the walls", -0.3, "3 -0.3, 4.2 -0.3", 0.05],
])("a front %s", (_, drawnAt, axis, thickness) => {
  const polygon = points("0 0, 8 0, 8 5, 0 5");
  const room: FaceSpace = { name: "", polygon, boundary: polygon, area: 40, centroid: [4, 2.5] };
  const walls = ["0 0, 3 0", "4.2 0, 8 0"].map((axis) => axisOf(axis));
  const [front] = openFronts([{ a: [3, drawnAt], b: [4.2, drawnAt], thickness: 0.05 }], [room], walls).keys();
  expect(front).toEqual(axisOf(axis, { thickness }));
});

import { expect, it } from "vitest";
import { points } from "../../fixtures/points";
import { emptyCollection } from "../plan/emptyCollection";
import { besideHouse } from "./besideHouse";

it("tells a balcony from the steps before a door, the swing of the plot's gate and a measure of the house", () => {
  const area = (name: string, ring: string) => {
    const polygon = points(ring);
    return { name, polygon, boundary: polygon, area: 3, centroid: polygon[0] };
  };
  const areas = [
    area("Χώρος 1", "1 -1.5, 4 -1.5, 4 0, 1 0"),
    area("Χώρος 2", "6 -1.5, 8 -1.5, 8 0, 6 0"),
    area("Χώρος 3", "6 -4, 8 -4, 8 -2.2, 6.6 -2.6"),
    area("Χώρος 4", "-1.5 1, 0 1, 0 7, -1.5 7"),
    area("ΚΙΟΣΚΙ", "2 -9, 5 -9, 5 -6, 2 -6"),
  ];
  const lines = [
    ...["1 0, 1 -1.5", "1 -1.5, 4 -1.5", "4 -1.5, 4 0"],
    ...["6 -1.5, 8 -1.5", "6.3 -1.2, 8 -1.2", "6.6 -0.9, 8 -0.9", "6.3 -1.2, 6.3 0"],
    "-1.5 1, -1.5 7",
  ];
  const wallSegments = lines.map((line) => {
    const [a, b] = points(line);
    return { a, b, ids: [], layer: "0" };
  });
  const col = { ...emptyCollection({ layers: [], blocks: [] }), wallSegments };
  const { balconies, steps } = besideHouse(areas, [points("0 0, 10 0, 10 8, 0 8")], col);
  expect(balconies.map(({ name }) => name)).toEqual(["Χώρος 1", "ΚΙΟΣΚΙ"]);
  expect(steps.map(({ segments }) => segments.map(({ a }) => a[1]))).toEqual([[-1.5, -1.2, -0.9]]);
});

import { expect, it } from "vitest";
import { bimOf, spaceOf } from "../../../shared/bim/fixtures/bimOf";
import type { BimModel } from "../../../shared/bim/model";
import { points } from "../../../shared/fixtures/points";
import { pointInPolygon } from "../../../shared/geometry/polygon";
import { dist } from "../../../shared/geometry/vector";
import { lampPlaces } from "./lampPlaces";

it("lights each part of an open plan, and hangs no lamp in a stair", () => {
  const room = spaceOf("Σαλόνι", "0 0, 12 0, 12 4, 4 4, 4 10, 0 10", { area: 72, centroid: [4.7, 3.7] });
  const steps = [{ polygon: points("4 3, 5.5 3, 5.5 4, 4 4"), elevation: 0, height: 2 }];
  const stairs = [{ id: "ST0", storey: 0, steps } as BimModel["stairs"][number]];
  const places = lampPlaces(room, bimOf({ spaces: [room], stairs }));
  expect(places).toHaveLength(3);
  for (const place of places) {
    expect(pointInPolygon(place, room.polygon)).toBe(true);
    expect(pointInPolygon(place, steps[0].polygon)).toBe(false);
  }
  const farthest = [[1, 9] as const, [11, 1] as const].map((end) =>
    Math.min(...places.map((place) => dist(place, [...end]))),
  );
  expect(Math.max(...farthest)).toBeLessThan(3.5);

  const small = spaceOf("WC", "0 0, 2 0, 2 1, 0 1", { area: 2, centroid: [1, 0.5] });
  expect(lampPlaces(small, bimOf({ spaces: [small] }))).toEqual([[1, 0.5]]);
});

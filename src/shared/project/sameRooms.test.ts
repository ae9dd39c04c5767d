/*
 * Checks that heirsOf still finds both old rooms after a new one at the west end has pushed them
 * out of their places.
 */
import { expect, test } from "vitest";
import type { Rooms, Space } from "../bim/model";
import type { Ring } from "../geometry/polygon";
import { heirsOf } from "./sameRooms";

/** Rooms side by side, 4 m deep. */
function row(...rooms: [name: string, width: number][]): Rooms {
  let left = 0;
  const spaces = rooms.map(([name, width], i): Space => {
    const [west, east] = [left, left + width];
    left = east;
    const polygon: Ring = [
      [west, 0],
      [east, 0],
      [east, 4],
      [west, 4],
    ];
    const size = { area: 4 * width, centroid: [(west + east) / 2, 2] as Ring[0], elevation: 0, height: 3 };
    return { id: `${i}`, storey: 0, name, polygon, boundary: polygon, ...size };
  });
  return { storeys: [], spaces };
}

test("an unnamed room is known by its size where a new one lies in its place", () => {
  const old = row(["Χώρος 1", 3], ["ΚΟΥΖΙΝΑ", 4]);
  // The old «Χώρος 1», 0 to 3 m, now lies within ΣΑΛΟΝΙ, 0 to 5 m; its equal area of 12 m² matches
  // it to the one at 5 to 8 m before place alone counts.
  const heirs = heirsOf(old, row(["ΣΑΛΟΝΙ", 5], ["Χώρος 1", 3], ["ΚΟΥΖΙΝΑ", 4]));
  expect([...heirs].map(([{ name }, heir]) => [name, heir.name]).sort()).toEqual([
    ["ΚΟΥΖΙΝΑ", "ΚΟΥΖΙΝΑ"],
    ["Χώρος 1", "Χώρος 1"],
  ]);
});

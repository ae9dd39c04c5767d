import { expect, it } from "vitest";
import { points } from "../../fixtures/points";
import { axisOf } from "../fixtures/analysisOf";
import { missingWalls } from "./missingWalls";

const room = (ring: string) => ({ polygon: points(ring), boundary: points(ring) });
const OUTLINE = points("-0.1 -0.1, 8.1 -0.1, 8.1 4.1, -0.1 4.1");

it.each<[gap: string, second: string, closed: string[], column?: string]>([
  ["a short gap beside a window", "2.5 0, 8 0", ["2 0, 2.5 0"]],
  ["the slits beside a column", "2.5 0, 8 0", ["2 0, 2.5 0"], "2.1 -0.1, 2.4 -0.1, 2.4 0.1, 2.1 0.1"],
  ["no gap that a column fills", "2.5 0, 8 0", [], "2 -0.1, 2.5 -0.1, 2.5 0.1, 2 0.1"],
  ["no gap that may be an entrance", "4 0, 8 0", []],
  ["no gap towards the next room", "2 0, 8 0", []],
])("closes %s", (_, second, closed, column) => {
  // Between the rooms the wall along x = 4 stops short.
  const axes = ["0 0, 2 0", second, "8 0, 8 4", "8 4, 0 4", "0 4, 0 0", "4 0, 4 3.2"].map((axis) => axisOf(axis));
  const rooms = [room("0 0, 4 0, 4 4, 0 4"), room("4 0, 8 0, 8 4, 4 4")];
  const walls = missingWalls(rooms, axes, column ? [points(column)] : [], [OUTLINE]);
  const ends = walls.map(({ start, end }) =>
    [start, end].map((p) => p.map((v) => Math.round(v * 10) / 10 + 0).join(" ")),
  );
  expect(ends.map((pair) => pair.join(", "))).toEqual(closed);
  expect(walls.every(({ thickness }) => thickness === 0.2)).toBe(true);
});

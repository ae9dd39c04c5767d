import { expect, it } from "vitest";
import { buildRoof } from "../../../shared/bim/roof/buildRoof";
import { points } from "../../../shared/fixtures/points";
import { round } from "../../../shared/geometry/vector";
import { gableWall } from "./gableWall";

const HOUSE = points("0 0, 10 0, 10 6, 0 6");

it("stands gables on the walls of the house, under the slopes", () => {
  // At 45° the slope rises from the eaves to 3 m at the corner of the house.
  const roof = buildRoof(HOUSE, "gable", 2.5, 45, 0.5);
  const walls = roof.faces.flatMap((face) => gableWall(face, roof) ?? []);
  expect(walls.map((corner) => corner.map((value) => round(value, 3) + 0).join(" ")).sort()).toEqual([
    "0 0 3",
    "0 3 6",
    "0 6 3",
    "10 0 3",
    "10 3 6",
    "10 6 3",
  ]);
});

it("leaves hips to the tiles", () => {
  const roof = buildRoof(HOUSE, "hip", 2.5, 45, 0.5);
  expect(roof.faces.map((face) => gableWall(face, roof))).toEqual([null, null, null, null]);
});

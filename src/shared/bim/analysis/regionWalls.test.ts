import { expect, it } from "vitest";
import { points } from "../../fixtures/points";
import type { PlanSegment } from "../plan/types";
import { wallLength } from "../walls/measures";
import { pairWalls } from "../walls/pairing";
import { regionWalls } from "./regionWalls";

it("reads thick walls that are open towards the columns in them", () => {
  const outside = ["0 0, 8 0", "8 0, 8 6", "8 6, 0 6", "0 6, 0 0"];
  const inside = ["0.35 0.35, 0.35 5.65", "7.65 0.35, 7.65 5.65"];
  const toColumns = [0.35, 5.65].flatMap((y) => [`0.35 ${y}, 3.8 ${y}`, `4.2 ${y}, 7.65 ${y}`]);
  const partition = ["3.95 0.45, 3.95 5.55", "4.05 0.45, 4.05 5.55"];
  const lines = [...outside, ...inside, ...toColumns, ...partition].map((ends): PlanSegment => {
    const [a, b] = points(ends);
    return { a, b, ids: [], layer: "wall" };
  });
  const columns = [0.05, 5.55].map((y) => points(`3.8 ${y}, 4.2 ${y}, 4.2 ${y + 0.4}, 3.8 ${y + 0.4}`));
  const paired = pairWalls(lines, false).walls;
  expect(regionWalls(lines, paired)).toBeNull();

  const walls = regionWalls(lines, paired, columns)?.walls ?? [];
  const long = walls.filter((wall) => wallLength(wall) > 3);
  expect(long.map((wall) => Number(wall.thickness.toFixed(2))).sort()).toEqual([0.1, 0.35, 0.35, 0.35, 0.35]);
});

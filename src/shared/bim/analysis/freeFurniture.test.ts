import { expect, it } from "vitest";
import { arc, line } from "../../dxf/fixtures/drawing";
import { planOf } from "../fixtures/planOf";
import { outlineOf } from "../fixtures/wallBodies";
import { analyzePlan } from "./analyzePlan";

/** Two offices of 4 × 4 m, with walls of 15 cm. */
const OFFICES = ["0 0, 8 0.15", "0 3.85, 8 4", "0 0, 0.15 4", "7.85 0, 8 4", "3.9 0, 4.05 4"];

it.each<[what: string, bodies: string[], rooms: number]>([
  ["desks, which stand free", ["1.8 1.2, 2.3 2.9", "5.8 1.2, 6.3 2.9"], 2],
  ["thick walls, of which one meets another", ["1.8 0.15, 2.3 2.9", "5.8 1.2, 6.3 2.9"], 4],
  ["a thick wall with a doorway", ["1.8 0.8, 2.3 1.6", "1.8 2.5, 2.3 3.2"], 3],
])("tells by their depth %s", (_, bodies, rooms) => {
  expect(analyzePlan(planOf(outlineOf([...OFFICES, ...bodies]))).faceSpaces).toHaveLength(rooms);
});

it("takes a row of chairs for no wall", () => {
  const chair = (x: number, y: number) => [
    ...[y, y + 0.5].map((at) => line(`${x + 0.05} ${at}, ${x + 0.45} ${at}`, "wall")),
    ...[x, x + 0.5].map((at) => line(`${at} ${y + 0.05}, ${at} ${y + 0.45}`, "wall")),
    arc(`${x + 0.45} ${y + 0.45}`, 0.05, 0, 90, "wall"),
    arc(`${x + 0.05} ${y + 0.45}`, 0.05, 90, 180, "wall"),
    arc(`${x + 0.05} ${y + 0.05}`, 0.05, 180, 270, "wall"),
    arc(`${x + 0.45} ${y + 0.05}`, 0.05, 270, 360, "wall"),
  ];
  const row = [0.4, 1.2, 2.4, 3.2, 4.4, 5.2, 6.4, 7.2].flatMap((x) => chair(x, 1.8));
  expect(analyzePlan(planOf([...outlineOf(OFFICES.slice(0, 4)), ...row])).axes).toHaveLength(4);
});

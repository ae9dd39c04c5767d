import { expect, it } from "vitest";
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

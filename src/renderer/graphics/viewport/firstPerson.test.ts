/*
 * Walks for one second with different keys held and compares the step, so each expected number is
 * also a speed in metres a second.
 */
import { Vector3 } from "three";
import { expect, it } from "vitest";
import { walk } from "./firstPerson";

/**
 * Looks partly down: the step drops that tilt and is scaled back to the full 1.8.
 */
const ahead = new Vector3(0, -0.5, -1).normalize();
const down = new Vector3(0, -1, 0);

it.each<[string, Vector3, string[], number[]]>([
  ["on the level, wherever the eyes look", ahead, ["KeyW"], [0, 0, -1.8]],
  ["sideways as well, each at full speed", ahead, ["ArrowUp", "KeyD"], [1.8, 0, -1.8]],
  ["faster with Shift", ahead, ["KeyS", "ShiftLeft"], [0, 0, 4.5]],
  ["nowhere but up and down while looking at the feet", down, ["KeyW", "KeyA", "KeyE"], [0, 1.8, 0]],
])("walks %s", (_, view, keys, way) => {
  const [x, y, z] = walk(view, new Set(keys), 1);
  expect([x, y, z]).toEqual(way.map((metres) => expect.closeTo(metres, 9)));
});

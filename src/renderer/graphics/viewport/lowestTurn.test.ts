/*
 * Turns an eye to the lowest angle allowed and checks that it ends 0.3 m above the ground, at its
 * old distance from the target.
 */
import { Spherical, Vector3 } from "three";
import { expect, it } from "vitest";
import { lowestTurn } from "./lowestTurn";

it.each([
  ["a street view of a house", [0, 1.6, 30], [0, 1.5, 0], 0],
  ["a view from above", [0, 20, 20], [0, 3, 0], 0],
  ["a house on a slope", [0, 9, 30], [0, 2, 0], 6],
] as const)("stops above the ground: %s", (_, at, to, ground) => {
  const [eye, target] = [new Vector3(...at), new Vector3(...to)];
  // Both share one angle, measured from straight up.
  const lowest = new Spherical(eye.distanceTo(target), lowestTurn(eye, target, ground), 0);
  expect(new Vector3().setFromSpherical(lowest).add(target).y).toBeCloseTo(ground + 0.3);
});

import { expect, test } from "vitest";
import { house, room, wall } from "../../../shared/scene/fixtures/house";
import { isEyeIndoors } from "./eyeIndoors";

const bim = {
  ...house(),
  spaces: [room("S0-0", 0, "ΣΑΛΟΝΙ", "0.1 0.1, 5.9 0.1, 5.9 7.9, 0.1 7.9")],
  walls: [...house().walls, wall("W0-9", 0, "6 0, 6 8")],
};

test.each([
  ["in a room", [3, 4, 1.6], true],
  ["in the wall between two rooms", [6, 4, 1.6], true],
  ["where no room is known", [9, 4, 1.6], true],
  ["in the garden", [6, -3, 1.6], false],
  ["before the front door", [6, -0.2, 1.6], false],
  ["above the roof", [6, 4, 8], false],
] as const)("an eye %s", (_, eye, isIndoors) => {
  expect(isEyeIndoors(bim, eye)).toBe(isIndoors);
});

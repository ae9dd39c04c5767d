import { RectAreaLight, Vector3 } from "three";
import { expect, it } from "vitest";
import type { BuiltScene, Glass } from "../kit/types";
import { roomLights } from "./roomLights";

it("leaves rooms dark behind their windows for those who stand in the sun", () => {
  const windowLights = [new RectAreaLight()];
  const lit = (isIndoors: boolean, hides: number) =>
    roomLights(
      { lamps: [], windowLights, glass: [{ hides } as Glass], isIndoors: () => isIndoors } as unknown as BuiltScene,
      new Vector3(),
    );
  expect(lit(false, 0.75)).toEqual([]);
  expect(lit(true, 0.75)).toEqual(windowLights);
  expect(lit(false, 0)).toEqual(windowLights);
});

import { Vector3 } from "three";
import { expect, it } from "vitest";
import { bimOf, openingOf, spaceOf, wallOf } from "../../../shared/bim/fixtures/bimOf";
import { defaultParams } from "../../../shared/bim/params";
import { defaultSceneSetup } from "../../../shared/scene/defaultSetup";
import { windowLights } from "./windowLights";

it("lets the day in through the windows of rooms, and the same light through one window as through two", () => {
  const lightsOf = (offsets: number[], { night = false } = {}) => {
    const bim = bimOf({
      spaces: [spaceOf("Σαλόνι", "0 0, 6 0, 6 4, 0 4", { area: 24 })],
      walls: [wallOf("0 0, 6 0", { isExterior: true })],
      openings: offsets.map((offset) => ({ ...openingOf("window", 1.5, 1.2), offset })),
    });
    return windowLights({ bim, setup: { ...defaultSceneSetup(bim, defaultParams()), night } });
  };
  const [one] = lightsOf([2]);
  // On the inner face of the wall, shining north.
  expect(one.position.toArray().map((at) => Math.round(at * 10) / 10)).toEqual([2.8, 1.5, -0.1]);
  const shines = new Vector3(0, 0, -1).transformDirection(one.matrixWorld);
  expect(shines.z).toBeCloseTo(-1);
  expect(lightsOf([0.5, 3]).map(({ intensity }) => intensity / one.intensity)).toEqual([0.5, 0.5]);
  expect(lightsOf([2], { night: true })).toEqual([]);
});

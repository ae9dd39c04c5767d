import { expect, it } from "vitest";
import { bimOf, openingOf, spaceOf, wallOf } from "../../../shared/bim/fixtures/bimOf";
import type { BimModel } from "../../../shared/bim/model";
import { defaultParams } from "../../../shared/bim/params";
import { defaultSceneSetup } from "../../../shared/scene/defaultSetup";
import { lightFromWindows } from "./lightFromWindows";

/** A room of 6 × 8 m with its window in the south, and one without windows above it. */
const HOUSE = bimOf({
  storeys: [0, 1].map((index) => ({ index, name: "", elevation: 3 * index, height: 3 })),
  spaces: [0, 1].map((storey) =>
    spaceOf("", "0 0, 6 0, 6 8, 0 8", { id: `S${storey}`, storey, elevation: 3 * storey, area: 48 }),
  ),
  walls: [0, 1].flatMap((storey) =>
    ["0 0, 6 0", "6 0, 6 8", "6 8, 0 8", "0 8, 0 0"].map((axis, i) =>
      wallOf(axis, { id: i + storey === 0 ? "W0-0" : `W${storey}-${i}`, storey, isExterior: true }),
    ),
  ),
  openings: [{ ...openingOf("window", 2, 1.2), offset: 2 }],
  bbox: { minX: 0, minY: 0, maxX: 6, maxY: 8 },
  bbox3: { min: [0, 0, 0], max: [6, 8, 6] },
});

/** What the map says of a place: towards the windows in y, and its brightness; 128 for none and for that of all rooms. */
function lightAt([x, y, z]: [number, number, number], bim: BimModel, night = false) {
  const setup = { ...defaultSceneSetup(bim, defaultParams()), night };
  const { map, area, levels } = lightFromWindows({ bim, setup });
  const { width, height, data } = map.value.image;
  const column = Math.floor((x - area.value.x) * area.value.z * width);
  const row = Math.floor((y - area.value.y) * area.value.w * width);
  const level = Math.floor(((z - levels.value.x) * levels.value.y * height) / width);
  const at = width === 1 ? 0 : 4 * ((level * width + row) * width + column);
  return { north: data![at + 1], bright: data![at + 2] };
}

it("lets daylight fall off from the windows of a room, and come from their side", () => {
  const near = lightAt([3, 1, 1], HOUSE);
  const far = lightAt([3, 7, 1], HOUSE);
  expect(near.bright).toBeGreaterThan(1.5 * far.bright);
  expect(far.north).toBeLessThan(20);
  const above = lightAt([3, 1, 4], HOUSE);
  expect(above).toEqual(lightAt([3, 7, 4], HOUSE));
  expect(above.bright).toBeLessThan(near.bright);
});

it("lights all rooms evenly by night, and where no window is known", () => {
  const even = { north: 128, bright: 128 };
  expect(lightAt([3, 7, 1], HOUSE, true)).toEqual(even);
  expect(lightAt([3, 7, 1], { ...HOUSE, openings: [] })).toEqual(even);
});

/*
 * Checks the rasters through their results. `rasterOf` decodes the PNG and paints it on a canvas
 * whose pixels can be read, while the grid test records the calls of `fillText`, which tell where
 * each number was written.
 */
import { Image } from "@napi-rs/canvas";
import { expect, it, vi } from "vitest";
import type { BimModel } from "../../shared/bim/model";
import { defaultParams } from "../../shared/bim/params";
import { dxf, line } from "../../shared/dxf/fixtures/drawing";
import { parseDxf } from "../../shared/dxf/parse";
import { heuristicInterpretation } from "../../shared/interpretation/heuristic";
import { open, planOf } from "../store/fixtures/opened";
import { store } from "../store/store";
import { pictureOf } from "./fixtures/canvas";
import { planFrame } from "./planFrame";
import { rasterizeBimCheck, rasterizeForClaude } from "./rasters";

/** A drawing of that size with as many layers, the last one yellow. */
function rasterOf(width: number, height: number, layerCount: number) {
  const layers = Array.from({ length: layerCount }, (_, i) => ({ name: `L${i}`, color: i === layerCount - 1 ? 2 : 7 }));
  const entities = layers.map(({ name }) => line(`0 0, ${width} ${height}`, name));
  // EMPTY has no entities, so it must get no row in the list and add no height.
  const model = parseDxf(dxf({ layers: [...layers, { name: "EMPTY" }], entities }), "plan.dxf");
  const raster = rasterizeForClaude(model, heuristicInterpretation(model));
  const image = new Image();
  image.src = Buffer.from(raster.base64, "base64");
  expect([image.width, image.height]).toEqual([raster.width, raster.height]);
  const picture = pictureOf(raster.width, raster.height);
  picture.ctx.drawImage(image as unknown as HTMLImageElement, 0, 0);
  return { ...raster, picture };
}

it("is as high as the drawing or its list of layers needs", () => {
  // Beside the list 1268 pixels are left. At 40 by 10 the plan would be 317 high, so the least
  // height of 420 applies; at 10 by 100 the height stops at 1568 and the width becomes 157. A flat
  // drawing still gets a canvas.
  expect(rasterOf(40, 10, 3)).toMatchObject({ width: 1568, height: 420 });
  expect(rasterOf(10, 10, 3)).toMatchObject({ width: 1568, height: 1268 });
  expect(rasterOf(10, 100, 3)).toMatchObject({ width: 157 + 300, height: 1568 });
  expect(rasterOf(40, 0, 1)).toMatchObject({ width: 1568, height: 420 });
});

it("lists every layer that it has room for, in colours that show on white", () => {
  const { height, picture } = rasterOf(40, 10, 44);
  // The last row's baseline is 44 + 19 * 43 = 861, with 10 pixels below it.
  expect(height).toBe(871);
  // Each probe lies inside a colour box, which starts 10 pixels into the list and 11 above the
  // baseline.
  expect(picture.at(1268 + 15, 44 + 19 * 43 - 5)).toBe("#b8a600");
  expect(picture.at(1268 + 15, 44 - 5)).toBe("#222222");
});

it("writes the number of every grid line into the picture, also where the drawing ends at its walls", () => {
  open({ params: defaultParams() });
  store().loadDxf(planOf(), "plan.dxf");
  const bim = store().rebuildBim() as BimModel;
  const [floor] = store().project.floors;
  // The spy sits on the prototype that the contexts share, so it must be there before the raster
  // makes its own canvas.
  const written = vi.spyOn(Object.getPrototypeOf(pictureOf(1, 1).ctx), "fillText");
  rasterizeBimCheck(floor.dxf, floor.interpretation, bim, 0, planFrame(floor).toDrawing, 600);
  const numbers = written.mock.calls.flatMap(([text, x, y], i) => {
    const { canvas } = written.mock.contexts[i] as CanvasRenderingContext2D;
    return /^[xy]-?\d+$/.test(`${text}`)
      ? [{ x: Number(x), y: Number(y), width: canvas.width, height: canvas.height }]
      : [];
  });
  // Without this, the loop below would pass with no numbers found.
  expect(numbers.length).toBeGreaterThan(8);
  for (const { x, y, width, height } of numbers) {
    // Leaves 30 pixels to the right for the text and 13 above its baseline.
    expect([x > 0 && x + 30 < width, y > 13 && y < height]).toEqual([true, true]);
  }
});

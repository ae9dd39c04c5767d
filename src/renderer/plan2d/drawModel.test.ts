/*
 * Checks that a model built from a turned and shifted floor lands on the drawing it came from. The
 * model is painted with `toDrawing` as its map, and pixels are then read at points given in the
 * drawing's own units.
 */
import { expect, it } from "vitest";
import { buildBimFromPlans } from "../../shared/bim/assembly/buildBim";
import { drawnHouse } from "../../shared/bim/fixtures/drawnHouse";
import { defaultParams } from "../../shared/bim/params";
import type { Point } from "../../shared/geometry/vector";
import { drawBimOverlay } from "./drawModel";
import { pictureOf } from "./fixtures/canvas";
import { planFrame } from "./planFrame";
import { fitView, toPx } from "./view";

it("lays the model over its drawing, however the floor is turned and moved", () => {
  const { dxf, interp, id } = drawnHouse();
  const floor = { dxf, interpretation: interp, offset: [100, -50] as Point, rotationDeg: 30 };
  const bim = buildBimFromPlans([{ ...floor, id, interp }], defaultParams());
  const picture = pictureOf(600, 600);
  const view = fitView(dxf.bbox, 600, 600);
  const { toDrawing, toModel } = planFrame(floor);
  drawBimOverlay(picture.ctx, bim, view, { storey: 0, toD: toDrawing, labels: false });

  const at = (point: Point) => picture.at(...toPx(view, point));
  // Compares the red and blue hex pairs as strings, which works because both have two digits. The
  // door's orange has more red, the window's light blue more blue; a grey would count as a window,
  // so the room has to stay pure black.
  const hue = (color: string) =>
    color === "#000000" ? "nothing" : color.slice(1, 3) > color.slice(5) ? "door" : "window";
  const [frontDoor, window, room]: Point[] = [
    [7.7, 0.125],
    [0.125, 4],
    [2.5, 6],
  ];
  expect([frontDoor, window, room].map((point) => hue(at(point)))).toEqual(["door", "window", "nothing"]);
  // There and back must give the same point, whatever the offset and the angle.
  expect(toDrawing(toModel(frontDoor))).toEqual([expect.closeTo(7.7, 9), expect.closeTo(0.125, 9)]);
});

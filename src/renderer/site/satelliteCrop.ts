/*
 * Cuts the surroundings of a camera out of the satellite image and turns them so that the view
 * direction points up. The picture is drawn through a canvas transform; the footprint and the
 * camera then go through the same mapping done by hand, so their lines keep their width in canvas
 * pixels. Legend, north arrow and scale bar come last, on top of the ground.
 */
import type { BimModel } from "../../shared/bim/model";
import type { BuildParams } from "../../shared/bim/params";
import { bboxCenter } from "../../shared/geometry/box";
import { add, mul, type Point, rotate, sub } from "../../shared/geometry/vector";
import { COMPASS_EN, compassOf } from "../../shared/scene/compass";
import type { ViewGeometry } from "../../shared/scene/viewGeometry";
import { modelFootprint } from "../../shared/site/footprint";
import { modelToPixel, type SatelliteImage, viewCropWindow } from "../../shared/site/satellite";
import {
  DARK,
  drawCamera,
  drawScale,
  FOOTPRINT,
  fillDisc,
  heading,
  NORTH,
  strokeLine,
  strokeRing,
  write,
  writeCentred,
} from "./mapDrawing";
import { openSatellite } from "./openSatellite";

/** Metres; out of a window one sees less of what lies beside and behind. */
const FROM_INSIDE = { width: 140, ahead: 120, behind: 30 };
/**
 * Used for each camera type but "interior".
 */
const FROM_OUTSIDE = { width: 170, ahead: 150, behind: 40 };

/** Where the satellite image doesn't reach. */
const BEYOND = "#1b1e24";

/**
 * What a camera has before it, seen from above with its direction up: a PNG as a data URL, `out` pixels wide.
 * `camPos`: where it stands, in building metres.
 */
export async function satelliteCropForView(
  satellite: SatelliteImage,
  bim: BimModel,
  { northAngleDeg }: Pick<BuildParams, "northAngleDeg">,
  { cameraType, bearing }: Pick<ViewGeometry, "cameraType" | "bearing">,
  camPos: Point | null,
  out = 768,
): Promise<string> {
  const picture = await openSatellite(satellite);
  const size = cameraType === "interior" ? FROM_INSIDE : FROM_OUTSIDE;
  const view = viewCropWindow(satellite, bboxCenter(bim.bbox), bearing, northAngleDeg, size);
  // Canvas pixels for one pixel of the satellite image: a window 1024 wide on a canvas of 768
  // gives 0.75, and a window 1200 high then makes a canvas 900 high.
  const scale = out / view.widthPx;
  const turn = (-view.rotationDeg * Math.PI) / 180;
  const canvas = document.createElement("canvas");
  canvas.width = out;
  canvas.height = Math.round(view.heightPx * scale);
  const context = canvas.getContext("2d")!;
  const middle: Point = [out / 2, canvas.height / 2];

  // Painted first, so that corners which the turned image leaves open show this colour and not
  // transparency.
  context.fillStyle = BEYOND;
  context.fillRect(0, 0, canvas.width, canvas.height);
  // The calls act on a point in reverse: it is shifted by the window's centre, scaled, turned, and
  // moved to the middle of the canvas.
  context.save();
  context.translate(...middle);
  context.rotate(turn);
  context.scale(scale, scale);
  context.drawImage(picture, -view.centrePx[0], -view.centrePx[1], satellite.width, satellite.height);
  context.restore();

  // Must follow the transform above step by step, with the same `turn` and `scale`, or the outline
  // slides off the building. The window's centre lands on `middle`; unturned at scale 0.5, a point
  // 100 px to its right lands 50 px to the right.
  const toCanvas = (p: Point): Point =>
    add(middle, mul(rotate(sub(modelToPixel(satellite, p, northAngleDeg), view.centrePx), turn), scale));
  strokeRing(context, (modelFootprint(bim) ?? []).map(toCanvas), FOOTPRINT, 4);
  if (camPos) drawCamera(context, toCanvas(camPos));

  const direction = COMPASS_EN[compassOf(bearing)].toUpperCase();
  const dot = camPos ? " · dot = camera" : "";
  write(context, `▲ VIEW DIRECTION: ${direction} (${bearing}°)`, [12, 26], "bold 18px");
  // Up is the view direction, so north lies at minus the bearing. Looking east, 90°, it is at
  // −90°, the left edge, which gets the name that left has on a map with north up.
  const north = COMPASS_EN[compassOf(-bearing)];
  write(context, `orange = building footprint${dot} · north → ${north} edge`, [12, 46], "13px");

  const rose: Point = [out - 36, 40];
  fillDisc(context, rose, 26, DARK);
  strokeLine(context, rose, add(rose, mul(heading(-bearing), 20)), NORTH, 3);
  writeCentred(context, "N", add(rose, mul(heading(-bearing), 26)), "bold 12px", NORTH);
  // Canvas pixels per metre: at 0.25 m per image pixel and scale 0.5 that is 2, and the bar of 20
  // m is 40 px long.
  drawScale(context, scale / satellite.metersPerPixel);
  return canvas.toDataURL("image/png");
}

/*
 * Draws a satellite image with the plot, the building, cameras and a compass on it, either as a
 * data URL or straight onto a given canvas. The first way only decodes the image and hands over to
 * the second. Positions in building metres become image pixels and are then scaled to the canvas;
 * directions are turned by the bearing that is up in the image. Later steps paint over earlier
 * ones, so the ground comes first and the labels last.
 */
import type { BimModel } from "../../shared/bim/model";
import type { BuildParams } from "../../shared/bim/params";
import { type BBox, bboxOverlap } from "../../shared/geometry/box";
import type { Ring } from "../../shared/geometry/polygon";
import { add, mul, type Point } from "../../shared/geometry/vector";
import { COMPASS8 } from "../../shared/scene/compass";
import { modelFootprint } from "../../shared/site/footprint";
import { modelToPixel, type SatelliteImage } from "../../shared/site/satellite";
import { compassBearing } from "../../shared/site/sitePhotos";
import {
  type Context,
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

export interface CameraMark {
  /** Building metres. */
  position: Point;
  /**
   * Degrees clockwise from north, not from the top of the image.
   */
  bearing: number;
  name: string;
}

/**
 * Leaving out `boundary` takes the survey's plot, while null draws none.
 */
export interface OverlayOptions {
  /** Of the canvas's longer side, pixels. */
  maxSize?: number;
  /** The plot; by default that of the model's survey. */
  boundary?: Ring | null;
  cameraMarks?: readonly CameraMark[];
}

const BOUNDARY = "#38e1ff";
const FOOTPRINT_FILL = "rgba(255,140,0,0.18)";

/** The satellite image with the building, its plot and the compass; a PNG as a data URL. */
export async function drawSiteOverlay(
  satellite: SatelliteImage,
  bim: BimModel,
  params: Pick<BuildParams, "northAngleDeg">,
  options: OverlayOptions = {},
): Promise<string> {
  const picture = await openSatellite(satellite);
  const canvas = document.createElement("canvas");
  paintSiteOverlay(canvas, picture, satellite, bim, params, options);
  return canvas.toDataURL("image/png");
}

/** The same onto a canvas, which takes the size that the picture has there. */
export function paintSiteOverlay(
  canvas: HTMLCanvasElement,
  picture: CanvasImageSource,
  satellite: SatelliteImage,
  bim: BimModel,
  { northAngleDeg }: Pick<BuildParams, "northAngleDeg">,
  { maxSize = 1280, boundary = bim.site?.boundary, cameraMarks = [] }: OverlayOptions = {},
): void {
  const { width, height, metersPerPixel, upBearing, attribution } = satellite;
  // Shrinks but never enlarges: an image 2560 wide with a limit of 1280 gets 0.5, one of 1000
  // stays at 1.
  const scale = Math.min(1, maxSize / Math.max(width, height));
  canvas.width = Math.round(width * scale);
  canvas.height = Math.round(height * scale);
  const context = canvas.getContext("2d")!;
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);

  const toCanvas = (p: Point) => mul(modelToPixel(satellite, p, northAngleDeg), scale);
  // Fewer than three points enclose no plot. The dashes are reset afterwards, or the footprint and
  // all later lines would be dashed too.
  if (boundary && boundary.length >= 3) {
    context.setLineDash([10, 6]);
    strokeRing(context, boundary.map(toCanvas), BOUNDARY, 3);
    context.setLineDash([]);
  }
  strokeRing(context, (modelFootprint(bim) ?? []).map(toCanvas), FOOTPRINT, 4);
  // `strokeRing` leaves its path current, and `fill` uses it. Nothing that begins another path may
  // come between them.
  context.fillStyle = FOOTPRINT_FILL;
  context.fill();

  for (const { position, bearing } of cameraMarks) {
    const at = toCanvas(position);
    // The line goes before the disc, which covers its start. With 90° up in the image, a camera
    // that looks east, 90°, gets a line straight up.
    strokeLine(context, at, add(at, mul(heading(bearing - upBearing), 40)), "white", 2);
    drawCamera(context, at);
  }
  // After all the marks, so that no camera covers a name. The shift puts the text to the upper
  // right of its disc.
  drawNames(
    context,
    cameraMarks.map(({ position, name }) => ({ name, at: add(toCanvas(position), [10, -10]) })),
  );
  drawCompass(context, upBearing);
  drawScale(context, scale / metersPerPixel);
  if (attribution) {
    context.textAlign = "right";
    write(context, attribution, [canvas.width - 8, canvas.height - 8], "11px");
  }
}

/**
 * The height goes with the font: it is the room that a line of it takes up when names are tested
 * for overlap.
 */
const NAME = { font: "bold 14px", height: 16 };

/** Those that have room: a house has a camera in each room, and nobody could read any of them. */
function drawNames(context: Context, names: readonly { name: string; at: Point }[]): void {
  // Earlier names win. One at (100, 50) that is 60 wide takes x 100 to 160 and y 34 to 50; the
  // next at (150, 45) runs into it and is skipped, though its camera is still drawn.
  const taken: BBox[] = [];
  for (const { name, at } of names) {
    // Set here because `measureText` goes by the current font, and `write` sets it only later.
    context.font = `${NAME.font} sans-serif`;
    const [x, y] = at;
    // `y` is the baseline, so the box reaches upward from it.
    const box = { minX: x, minY: y - NAME.height, maxX: x + context.measureText(name).width, maxY: y };
    if (taken.some((other) => bboxOverlap(other, box))) continue;
    taken.push(box);
    write(context, name, at, NAME.font);
  }
}

function drawCompass(context: Context, upBearing: number): void {
  const { width, height } = context.canvas;
  // On the shorter side the centres lie 18 px from the edge, which leaves 2 px beside discs of
  // radius 16. A canvas of 1280 × 960 gives 480 − 18 = 462.
  const radius = Math.min(width, height) / 2 - 18;
  for (const direction of COMPASS8) {
    const at = add([width / 2, height / 2], mul(heading(compassBearing(direction) - upBearing), radius));
    fillDisc(context, at, 16, DARK);
    writeCentred(context, direction, at, "bold 22px", direction === "N" ? NORTH : "white");
  }
}

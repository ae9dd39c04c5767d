/*
 * Checks sheets by their size, their grid step and the colours of single pixels. Most checks
 * decode the finished data URL and draw it on a test canvas, so encoding is covered too. The
 * sampled places follow from the scale, which is maxDim less both margins, divided by the longer
 * side.
 */
import { Image } from "@napi-rs/canvas";
import { expect, it } from "vitest";
import { dxf, line } from "../../../shared/dxf/fixtures/drawing";
import { parseDxf } from "../../../shared/dxf/parse";
import { pictureOf } from "../fixtures/canvas";
import type { Bar } from "./overlays";
import { rasterSheet, type SheetRasterOptions } from "./rasterSheet";

/** A drawing in metres, 40 × 20. */
const drawing = parseDxf(
  dxf({
    layers: [
      { name: "BLACK", color: 7 },
      { name: "CYAN", color: 4 },
    ],
    entities: [line("0 0, 40 0", "BLACK"), line("0 20, 40 20", "CYAN"), line("0 0, 0 20", "BLACK")],
  }),
  "plan.dxf",
);

function seen(options: SheetRasterOptions) {
  const raster = rasterSheet(drawing, options);
  const image = new Image();
  image.src = Buffer.from(raster.dataUrl.split(",")[1], "base64");
  const picture = pictureOf(raster.width, raster.height);
  picture.ctx.drawImage(image as unknown as HTMLImageElement, 0, 0);
  return { ...raster, picture };
}

// With a grid the margin is 46, so 40 m get 2576 − 92 = 2484 pixels, or 62.1 a metre, and 20 m
// give 1242 + 92 = 1334. The step is a twentieth of the long side, rounded up: 0.615 becomes 1.
it.each([
  ["the whole drawing", undefined, { width: 2576, height: 1334, stepM: 2 }],
  ["a part of 12.3 m", { minX: 7.3, minY: 0, maxX: 19.6, maxY: 6.15 }, { width: 2576, height: 1334, stepM: 1 }],
  ["a part of 4 m", { minX: 0, minY: 0, maxX: 4, maxY: 4 }, { width: 2576, height: 2576, stepM: 0.2 }],
])("gives %s a grid of round metres", (_, window, expected) => {
  expect(rasterSheet(drawing, { maxDim: 2576, grid: { toMeters: 1 }, window })).toMatchObject(expected);
});

it("counts the grid from the whole drawing's corner, also in a window of it", () => {
  const window = { minX: 7.3, minY: 2, maxX: 17.3, maxY: 12 };
  const { picture } = seen({ maxDim: 1092, grid: { toMeters: 1 }, window });
  // 100 pixels a metre: the line of 8 m lies 70 pixels from the left, that of 10 m is a stronger one.
  const blue = [46 + 70, 46 + 95, 46 + 270].map((x) => picture.at(x, 90));
  expect(blue).toEqual(["#d0dff7", "#ffffff", "#89afec"]);
});

it("shows every line on white, in grey where something lies over it", () => {
  const at = (mono: boolean) => {
    const { picture } = seen({ maxDim: 420, lineWidth: 10, mono });
    return [picture.at(200, 209), picture.at(200, 11)];
  };
  const [, cyan] = at(false);
  const channels = [1, 3, 5].map((i) => Number.parseInt(cyan.slice(i, i + 2), 16));
  // Strokes are darkened to a luminance of 95; the limit of 96 leaves room for rounding.
  expect(0.3 * channels[0] + 0.59 * channels[1] + 0.11 * channels[2]).toBeLessThan(96);
  expect(channels[0]).toBeLessThan(channels[1]);
  for (const color of at(true)) expect(color).toMatch(/^#(..)\1\1$/);
});

it("keeps thin bars visible and their numbers apart", () => {
  // All three bars lie on the same line, so their numbers compete for the same places.
  const bar = (n: number): Bar => ({ n, colour: "blue", pieces: [{ a: [5, 10], b: [35, 10], thickness: 0.001 }] });
  const { picture } = seen({ maxDim: 420, bars: [bar(1), bar(2), bar(3)] });
  const column = Array.from({ length: 5 }, (_, i) => picture.at(70, 108 + i));
  expect(column.filter((color) => color !== "#ffffff").length).toBeGreaterThanOrEqual(3);
  // The middle, then 0.3 and 0.7 of the length; beside each number its plate shows.
  const plates = [0.5, 0.3, 0.7].map((share) => picture.at(10 + 10 * (5 + 30 * share) - 7, 103));
  expect(plates).toEqual(["#0a55d0", "#0a55d0", "#0a55d0"]);
});

/*
 * Runs withinLimits on real PNGs drawn on a canvas: noise, which is heavy for its size, and blank
 * strips, which are wide but light. That way the limits on characters and on pixels can be reached
 * separately.
 */
import { randomFillSync } from "node:crypto";
import { createCanvas, ImageData } from "@napi-rs/canvas";
import { expect, it } from "vitest";
import { pngOrJpegSize } from "../imageFiles/imageSize";
import { PIXEL } from "./fixtures/requests";
import { imageBlock, type MediaBlock, textBlock } from "./messages";
import { withinLimits } from "./withinLimits";

/** As a PNG hardly smaller than its pixels. */
function noise(width: number, height: number): string {
  const canvas = createCanvas(width, height);
  // Four random bytes a pixel: 2600 by 900 gives 9.36 million bytes, some 12.5 million characters
  // of base64.
  canvas
    .getContext("2d")
    .putImageData(new ImageData(randomFillSync(new Uint8ClampedArray(width * height * 4)), width, height), 0, 0);
  return canvas.toBuffer("image/png").toString("base64");
}

const plain = (side: number) => createCanvas(side, 10).toBuffer("image/png").toString("base64");

async function sent(...images: string[]) {
  const content = [textBlock("Δες"), ...images.map((image) => imageBlock(image))];
  const request = { model: "claude", max_tokens: 1, messages: [{ role: "user" as const, content }] };
  const within = await withinLimits(request);
  // Without the leading text block, the index of a source is that of its image in the arguments.
  const blocks = (within.messages[0].content as MediaBlock[]).slice(1);
  return { isUntouched: within === request, blocks, sources: blocks.map(({ source }) => source) };
}

it("makes a large render smaller, and leaves the others as they are", async () => {
  const { sources } = await sent(PIXEL, noise(2600, 900));
  expect(sources[0].data).toBe(PIXEL);
  expect(sources[1].media_type).toBe("image/jpeg");
  expect(pngOrJpegSize(Buffer.from(sources[1].data, "base64"))).toMatchObject({ width: 2576 });
  // Among few images, width alone is no reason to re-encode: 2600 pixels pass as they are.
  expect((await sent(PIXEL, plain(2600))).isUntouched).toBe(true);
});

it("sends smaller pictures among many", async () => {
  // Twenty pixels and the strip make 21 images, one more than still counts as few.
  const { sources } = await sent(...Array.from({ length: 20 }, () => PIXEL), plain(2600));
  expect(pngOrJpegSize(Buffer.from(sources[20].data, "base64"))).toMatchObject({ width: 2000 });
});

it("keeps a whole request under its limit, the largest pictures first", async () => {
  // About 4.7 and 4 million characters, each below the limit for one image. Six large and one
  // small make some 32 million, so one large JPEG is enough, and the sort leaves equals in order:
  // it is the first large one.
  const [large, small] = [noise(880, 1000), noise(750, 1000)];
  const { sources } = await sent(small, ...Array.from({ length: 6 }, () => large));
  const types = sources.map(({ media_type }) => media_type);
  expect(sources.reduce((sum, { data }) => sum + data.length, 0)).toBeLessThan(30_000_000);
  expect(types).toEqual(["image/png", "image/jpeg", ...Array.from({ length: 5 }, () => "image/png")]);
});

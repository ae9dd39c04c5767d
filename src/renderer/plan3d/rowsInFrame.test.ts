/*
 * Checks which rows of a small picture are kept for a frame twice as wide as high, including both
 * edges and a plan that is too high.
 */
import { expect, it } from "vitest";
import { rowsInFrame } from "./rowsInFrame";

/** 40 × 30 pixels, plain but for the rows from `from` to `to`. */
function pictureOf(from: number, to: number) {
  const [width, height] = [40, 30];
  const data = new Uint8ClampedArray(4 * width * height).fill(240);
  // One channel of one pixel, 180 away from the ground, is enough to make a row count.
  for (let row = from; row < to; row++) data[4 * (row * width + 20)] = 60;
  return { data, width, height };
}

// The frame has 40 / 2 = 20 rows. Rows 10 to 20 are centred from (10 + 20 − 20) / 2 = 5; near the
// edges −5.5 becomes 0 and 15 becomes 10. 24 rows exceed 0.95 · 20 = 19.
it.each([
  ["in the middle", 10, 20, { top: 5, rows: 20 }],
  ["near the top", 1, 8, { top: 0, rows: 20 }],
  ["near the bottom", 20, 30, { top: 10, rows: 20 }],
  ["too high for the frame", 2, 26, null],
])("shows what stands %s of a picture", (_, from, to, shown) => {
  expect(rowsInFrame(pictureOf(from, to), 2)).toEqual(shown);
});

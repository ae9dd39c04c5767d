import { createCanvas, Image, loadImage } from "@napi-rs/canvas";
import { beforeAll, expect, test, vi } from "vitest";
import { composeSheet } from "./composeSheet";

beforeAll(() => {
  // Gives a canvas of 1 by 1 whatever tag is asked for, so the sheet's size has to come from
  // `composeSheet`.
  vi.stubGlobal("document", { createElement: () => createCanvas(1, 1) });
  vi.stubGlobal("Image", Image);
  // Vitest runs a function returned from `beforeAll` as the cleanup after the tests.
  return () => vi.unstubAllGlobals();
});

function picture(width: number, height: number, color: string): string {
  const canvas = createCanvas(width, height);
  const context = canvas.getContext("2d");
  context.fillStyle = color;
  context.fillRect(0, 0, width, height);
  return canvas.toDataURL("image/png");
}

/** The sheet's size, and its colour at a point. */
async function read(sheet: string) {
  const image = await loadImage(Buffer.from(sheet.split(",")[1], "base64"));
  const canvas = createCanvas(image.width, image.height);
  const context = canvas.getContext("2d");
  context.drawImage(image, 0, 0);
  // Drops alpha, which leaves text such as "255 0 0" to compare with the constants below.
  const at = (x: number, y: number) => [...context.getImageData(x, y, 1, 1).data.subarray(0, 3)].join(" ");
  return { size: [image.width, image.height], at };
}

const [RED, WHITE, FRAME] = ["255 0 0", "255 255 255", "204 204 204"];

test("five pictures in two columns stand whole and centred in three rows", async () => {
  const wide = { dataUrl: picture(200, 50, "red"), label: "" };
  const sheet = await read(await composeSheet([wide, wide, wide, wide, wide], 2, 100, 60));
  // A column takes 100 + 16 and a row 60 + 44, with 16 more at the end: 248 by 328.
  expect(sheet.size).toEqual([2 * 116 + 16, 3 * 104 + 16]);
  // The last one stands alone on the left: white above and below, a frame round the whole cell.
  const [x, y] = [16, 16 + 2 * 104];
  // 200 by 50 shrinks to 100 by 25 in the cell of 100 by 60, so red covers about y 17.5 to 42.5.
  expect([sheet.at(x + 50, y + 10), sheet.at(x + 50, y + 30), sheet.at(x + 50, y + 50)]).toEqual([WHITE, RED, WHITE]);
  expect([sheet.at(x, y), sheet.at(x + 99, y + 59), sheet.at(x + 100, y + 60)]).toEqual([FRAME, FRAME, WHITE]);
  // The sixth cell has no picture and stays white.
  expect(sheet.at(x + 116 + 50, y + 30)).toBe(WHITE);
});

test("a title has its own band, also without pictures", async () => {
  const empty = await read(await composeSheet([], 3, 100, 60, "Ηλιακή μελέτη"));
  // No pictures means no rows: only the title's 40 and the margin of 16 remain.
  expect(empty.size).toEqual([3 * 116 + 16, 40 + 16]);
  const titled = await read(await composeSheet([{ dataUrl: picture(10, 10, "red"), label: "" }], 1, 60, 60, "Τ"));
  // The cell starts at 16 + 40 = 56, and the square picture is enlarged to fill it. So 55 is still
  // white and 57, just past the frame, is red.
  expect([titled.at(46, 55), titled.at(46, 57)]).toEqual([WHITE, RED]);
});

test("a picture that can't be read fails the sheet", async () => {
  await expect(composeSheet([{ dataUrl: "data:image/png;base64,AAAA", label: "" }], 1, 60, 60)).rejects.toThrow();
});

/*
 * Draws the walls of four rooms on a page, keeps those pixels as the plan, and has printRoomLabels
 * write over them. The recorded texts show which wording each room got and in what order, while
 * the pixels before and after show where the letters fell.
 */
import "../../../graphics/fixtures/pageCanvas";
import { expect, it, vi } from "vitest";
import { spaceOf } from "../../../../shared/bim/fixtures/bimOf";
import { newPage, PAGE } from "./pageFrame";
import { printRoomLabels } from "./roomLabels";

/** Pixels; the hall holds the closet. */
const ROOMS = [
  spaceOf("Καθιστικό με τραπεζαρία και θέα", "200 200, 360 200, 360 400, 200 400", { area: 32 }),
  spaceOf("Διάδρομος", "370 200, 400 200, 400 400, 370 400", { area: 6 }),
  spaceOf("Χωλ", "410 200, 700 200, 700 400, 410 400", { area: 58 }),
  spaceOf("Ντουλάπα", "540 290, 560 290, 560 310, 540 310", { area: 0.4 }),
];

it("writes each room's name within its walls, or a number that is explained beside the plan", () => {
  const page = newPage().getContext("2d")!;
  // Half of the stroke, 2 pixels, falls on the inner side of each outline.
  page.lineWidth = 4;
  for (const { polygon } of ROOMS) {
    page.beginPath();
    for (const [x, y] of [...polygon, polygon[0]]) page.lineTo(x, y);
    page.stroke();
  }
  const pixels = () => page.getImageData(0, 0, PAGE.width, PAGE.height);
  const plan = pixels();
  // The spy only records: the letters are still drawn, and the comparison of pixels below needs
  // them.
  const write = vi.spyOn(page, "fillText");
  printRoomLabels(
    page,
    plan,
    ROOMS,
    ROOMS.map(({ polygon }) => polygon),
  );
  // Largest area first: 58, 32, 6. The closet of 0.4 comes last, gets a number, and the key
  // follows once all numbers are placed.
  expect(write.mock.calls.map(([text]) => text)).toEqual([
    "Χωλ",
    "58,0 m²",
    "Καθιστικό με",
    "τραπεζαρία",
    "και θέα",
    "32,0 m²",
    "Διάδρομος · 6,0 m²",
    "1",
    "1  Ντουλάπα · 0,4 m²",
  ]);
  const after = pixels().data;
  // No letter touches a wall.
  expect(plan.data.some((value, i) => value < 128 && after[i] !== value)).toBe(false);
  // A pixel takes four bytes, and its first one is enough to notice a change.
  const changed = (x: number, y: number) => after[4 * (y * PAGE.width + x)] !== plan.data[4 * (y * PAGE.width + x)];
  // 16 by 16 pixels from 542, 292: the closet from 540 to 560 without the 2 pixels of wall on each
  // side.
  const inCloset = Array.from({ length: 256 }, (_, i) => changed(542 + (i % 16), 292 + Math.floor(i / 16)));
  expect(inCloset).toContain(true);
});

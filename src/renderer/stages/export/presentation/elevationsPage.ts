import type { SheetItem } from "../../../lib/composeSheet";
import { type Box, loadImage, PAGE, type Page, type PlannedPage, rule, write } from "./pageFrame";

/** Pixels: where the sides of the building stand, how far from each other, and under each the room for its name. */
const AREA = { y: 160, width: PAGE.width - 2 * PAGE.margin, height: 990 };
const GAP = 60;
const LABEL = 36;

/** What is drawn of one side, without the paper round it. */
interface Side {
  label: string;
  image: HTMLImageElement;
  ink: Box;
}

/** In two columns, as large as the page lets them; all were taken at one scale, and keep it. */
export const elevationsPage = (elevations: readonly SheetItem[]): PlannedPage => ({
  name: "Όψεις",
  title: "Όψεις",
  subtitle: "Ορθογραφικές προβολές με τα υλικά της σκηνής",
  async draw(page) {
    const sides = (await Promise.all(elevations.map(readSide))).filter((side) => side !== null);
    const widths = [0, 1].map((column) =>
      Math.max(0, ...sides.filter((_, i) => i % 2 === column).map(({ ink }) => ink.w)),
    );
    const highest = Math.max(...sides.map(({ ink }) => ink.h));
    const rowHeight = AREA.height / Math.ceil(sides.length / 2);
    const free = AREA.width - GAP;
    const scale = Math.min(free / (widths[0] + widths[1]), (rowHeight - LABEL - GAP) / highest);
    const left = PAGE.margin + (free - scale * (widths[0] + widths[1])) / 2;
    for (const [i, side] of sides.entries()) {
      const middle = left + (i % 2 ? GAP + scale * (widths[0] + widths[1] / 2) : (scale * widths[0]) / 2);
      const ground = AREA.y + (Math.floor(i / 2) + 0.5) * rowHeight + (scale * highest - LABEL) / 2;
      drawSide(page, side, middle - (scale * side.ink.w) / 2, ground, scale);
    }
  },
});

function drawSide(page: Page, { image, label, ink }: Side, x: number, ground: number, scale: number): void {
  const [width, height] = [scale * ink.w, scale * ink.h];
  page.drawImage(image, ink.x, ink.y, ink.w, ink.h, x, ground - height, width, height);
  rule(page, x, ground + 1, 2, x + width);
  write(page, label, x, ground + LABEL - 6, { size: 20 });
  image.src = "";
}

/** The least of a pixel's channels on bare paper. */
const PAPER = 252;

/** Null when its picture can't be read. */
async function readSide({ dataUrl, label }: SheetItem): Promise<Side | null> {
  const image = await loadImage(dataUrl).catch(() => null);
  if (!image) return null;
  const { naturalWidth: width, naturalHeight: height } = image;
  const canvas = document.createElement("canvas");
  canvas.width = width;
  canvas.height = height;
  const context = canvas.getContext("2d", { willReadFrequently: true })!;
  context.drawImage(image, 0, 0);
  const { data } = context.getImageData(0, 0, width, height);
  let [left, right, top, bottom] = [width, 0, height, 0];
  for (let i = 0; i < data.length; i += 4) {
    if (Math.min(data[i], data[i + 1], data[i + 2]) >= PAPER) continue;
    const [x, y] = [(i / 4) % width, Math.floor(i / 4 / width)];
    left = Math.min(left, x);
    right = Math.max(right, x + 1);
    top = Math.min(top, y);
    bottom = y + 1;
  }
  const ink = { x: left, y: top, w: right - left, h: bottom - top };
  return { label, image, ink: ink.w > 0 ? ink : { x: 0, y: 0, w: width, h: height } };
}

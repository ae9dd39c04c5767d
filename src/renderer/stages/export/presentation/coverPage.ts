/*
 * Draws the front page: a picture over the right part, and the office's logo, the project's name,
 * today's date and a few facts down the left. The picture goes first, so that the words and the
 * logo lie over it. The name is the one part of unknown height near the top: the lines under it
 * are placed from its last line, while the office's name and contact stand at fixed heights at the
 * foot. Texts are measured in whatever font the context has, so setFont has to come before
 * wrapText.
 */
import type { BimModel } from "../../../../shared/bim/model";
import type { QuantityTakeoff } from "../../../../shared/export/quantities";
import type { Project } from "../../../../shared/project/project";
import { counted } from "../../../../shared/text/counted";
import { greekNumber } from "../../../../shared/text/greekNumber";
import type { PresentationOptions } from "./options";
import {
  COLORS,
  drawContain,
  firstLines,
  PAGE,
  type Page,
  type PlannedPage,
  RIGHT,
  setFont,
  withImage,
  wrapText,
  write,
  writeLines,
} from "./pageFrame";

/**
 * The picture begins at 736.68; the words end at 100 + 596.52 = 696.52, which leaves 40 pixels
 * between them.
 */
const PICTURE_X = 0.42 * PAGE.width;
/** Of the words beside the picture. */
const WIDTH = 0.38 * PAGE.width - PAGE.margin;
const X = 100;
const MOST_LINES = 3;
const TITLE_SIZES = [64, 52, 42];

export const coverPage = (
  project: Project,
  bim: BimModel,
  quantities: QuantityTakeoff,
  options: PresentationOptions,
): PlannedPage => ({
  name: "Εξώφυλλο",
  async draw(page) {
    // The last AI image goes before the last render; with neither, the page has no picture.
    const hero = project.aiImages.at(-1) ?? project.renders.at(-1);
    if (hero) await withImage(hero.dataUrl, (image) => drawCovering(page, image));
    page.fillStyle = COLORS.accent;
    page.fillRect(PAGE.margin, 120, 8, 160);
    const { officeLogo, officeName, officeContact } = options;
    if (officeLogo) await withImage(officeLogo, (logo) => drawContain(page, logo, X, 110, 320, 120));

    const { lines, size } = titleOf(page, project.name);
    const step = (74 / 64) * size;
    // writeLines answers where another line would go, so one step is taken back to get the last
    // line's baseline. Two lines at size 64 give 420 + 2 × 74 − 74 = 494, and the words below
    // start at 578.
    const below = writeLines(page, lines, X, 420, step, { size, bold: true }) - step;
    const muted = { size: 26, color: COLORS.muted };
    write(page, "Αρχιτεκτονική παρουσίαση", X, below + 84, muted);
    const today = new Date().toLocaleDateString("el-GR", { day: "numeric", month: "long", year: "numeric" });
    write(page, today, X, below + 122, muted);

    // Without a picture beside them they have the whole page.
    const width = hero ? WIDTH : RIGHT - X;
    const facts = { size: 24 };
    setFont(page, facts);
    const told = factsOf(bim, quantities).flatMap((fact) => wrapText(page, fact, width));
    writeLines(page, told, X, below + 242, 36, facts);
    const small = { size: 22, color: COLORS.muted };
    if (officeName) write(page, officeName, X, 1130, { ...small, maxWidth: width });
    setFont(page, small);
    writeLines(page, firstLines(wrapText(page, officeContact ?? "", width), 2), X, 1164, 28, small);
  },
});

/** In the largest letters in which nothing of it is left out. */
function titleOf(page: Page, name: string): { lines: readonly string[]; size: number } {
  const titles = TITLE_SIZES.map((size) => {
    setFont(page, { size, bold: true });
    return { lines: wrapText(page, name, WIDTH), size };
  });
  // The sizes run from large to small, so the first that fits in three lines is the largest. If
  // none does, the smallest is used and its third line ends in "…".
  const { lines, size } = titles.find(({ lines }) => lines.length <= MOST_LINES) ?? titles[titles.length - 1];
  return { lines: firstLines(lines, MOST_LINES), size };
}

/** Over the right part of the page, cut where it is larger. */
function drawCovering(page: Page, image: HTMLImageElement): void {
  const [width, height] = [PAGE.width - PICTURE_X, PAGE.height];
  // The larger scale fills both directions. An image of 1600 × 900 is scaled by 1240 / 900 to a
  // width of about 2204, of which some 1187 pixels are cut, half at each side.
  const scale = Math.max(width / image.naturalWidth, height / image.naturalHeight);
  const [w, h] = [image.naturalWidth * scale, image.naturalHeight * scale];
  // Without save and restore the clip would stay on the shared context and cut off the words at
  // the left and the pages that follow.
  page.save();
  page.beginPath();
  page.rect(PICTURE_X, 0, width, height);
  page.clip();
  page.drawImage(image, PICTURE_X + (width - w) / 2, (height - h) / 2, w, h);
  page.restore();
}

function factsOf({ storeys, spaces, stats }: BimModel, { totals }: QuantityTakeoff): string[] {
  const { plotArea, coverage = 0, farRatio = 0 } = stats;
  const rooms = stats.spaces ?? spaces.length;
  const facts = [`${counted(storeys.length, "στάθμη", "στάθμες")} · ${counted(rooms, "χώρος", "χώροι")}`];
  if (totals.grossArea > 0) facts.push(`Μικτό εμβαδόν ${greekNumber(totals.grossArea)} m²`);
  // A missing or zero plot drops the whole line. Coverage is a fraction, so 0.4 is written as 40%.
  if (plotArea) {
    const area = `Οικόπεδο ${greekNumber(plotArea)} m²`;
    facts.push(`${area} · κάλυψη ${greekNumber(100 * coverage, 1)}% · ΣΔ ${greekNumber(farRatio, 2)}`);
  }
  return facts;
}

/*
 * Lists the notes on as many pages as they need, and draws the numbered dot that the plans use
 * too. Wrapping and placing are done while the presentation is planned, so the count of pages is
 * known before drawing starts; the draw functions just write the placed lines. Numbers follow the
 * whole array and run on over page breaks.
 */
import type { Annotation } from "../../../../shared/bim/annotation";
import type { BimModel } from "../../../../shared/bim/model";
import { counted } from "../../../../shared/text/counted";
import { greekNumber } from "../../../../shared/text/greekNumber";
import { OBJECT_TEXT } from "../../../annotations/kinds";
import {
  COLORS,
  firstLines,
  PAGE,
  type Page,
  type PlannedPage,
  RIGHT,
  setFont,
  wrapText,
  write,
  writeLines,
} from "./pageFrame";

const TEXT = { x: 114, size: 22, step: 30 };
const TOP = 200;
const BOTTOM = 1110;
const GAP = 12;
const MOST_LINES = 3;

interface PlacedNote {
  number: number;
  lines: readonly string[];
  y: number;
}

/** As many as the notes take. `page` measures the texts. */
export function notesPages({ storeys }: BimModel, notes: readonly Annotation[], page: Page): PlannedPage[] {
  // Starts with one page, so even an empty list gives a page; the caller asks for none when there
  // are no notes.
  const pages: PlacedNote[][] = [[]];
  let y = TOP;
  setFont(page, TEXT);
  for (const [i, note] of notes.entries()) {
    const lines = firstLines(wrapText(page, lineOf(note, storeys), RIGHT - TEXT.x - 6), MOST_LINES);
    // Looks at where a note begins, so no note is split between pages. Notes of three lines take
    // 102 pixels each: the ninth begins at 1016, and the tenth would at 1118, so it opens a new
    // page.
    if (y > BOTTOM) {
      pages.push([]);
      y = TOP;
    }
    pages.at(-1)!.push({ number: i + 1, lines, y });
    y += lines.length * TEXT.step + GAP;
  }
  return pages.map((own) => ({
    name: "Σημειώσεις",
    title: "Σημειώσεις σχεδιασμού",
    subtitle: `${counted(notes.length, "καρφιτσωμένη οδηγία", "καρφιτσωμένες οδηγίες")} στο μοντέλο (τηρούνται από τις AI εικόνες)`,
    draw: (page) => {
      for (const note of own) drawNote(page, note);
    },
  }));
}

function lineOf({ text, storey, position: [x, y], kind }: Annotation, storeys: BimModel["storeys"]): string {
  // A storey that isn't in the model is named by its index counted from 1.
  const floor = storeys.find(({ index }) => index === storey)?.name ?? `Στάθμη ${storey + 1}`;
  return `${text} — ${floor}, (${greekNumber(x, 1)} · ${greekNumber(y, 1)})${kind === "note" ? "" : ` · ${OBJECT_TEXT(kind)}`}`;
}

function drawNote(page: Page, { number, lines, y }: PlacedNote): void {
  drawNumber(page, number, PAGE.margin + 14, y - 8, 14);
  writeLines(page, lines, TEXT.x, y, TEXT.step, TEXT);
}

/** By which a plan and the list speak of a note. */
export function drawNumber(page: Page, number: number, x: number, y: number, radius: number): void {
  page.beginPath();
  page.arc(x, y, radius, 0, 2 * Math.PI);
  page.fillStyle = COLORS.accent;
  page.fill();
  const size = 2 + radius;
  write(page, String(number), x, y + 0.375 * size, { size, bold: true, color: COLORS.paper, align: "center" });
}

/*
 * Lays out the table of areas and quantities for the presentation. `rowsOf` makes rows of the
 * takeoff, `columnsOf` wraps their texts and fixes the y of each, and `drawColumn` later paints
 * them at those places. Wrapping depends on measured widths, so measuring and drawing have to use
 * the same font size and weight, or texts would run into each other. Whether one wide column will
 * do is settled before drawing, as it decides how many pages are planned.
 */
import type { BimModel } from "../../../../shared/bim/model";
import type { PlotQuantities, QuantityTakeoff } from "../../../../shared/export/quantities";
import { greekNumber } from "../../../../shared/text/greekNumber";
import { COLORS, level, PAGE, type Page, type PlannedPage, RIGHT, rule, setFont, wrapText, write } from "./pageFrame";

interface Row {
  /** What doesn't fit beside the next cell takes more lines. */
  text: string;
  /**
   * They fill the cells after the first, in order. A single long value may run on over the empty
   * cells beside it.
   */
  values?: string[];
  bold?: true;
  /** Pixels that it begins further in. */
  indent?: number;
  /** Pixels free below it. */
  gap?: number;
}

const HEADS = ["Χώρος", "Εμβαδόν (m²)", "Περίμετρος (m)", "Όγκος (m³)"];
const SIZE = 20;
const STEP = 28;
const GAP = 10;
const INDENT = 16;
/**
 * The y of a column's first line; `BOTTOM` is the largest that a line may have. Without gaps that
 * makes 31 lines, the last at 234 + 30 × 28 = 1074.
 */
const TOP = 234;
const BOTTOM = 1100;

/** Where the cells of a column begin, and how wide it is. */
interface Form {
  cells: number[];
  width: number;
  headSize: number;
}

const WIDE: Form = { cells: [0, 520, 760, 1000], width: RIGHT - PAGE.margin, headSize: SIZE };
/** Two of them stand side by side. */
const NARROW: Form = { cells: [0, 370, 515, 680], width: 787, headSize: 16 };
/**
 * How far right the second column begins: 827 - 787 leaves 40 pixels between the two.
 */
const SECOND = 827;

interface PlacedRow extends Row {
  lines: string[];
  y: number;
}

/** One column where it is enough, else two on each of as many pages as it takes. `page` measures the texts. */
export function areasPages(bim: BimModel, quantities: QuantityTakeoff, page: Page): PlannedPage[] {
  const rows = rowsOf(bim, quantities);
  const wide = columnsOf(rows, WIDE, page);
  const isWide = wide.length === 1;
  // Wrapped anew, because names break sooner here: they get 370 - 20 = 350 pixels where the wide
  // form gives them 500.
  const columns = isWide ? wide : columnsOf(rows, NARROW, page);
  // Five narrow columns make three pages, the last with its right half empty.
  const pages = Array.from({ length: isWide ? 1 : Math.ceil(columns.length / 2) }, (_, i) =>
    columns.slice(2 * i, 2 * i + 2),
  );
  return pages.map((own) => ({
    name: "Εμβαδά",
    title: "Εμβαδά & ποσότητες",
    subtitle: "Καθαρά εμβαδά ανά χώρο, μικτά ανά στάθμη, τοιχοποιία, κουφώματα",
    draw: (page) => {
      for (const [i, column] of own.entries()) {
        drawColumn(page, column, PAGE.margin + i * SECOND, isWide ? WIDE : NARROW);
      }
    },
  }));
}

function columnsOf(rows: readonly Row[], { cells, width }: Form, page: Page): PlacedRow[][] {
  const columns: PlacedRow[][] = [[]];
  let y = TOP;
  for (const row of rows) {
    setFont(page, { size: SIZE, bold: row.bold });
    // Beside values a text stops 20 pixels before the next cell. An indented room in the narrow
    // form has 370 - 20 - 16 = 334 pixels.
    const lines = wrapText(page, row.text, (row.values ? cells[1] - 20 : width) - (row.indent ?? 0));
    const height = lines.length * STEP;
    // Looks at the row's last line, so that a row is never split between columns. Two lines from y
    // = 1080 would end at 1108 and move on together.
    if (y + height - STEP > BOTTOM) {
      columns.push([]);
      y = TOP;
    }
    columns.at(-1)!.push({ ...row, lines, y });
    y += height + (row.gap ?? 0);
  }
  return columns;
}

function drawColumn(page: Page, rows: readonly PlacedRow[], x: number, { cells, width, headSize }: Form): void {
  for (const [i, head] of HEADS.entries()) {
    write(page, head, x + cells[i], 190, { size: headSize, bold: true, color: COLORS.muted });
  }
  rule(page, x, 204, 1, x + width);
  for (const { lines, values = [], bold, indent = 0, y } of rows) {
    const look = { size: SIZE, bold, color: bold ? COLORS.ink : "#374151" };
    for (const [i, line] of lines.entries()) write(page, line, x + indent, y + i * STEP, look);
    // Cell 0 belongs to the text, hence `i + 1`. The values stay beside the first line even where
    // the text takes more.
    for (const [i, value] of values.entries()) write(page, value, x + cells[i + 1], y, look);
  }
}

function rowsOf({ storeys }: BimModel, { storeys: floors, totals, fences, plot }: QuantityTakeoff): Row[] {
  // A model that is only faces has neither floors nor walls to measure: a client would take the zeros for results.
  const both = (net: number, gross: number) => [
    `${greekNumber(net, 1)} καθ.${gross > 0 ? ` / ${greekNumber(gross, 1)} μικτά` : ""}`,
  ];
  // Floors are paired with storeys by index, so the takeoff has to list them in the model's order.
  const rows: Row[] = floors.flatMap(({ name, netArea, grossArea, rooms }, i) => {
    const head: Row = {
      text: `${name} (${level(storeys[i].elevation)} m)`,
      values: both(netArea, grossArea),
      bold: true,
    };
    const own = rooms.map(({ name, area, perimeter, volume }): Row => {
      return {
        text: name,
        indent: INDENT,
        values: [greekNumber(area, 2), greekNumber(perimeter, 2), greekNumber(volume, 1)],
      };
    });
    const all = [head, ...own];
    // The head is part of `all`, so a storey without rooms still gets its gap.
    all[all.length - 1].gap = GAP;
    return all;
  });
  const { extWallAreaNet, intWallAreaNet, wallVolume, doorCount, windowCount, glazingArea, roofArea } = totals;
  const walls = [
    `Τοιχοποιία: εξωτερική ${greekNumber(extWallAreaNet, 1)} m²`,
    `εσωτερική ${greekNumber(intWallAreaNet, 1)} m²`,
    `όγκος ${greekNumber(wallVolume, 1)} m³`,
    ...(fences ? [`μαντρότοιχοι ${greekNumber(fences.area, 1)} m²`] : []),
  ];
  const openings = [
    `Κουφώματα: ${doorCount} πόρτες`,
    `${windowCount} παράθυρα`,
    `υαλοπίνακες ${greekNumber(glazingArea, 1)} m²`,
    ...(roofArea > 0 ? [`στέγη ${greekNumber(roofArea, 1)} m²`] : []),
  ];
  // The line on walls depends on their volume. The one on openings appears for doors, windows or a
  // roof, so a roof alone is enough, with zeros before it.
  return [
    ...rows,
    { text: "Σύνολο", values: both(totals.netArea, totals.grossArea), bold: true, gap: GAP },
    ...(wallVolume > 0 ? [{ text: walls.join(" · ") }] : []),
    ...(doorCount + windowCount + roofArea > 0 ? [{ text: openings.join(" · ") }] : []),
    ...(plot ? plotRows(plot) : []),
  ];
}

/**
 * `coverage` is a share and is shown times 100, so 0.4 becomes 40 percent, while `far` is shown as
 * it is. The earthworks don't depend on the plot's area.
 */
function plotRows({ area, coverage, far, earthworks }: PlotQuantities): Row[] {
  const rows: Row[] = [];
  if (area) {
    rows.push({
      text: `Οικόπεδο ${greekNumber(area)} m² · κάλυψη ${greekNumber(100 * coverage, 1)}% · ΣΔ ${greekNumber(far, 2)}`,
    });
  }
  if (earthworks)
    rows.push({
      text: `Χωματουργικά: εκσκαφή ${greekNumber(earthworks.cut)} m³ · επίχωση ${greekNumber(earthworks.fill)} m³`,
    });
  return rows;
}

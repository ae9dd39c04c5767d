/*
 * Makes a page for each storey, with its plan drawn on a canvas of its own and copied to the sheet
 * at the end. Inside drawPlan all places are pixels of that canvas, to which the view converts
 * metres. The order matters: printedPlan changes the colours of what it has drawn, so the dots,
 * the scale bar and the labels come after it and keep theirs.
 */
import type { Annotation } from "../../../../shared/bim/annotation";
import type { BimModel, Storey } from "../../../../shared/bim/model";
import { netArea } from "../../../../shared/bim/spaces";
import { counted } from "../../../../shared/text/counted";
import { greekNumber } from "../../../../shared/text/greekNumber";
import { fitView, toPx } from "../../../plan2d/view";
import { drawNumber } from "./notesPages";
import { COLORS, level, PAGE, type Page, type PlannedPage, write } from "./pageFrame";
import { printedPlan } from "./printedPlan";
import { printRoomLabels } from "./roomLabels";

const AREA = { x: PAGE.margin, y: 170, width: PAGE.width - 2 * PAGE.margin, height: 970 };
/** Metres round the plan. */
const MARGIN = 1.5;

/** Notes are marked when the presentation lists them. */
export const planPages = (bim: BimModel, notes: readonly Annotation[]): PlannedPage[] =>
  bim.storeys.map((storey) => {
    const rooms = bim.spaces.filter((space) => space.storey === storey.index);
    return {
      name: `Κάτοψη ${storey.name}`,
      title: `Κάτοψη — ${storey.name}`,
      subtitle: [
        `Στάθμη ${level(storey.elevation)} m`,
        `ύψος ${greekNumber(storey.height, 2)} m`,
        counted(rooms.length, "χώρος", "χώροι"),
        `${greekNumber(netArea(bim, storey.index), 1)} m² καθαρά`,
      ].join(" · "),
      draw: (page) => drawPlan(page, bim, storey, notes),
    };
  });

function drawPlan(page: Page, bim: BimModel, storey: Storey, notes: readonly Annotation[]): void {
  // The box of the whole model, not of the storey, so every storey has the same scale and position
  // on its page.
  const { minX, minY, maxX, maxY } = bim.bbox;
  const box = { minX: minX - MARGIN, minY: minY - MARGIN, maxX: maxX + MARGIN, maxY: maxY + MARGIN };
  const view = fitView(box, AREA.width, AREA.height, 10);
  const plan = printedPlan(bim, storey, view, notes);
  for (const [i, note] of notes.entries()) {
    // Counts through the notes of all storeys: with notes on storeys 0, 1 and 0, the plan of
    // storey 0 shows 1 and 3, as the list does.
    if (note.storey === storey.index) drawNumber(plan, i + 1, ...toPx(view, note.position), 11);
  }
  plan.fillStyle = COLORS.ink;
  plan.fillRect(20, 944.5, 5 * view.scale, 3);
  write(plan, "5 m", 24 + 5 * view.scale, 952, { size: 18 });

  // Last, for the words take the room that all the rest leaves.
  const rooms = bim.spaces.filter((space) => space.storey === storey.index && space.polygon.length >= 3);
  // One ring for each room, in the same order, so that an index means the same room in both.
  const rings = rooms.map(({ polygon }) => polygon.map((p) => toPx(view, p)));
  printRoomLabels(plan, plan.getImageData(0, 0, AREA.width, AREA.height), rooms, rings);
  page.drawImage(plan.canvas, AREA.x, AREA.y);
}

import type { Annotation } from "../../../../shared/bim/annotation";
import type { BimModel, Storey } from "../../../../shared/bim/model";
import { planSection } from "../../../../shared/meshes/planSection";
import { drawAnnotationPins } from "../../../plan2d/annotationPins";
import { drawBimOverlay } from "../../../plan2d/drawModel";
import { fitView, type PlanView, toPx } from "../../../plan2d/view";
import { drawNumber } from "./notesPages";
import { COLORS, level, PAGE, type Page, type PlannedPage, write } from "./pageFrame";
import { printRoomLabels } from "./roomLabels";

const AREA = { x: PAGE.margin, y: 170, width: PAGE.width - 2 * PAGE.margin, height: 970 };
/** Metres round the plan. */
const MARGIN = 1.5;
/** Metres above the floor at which an imported model is cut. */
const CUT = 1.2;

/** Notes are marked when the presentation lists them. */
export const planPages = (bim: BimModel, notes: readonly Annotation[]): PlannedPage[] =>
  bim.storeys.map((storey) => {
    const rooms = bim.spaces.filter((space) => space.storey === storey.index);
    const area = rooms.reduce((sum, room) => sum + room.area, 0);
    return {
      name: `Κάτοψη ${storey.name}`,
      title: `Κάτοψη — ${storey.name}`,
      subtitle: [
        `Στάθμη ${level(storey.elevation)} m`,
        `ύψος ${storey.height.toFixed(2)} m`,
        `${rooms.length} ${rooms.length === 1 ? "χώρος" : "χώροι"}`,
        `${area.toFixed(1)} m² καθαρά`,
      ].join(" · "),
      draw: (page) => drawPlan(page, bim, storey, notes),
    };
  });

function drawPlan(page: Page, bim: BimModel, storey: Storey, notes: readonly Annotation[]): void {
  const { minX, minY, maxX, maxY } = bim.bbox;
  const box = { minX: minX - MARGIN, minY: minY - MARGIN, maxX: maxX + MARGIN, maxY: maxY + MARGIN };
  const view = fitView(box, AREA.width, AREA.height, 10);
  const plan = printedPlan(bim, storey, view, notes);
  for (const [i, note] of notes.entries()) {
    if (note.storey === storey.index) drawNumber(plan, i + 1, ...toPx(view, note.position), 11);
  }
  plan.fillStyle = COLORS.ink;
  plan.fillRect(20, 944.5, 5 * view.scale, 3);
  write(plan, "5 m", 24 + 5 * view.scale, 952, { size: 18 });

  // Last, for the words take the room that all the rest leaves.
  const rooms = bim.spaces.filter((space) => space.storey === storey.index);
  const rings = rooms.map(({ polygon }) => polygon.map((p) => toPx(view, p)));
  printRoomLabels(plan, plan.getImageData(0, 0, AREA.width, AREA.height), rooms, rings);
  page.drawImage(plan.canvas, AREA.x, AREA.y);
}

/** The plan as the screen has it, in dark lines on light ground. */
function printedPlan(bim: BimModel, storey: Storey, view: PlanView, notes: readonly Annotation[]): Page {
  const canvas = document.createElement("canvas");
  canvas.width = AREA.width;
  canvas.height = AREA.height;
  const ctx = canvas.getContext("2d", { willReadFrequently: true })!;
  ctx.fillStyle = "#0f1114";
  ctx.fillRect(0, 0, AREA.width, AREA.height);
  if (bim.imported?.length) drawSectionLines(ctx, bim, storey, view);
  drawBimOverlay(ctx, bim, view, { storey: storey.index, labels: false });
  drawTreads(ctx, bim, storey, view);
  drawAnnotationPins(ctx, view, notes, storey.index, ([x, y]) => [x, y]);
  const picture = ctx.getImageData(0, 0, AREA.width, AREA.height);
  turnToPrint(picture.data);
  ctx.putImageData(picture, 0, 0);
  return ctx;
}

/** Light on the screen, dark on paper. */
const SECTION = "#d8dbe2";

function drawSectionLines(ctx: Page, bim: BimModel, storey: Storey, view: PlanView): void {
  ctx.beginPath();
  for (const [a, b] of planSection(bim, storey.index, CUT).segments) {
    ctx.moveTo(...toPx(view, a));
    ctx.lineTo(...toPx(view, b));
  }
  ctx.strokeStyle = SECTION;
  ctx.lineWidth = 1.5;
  ctx.stroke();
}

function drawTreads(ctx: Page, { stairs }: BimModel, storey: Storey, view: PlanView): void {
  ctx.beginPath();
  for (const { polygon } of stairs.filter((stair) => stair.storey === storey.index).flatMap(({ steps }) => steps)) {
    for (const [i, p] of polygon.entries()) {
      if (i === 0) ctx.moveTo(...toPx(view, p));
      else ctx.lineTo(...toPx(view, p));
    }
    ctx.closePath();
  }
  ctx.strokeStyle = SECTION;
  ctx.lineWidth = 1;
  ctx.stroke();
}

/** Pixels whose channels differ by less are grey, and turn from light to dark. */
const GREY = { bright: 40, dark: 15 };
/** The mean of the ground's channels, on the screen and on paper. */
const [SCREEN, PAPER] = [17, 247];
/** What stands out on a dark screen is pale in print. */
const CONTRAST = 1.7;

/** Colours keep their hue: bright ones a little darker, and what is a mere tint on the dark ground is one on the light. */
function turnToPrint(pixels: Uint8ClampedArray): void {
  for (let i = 0; i < pixels.length; i += 4) {
    const [r, g, b] = [pixels[i], pixels[i + 1], pixels[i + 2]];
    const [most, least] = [Math.max(r, g, b), Math.min(r, g, b)];
    const isDark = most < 128;
    if (most - least < (isDark ? GREY.dark : GREY.bright)) {
      pixels[i] = pixels[i + 1] = pixels[i + 2] = PAPER - CONTRAST * ((r + g + b) / 3 - SCREEN);
    } else {
      for (let k = i; k < i + 3; k++) pixels[k] = isDark ? pixels[k] + 255 - most - least : 0.85 * pixels[k];
    }
  }
}

import type { Annotation } from "../../../../shared/bim/annotation";
import type { BimModel, Storey } from "../../../../shared/bim/model";
import { planSection } from "../../../../shared/meshes/planSection";
import { drawAnnotationPins } from "../../../plan2d/annotationPins";
import { drawBimOverlay, drawRoomLabels } from "../../../plan2d/drawModel";
import { fitView, type PlanView, toPx } from "../../../plan2d/view";
import { COLORS, level, PAGE, type Page, type PlannedPage, write } from "./pageFrame";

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
        `${rooms.length} χώροι`,
        `${area.toFixed(1)} m² καθαρά`,
      ].join(" · "),
      draw: (page) => drawPlan(page, bim, storey, notes),
    };
  });

function drawPlan(page: Page, bim: BimModel, storey: Storey, notes: readonly Annotation[]): void {
  const { minX, minY, maxX, maxY } = bim.bbox;
  const box = { minX: minX - MARGIN, minY: minY - MARGIN, maxX: maxX + MARGIN, maxY: maxY + MARGIN };
  const view = fitView(box, AREA.width, AREA.height, 10);
  page.drawImage(printedPlan(bim, storey, view), AREA.x, AREA.y);

  page.save();
  page.translate(AREA.x, AREA.y);
  page.beginPath();
  page.rect(0, 0, AREA.width, AREA.height);
  page.clip();
  const rooms = bim.spaces.filter((space) => space.storey === storey.index);
  drawRoomLabels(page, rooms, (p) => toPx(view, p), { text: COLORS.ink, plate: "rgba(255,255,255,0.7)" });
  drawAnnotationPins(page, view, notes, storey.index, ([x, y]) => [x, y]);
  page.restore();

  page.fillStyle = COLORS.ink;
  page.fillRect(90, 1114.5, 5 * view.scale, 3);
  write(page, "5 m", 94 + 5 * view.scale, 1122, { size: 18 });
}

/** The plan as the screen has it, in dark lines on light ground. */
function printedPlan(bim: BimModel, storey: Storey, view: PlanView): HTMLCanvasElement {
  const canvas = document.createElement("canvas");
  canvas.width = AREA.width;
  canvas.height = AREA.height;
  const ctx = canvas.getContext("2d", { willReadFrequently: true })!;
  ctx.fillStyle = "#0f1114";
  ctx.fillRect(0, 0, AREA.width, AREA.height);
  if (bim.imported?.length) drawSectionLines(ctx, bim, storey, view);
  drawBimOverlay(ctx, bim, view, { storey: storey.index, labels: false });
  const picture = ctx.getImageData(0, 0, AREA.width, AREA.height);
  turnToPrint(picture.data);
  ctx.putImageData(picture, 0, 0);
  return canvas;
}

function drawSectionLines(ctx: Page, bim: BimModel, storey: Storey, view: PlanView): void {
  ctx.beginPath();
  for (const [a, b] of planSection(bim, storey.index, CUT).segments) {
    ctx.moveTo(...toPx(view, a));
    ctx.lineTo(...toPx(view, b));
  }
  ctx.strokeStyle = "#d8dbe2";
  ctx.lineWidth = 1.5;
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

import type { Annotation } from "../../../../shared/bim/annotation";
import type { BimModel, ImportedMesh, Storey } from "../../../../shared/bim/model";
import { polygonArea, type Ring } from "../../../../shared/geometry/polygon";
import { areHoles, closedRings } from "../../../../shared/meshes/closedRings";
import { isDoorLeaf, isFurnishing, isSite } from "../../../../shared/meshes/meshNames";
import { planSection } from "../../../../shared/meshes/planSection";
import { drawAnnotationPins } from "../../../plan2d/annotationPins";
import { drawBimOverlay } from "../../../plan2d/drawModel";
import { type PlanView, toPx } from "../../../plan2d/view";
import type { Page } from "./pageFrame";

/** Metres above the floor at which an imported model is cut. */
const CUT = 1.2;

/** The plan as the screen has it, in dark lines on light ground. */
export function printedPlan(bim: BimModel, storey: Storey, view: PlanView, notes: readonly Annotation[]): Page {
  const canvas = document.createElement("canvas");
  canvas.width = view.width;
  canvas.height = view.height;
  const ctx = canvas.getContext("2d", { willReadFrequently: true })!;
  ctx.fillStyle = GROUND;
  ctx.fillRect(0, 0, view.width, view.height);
  if (bim.imported?.length) drawSection(ctx, bim, storey, view);
  drawBimOverlay(ctx, bim, view, { storey: storey.index, labels: false });
  drawColumns(ctx, bim, storey, view);
  drawTreads(ctx, bim, storey, view);
  // The list of the notes has their words, which would lie over the walls.
  const numbers = notes.map((note) => ({ ...note, text: "" }));
  drawAnnotationPins(ctx, view, numbers, storey.index, ([x, y]) => [x, y]);
  const picture = ctx.getImageData(0, 0, view.width, view.height);
  turnToPrint(picture.data);
  ctx.putImageData(picture, 0, 0);
  return ctx;
}

/** Light on the screen, dark on paper. */
const SECTION = "#d8dbe2";
/** As walls of the model are. */
const CUT_WALL = "#43474b";
const CONCRETE = "#808080";
const GROUND = "#0f1114";

/** Fills what is cut, as walls are; of furniture and windows only the outlines. */
function drawSection(ctx: Page, bim: BimModel, storey: Storey, view: PlanView): void {
  const sectionOf = (mesh: ImportedMesh) => planSection({ ...bim, imported: [mesh] }, storey.index, CUT).segments;
  const cuts = (bim.imported ?? []).filter(isMasonry).map((mesh) => closedRings(sectionOf(mesh)));
  // Some programs write each side of a wall as a mesh of its own.
  cuts.push(closedRings(cuts.flatMap(({ open }) => open)));
  const areas = cuts.flatMap(({ rings }) => {
    const holes = areHoles(rings);
    return rings.map((ring, i) => ({ ring, isHole: holes[i], size: Math.abs(polygonArea(ring)) }));
  });
  // The smaller ones lie on the larger: a column in a room, the room in its house.
  for (const { ring, isHole } of areas.sort((a, b) => b.size - a.size)) {
    ctx.beginPath();
    addRing(ctx, ring, view);
    ctx.fillStyle = isHole ? GROUND : CUT_WALL;
    ctx.fill();
  }
  ctx.beginPath();
  for (const [a, b] of planSection(bim, storey.index, CUT).segments) {
    ctx.moveTo(...toPx(view, a));
    ctx.lineTo(...toPx(view, b));
  }
  ctx.strokeStyle = SECTION;
  ctx.lineWidth = 1.5;
  ctx.stroke();
}

const HOLLOW: readonly (string | undefined)[] = ["glass", "doorLeaf", "frames", "furniture"];
const isMasonry = (mesh: ImportedMesh): boolean =>
  !isSite(mesh) && !isFurnishing(mesh) && !isDoorLeaf(mesh) && !HOLLOW.includes(mesh.materialSlot) && !mesh.opacity;

function addRing(ctx: Page, ring: Ring, view: PlanView): void {
  for (const [i, p] of ring.entries()) {
    if (i === 0) ctx.moveTo(...toPx(view, p));
    else ctx.lineTo(...toPx(view, p));
  }
  ctx.closePath();
}

/** Solid, also where they stand in a wall. */
function drawColumns(ctx: Page, { columns }: BimModel, storey: Storey, view: PlanView): void {
  ctx.beginPath();
  for (const { polygon } of columns.filter((column) => column.storey === storey.index)) addRing(ctx, polygon, view);
  ctx.fillStyle = CONCRETE;
  ctx.fill();
}

function drawTreads(ctx: Page, { stairs }: BimModel, storey: Storey, view: PlanView): void {
  ctx.beginPath();
  for (const { steps } of stairs.filter((stair) => stair.storey === storey.index)) {
    for (const { polygon } of steps) addRing(ctx, polygon, view);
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

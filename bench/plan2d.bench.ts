/*
 * Times the 2D plan view against a plain loop that draws every record directly. Both draw into one
 * shared canvas context, and a shared `PlanPicture`, painted in full on loading, serves the frames
 * that move or zoom. A counter common to both sides varies the view, so successive frames differ.
 * The last two benchmarks instead paint from nothing: a new picture in as many frames as it needs,
 * and a sheet for the assistant.
 */
import { paintSheet } from "../src/renderer/plan2d/aiSheet/rasterSheet";
import { drawPlan } from "../src/renderer/plan2d/drawPlan";
import { pictureOf } from "../src/renderer/plan2d/fixtures/canvas";
import { PlanPicture } from "../src/renderer/plan2d/planPicture";
import { newCanvas } from "../src/renderer/plan2d/rasters";
import { layerColor, WHITE } from "../src/renderer/plan2d/roleColors";
import { fitView, type PlanView, panned, toPx, zoomed } from "../src/renderer/plan2d/view";
import { explodeInsert } from "../src/shared/dxf/explode";
import type { DxfEntity } from "../src/shared/dxf/model";
import { parseDxf } from "../src/shared/dxf/parse";
import { bulgePolyline } from "../src/shared/geometry/curve";
import type { Point } from "../src/shared/geometry/vector";
import { heuristicInterpretation } from "../src/shared/interpretation/heuristic";
import type { Benches } from "./bench";
import { largeDrawing } from "./largeDrawing";

const WIDTH = 1200;
const HEIGHT = 800;

const model = parseDxf(largeDrawing(200_000), "plan.dxf");
const roles = new Map(heuristicInterpretation(model).layers.map(({ name, role }) => [name, role]));
const look = { colorMode: "role", roles, background: "#0f1114", showTexts: true } as const;
const { ctx } = pictureOf(WIDTH, HEIGHT);
/**
 * `again` does nothing here: a moving frame is measured by itself, without the follow-up frames it
 * may ask for.
 */
const ZOOMING = { isZooming: true, again() {} };
const picture = new PlanPicture();

const whole = fitView(model.bbox, WIDTH, HEIGHT);
/** A dozen rooms. */
const near = zoomed(whole, 25, WIDTH / 2, HEIGHT / 2);

/** Every frame shows another view. */
let frame = 0;
/**
 * Shifts by 0, 7, 14 and so on up to 133 pixels, then starts over, so the plan stays largely in
 * sight however many runs there are.
 */
const moving = () => panned(whole, 7 * (frame++ % 20), 0);
/**
 * Factors from 1.00 to 1.19 about the middle of the canvas, always starting from `near`, so the
 * zoom doesn't build up over the runs.
 */
const zooming = () => zoomed(near, 1 + (frame++ % 20) / 100, WIDTH / 2, HEIGHT / 2);

const show = (view: PlanView) => picture.show(ctx, { model, look, view }, ZOOMING);

/** In as many frames as it takes. */
function paint(picture: PlanPicture, view: PlanView): void {
  // Each pass assumes it is the last until `show` calls `again`. The call must come before `show`
  // returns, as the flag is read straight afterwards.
  for (let isDone = false; !isDone; ) {
    isDone = true;
    const again = () => {
      isDone = false;
    };
    picture.show(ctx, { model, look, view }, { isZooming: false, again });
  }
}
// The moving and zooming frames start from a finished picture, so their time doesn't include the
// first painting.
paint(picture, whole);

/** A plain loop over the records. */
function drawRecords(view: PlanView): void {
  ctx.fillStyle = look.background;
  ctx.fillRect(0, 0, WIDTH, HEIGHT);
  ctx.lineWidth = 1;
  for (const entity of model.entities) {
    // An insert has no linework of its own: its block is exploded into members, and each is drawn
    // like any other record.
    if (entity.kind !== "insert") drawRecord(entity, view);
    else for (const member of explodeInsert(entity, model.blocks)) drawRecord(member, view);
  }
}

function drawRecord(entity: DxfEntity, view: PlanView): void {
  // Both styles are set because hatches and texts are filled while the other kinds are stroked.
  ctx.strokeStyle = ctx.fillStyle = layerColor(model, entity.layer, look);
  ctx.beginPath();
  if (entity.kind === "line") trace([entity.a, entity.b], view);
  else if (entity.kind === "polyline") {
    trace(bulgePolyline(entity.points, entity.bulges, entity.closed), view);
    if (entity.closed) ctx.closePath();
  } else if (entity.kind === "arc") {
    // Canvas angles grow downwards, since y does. Negating them and going anticlockwise keeps the
    // arc's course: from 0 to π/2 it runs from the right to the top.
    ctx.arc(...toPx(view, entity.center), entity.radius * view.scale, -entity.startAngle, -entity.endAngle, true);
  } else if (entity.kind === "circle") {
    ctx.arc(...toPx(view, entity.center), entity.radius * view.scale, 0, 2 * Math.PI);
  } else if (entity.kind === "hatch") {
    // Each loop starts with its own `moveTo`, so all loops end up in one path and are filled
    // together.
    for (const loop of entity.loops) trace(loop, view);
    ctx.globalAlpha = 0.25;
    ctx.fill();
    // The context is shared, so the opacity must go back to 1 or all later records would be faint
    // too. The return below leaves out the outline.
    ctx.globalAlpha = 1;
    return;
  } else if (entity.kind === "text") {
    // Kept between 7 and 28 pixels: a height of 0.25 at a scale of 40 gives 10, while 0.05 would
    // give 2 and is raised to 7.
    ctx.font = `${Math.min(28, Math.max(7, entity.height * view.scale))}px sans-serif`;
    ctx.fillText(entity.text, ...toPx(view, entity.position));
    return;
  }
  ctx.stroke();
}

function trace(points: readonly Point[], view: PlanView): void {
  points.forEach((point, i) => {
    if (i === 0) ctx.moveTo(...toPx(view, point));
    else ctx.lineTo(...toPx(view, point));
  });
}

/** Pixels. */
const SEEN = 2576;
const seen = fitView(model.bbox, SEEN, SEEN, 46);

export default {
  "A frame while all of 200,000 entities move with the hand": {
    run: () => show(moving()),
    yardstick: () => drawRecords(moving()),
    bar: 0.1,
  },
  "A frame while one zooms into a dozen of their rooms": {
    run: () => show(zooming()),
    yardstick: () => drawRecords(zooming()),
    bar: 0.1,
  },
  "All of them painted anew, in many frames": {
    // A new `PlanPicture` each time, as the shared one has already painted this view.
    run: () => paint(new PlanPicture(), whole),
    yardstick: () => drawRecords(whole),
    bar: 1.2,
  },
  "A picture of them for the assistant": {
    run: () => paintSheet(model, { maxDim: SEEN, grid: { toMeters: 1 } }),
    yardstick: () => drawPlan(newCanvas(SEEN, SEEN), model, seen, { ...look, colorMode: "layer", background: WHITE }),
    bar: 2,
  },
} satisfies Benches;

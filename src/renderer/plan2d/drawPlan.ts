import type { DxfModel, TextEntity } from "../../shared/dxf/model";
import { isInBox } from "../../shared/geometry/box";
import { unseenLayers } from "../../shared/interpretation/hiddenLayers";
import type { LayerRole } from "../../shared/interpretation/layerRoles";
import { boxesMeet, PatchBrush, sightOf, slices } from "./patches";
import { type PlanRun, planRuns, prepareRuns, type RunOrder } from "./planRuns";
import { type ColorChoice, layerColor } from "./roleColors";
import { type PlanView, toPx } from "./view";

export interface PlanLook extends ColorChoice {
  showTexts: boolean;
  /** Those that stay out even then. */
  hidesText?(text: TextEntity): boolean;
  /** Pixels. */
  lineWidth?: number;
  /** In place of those that the drawing itself hides. */
  hiddenLayers?: ReadonlySet<string>;
  highlightLayer?: string | null;
}

/** What matters most for the building lies on top. */
const DRAW_ORDER: readonly LayerRole[] = [
  "ignore",
  "axis",
  "hatch",
  "dimension",
  "site",
  "paving",
  "planter",
  "pool",
  "fence",
  "slab_edge",
  "balcony",
  "pergola",
  "railing",
  "parapet",
  "wardrobe",
  "kitchen",
  "furniture",
  "fixture",
  "stair",
  "roof",
  "skylight",
  "chimney",
  "beam",
  "text",
  "level",
  "column",
  "wall_partition",
  "wall",
  "window",
  "door",
];

const LINE_WEIGHT: Partial<Record<LayerRole, number>> = { wall: 1.6, ignore: 0.6, dimension: 0.6, axis: 0.6 };

export function drawPlan(ctx: CanvasRenderingContext2D, model: DxfModel, view: PlanView, look: PlanLook): void {
  drawLayers(ctx, model, view, look);
  if (look.highlightLayer) drawHighlight(ctx, model, view, look, look.highlightLayer);
}

/** All of the drawing, without a highlight. */
export function drawLayers(ctx: CanvasRenderingContext2D, model: DxfModel, view: PlanView, look: PlanLook): void {
  for (const _ of drawInSteps(ctx, model, view, look));
}

/** The same in small steps, which tell how many lines they painted. Nobody else may draw there meanwhile. */
export function* drawInSteps(
  ctx: CanvasRenderingContext2D,
  model: DxfModel,
  view: PlanView,
  look: PlanLook,
): Generator<number> {
  ctx.fillStyle = look.background;
  ctx.fillRect(0, 0, view.width, view.height);
  const { roles, lineWidth = 1 } = look;
  const ofRole = new Map<LayerRole, PlanRun[]>(DRAW_ORDER.map((role) => [role, []]));
  for (const run of shownRuns(model, look)) ofRole.get(roles.get(run.layer) ?? "ignore")?.push(run);
  const brush = new PatchBrush(ctx, view);
  for (const [role, runs] of ofRole) {
    const width = (LINE_WEIGHT[role] ?? 1) * lineWidth;
    for (const run of runs) yield* drawRun(ctx, brush, run, layerColor(model, run.layer, look), width, look);
  }
  brush.lift();
}

/** That layer once more, over everything: a hidden one stays hidden. */
export function drawHighlight(
  ctx: CanvasRenderingContext2D,
  model: DxfModel,
  view: PlanView,
  look: PlanLook,
  layer: string,
): void {
  const brush = new PatchBrush(ctx, view);
  for (const run of shownRuns(model, look)) {
    if (run.layer !== layer) continue;
    for (const _ of drawRun(ctx, brush, run, "#ff4fa3", 2.2 * (look.lineWidth ?? 1), look));
  }
  brush.lift();
}

/** Layers of one role share their colour, so that the order among them can't be seen, unless they have their own. */
const orderOf = ({ colorMode }: PlanLook): RunOrder => (colorMode === "role" ? "layers" : "drawn");

const runsOf = (model: DxfModel, look: PlanLook) => planRuns(model, orderOf(look));

/** Works until then on what drawing needs; answers whether it is there. */
export const prepareToDraw = (model: DxfModel, look: PlanLook, until: number): boolean =>
  prepareRuns(model, orderOf(look), until);

function shownRuns(model: DxfModel, look: PlanLook): PlanRun[] {
  const hidden = hiddenIn(model, look);
  return runsOf(model, look).filter(({ layer }) => !hidden.has(layer));
}

export const hiddenIn = (model: DxfModel, { hiddenLayers, roles }: Pick<PlanLook, "hiddenLayers" | "roles">) =>
  hiddenLayers ?? unseenLayers(model, roles);

function* drawRun(
  ctx: CanvasRenderingContext2D,
  brush: PatchBrush,
  { box, areas, lines, texts }: PlanRun,
  color: string,
  width: number,
  { showTexts, hidesText }: Pick<PlanLook, "showTexts" | "hidesText">,
): Generator<number> {
  ctx.strokeStyle = color;
  ctx.fillStyle = color;
  if (box && brush.sees(box)) {
    for (const some of slices(areas, 50)) {
      ctx.globalAlpha = 0.25;
      const count = brush.fill(some);
      ctx.globalAlpha = 1;
      yield LINES_OF_AREA * count;
    }
    for (const patch of lines) yield brush.stroke([patch], width);
  }
  if (!showTexts) return;
  const shown = hidesText ? texts.filter((text) => !hidesText(text)) : texts;
  for (const some of slices(shown, 50)) yield LINES_OF_TEXT * some.filter((text) => drawText(ctx, brush, text)).length;
}

/** Pixels: smaller texts can't be read, larger ones cover the plan. */
const SMALLEST_TEXT = 7;
const LARGEST_TEXT = 28;

/** Answers whether it is in sight. */
function drawText(
  ctx: CanvasRenderingContext2D,
  brush: PatchBrush,
  { text, position, height, rotation, align }: TextEntity,
): boolean {
  const { view } = brush;
  const size = Math.min(LARGEST_TEXT, Math.max(SMALLEST_TEXT, height * view.scale));
  const [x, y] = toPx(view, position);
  const reach = size * (text.length + 1);
  if (x < -reach || y < -reach || x > view.width + reach || y > view.height + reach) return false;
  ctx.font = `${size}px sans-serif`;
  ctx.textAlign = align ?? "left";
  brush.turn(x, y, -rotation);
  text.split("\n").forEach((line, i) => {
    ctx.fillText(line, 0, 1.4 * i * size);
  });
  ctx.textAlign = "left";
  return true;
}

/** About as many lines as can be painted anew for every frame. */
export const MOST_LINES = 15_000;
/** As long as one of them takes, so many lines are painted. */
const LINES_OF_TEXT = 30;
const LINES_OF_AREA = 10;

/** Too much for a zoom that paints it anew at every step. */
export function isLargeInSight(model: DxfModel, view: PlanView, look: PlanLook): boolean {
  const sight = sightOf(view);
  let lines = 0;
  for (const { lines: patches, texts } of shownRuns(model, look)) {
    for (const { box, pieces } of patches) if (boxesMeet(box, sight)) lines += pieces;
    if (look.showTexts) for (const { position } of texts) if (isInBox(position, sight)) lines += LINES_OF_TEXT;
    if (lines > MOST_LINES) return true;
  }
  return false;
}

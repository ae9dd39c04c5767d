import type { DxfModel, TextEntity } from "../../shared/dxf/model";
import type { LayerRole } from "../../shared/interpretation/layerRoles";
import { fillPatches, strokePatches } from "./patches";
import { type PlanRun, planRuns } from "./planRuns";
import { type ColorChoice, layerColor } from "./roleColors";
import { type PlanView, toPx } from "./view";

export interface PlanLook extends ColorChoice {
  showTexts: boolean;
  /** Pixels. */
  lineWidth?: number;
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
const HIGHLIGHT = { color: "#ff4fa3", weight: 2.2 };

export function drawPlan(ctx: CanvasRenderingContext2D, model: DxfModel, view: PlanView, look: PlanLook): void {
  ctx.fillStyle = look.background;
  ctx.fillRect(0, 0, view.width, view.height);
  ctx.lineCap = "round";
  ctx.lineJoin = "round";
  const { roles, hiddenLayers, highlightLayer, lineWidth = 1 } = look;
  const ofRole = new Map<LayerRole, PlanRun[]>(DRAW_ORDER.map((role) => [role, []]));
  // Layers of one role share their colour, unless they have their own.
  for (const run of planRuns(model, look.colorMode === "role" ? "layers" : "drawn")) {
    if (!hiddenLayers?.has(run.layer)) ofRole.get(roles.get(run.layer) ?? "ignore")?.push(run);
  }
  for (const [role, runs] of ofRole) {
    for (const run of runs) {
      const isHighlit = run.layer === highlightLayer;
      const color = isHighlit ? HIGHLIGHT.color : layerColor(model, run.layer, look);
      const weight = isHighlit ? HIGHLIGHT.weight : (LINE_WEIGHT[role] ?? 1);
      drawRun(ctx, run, view, color, weight * lineWidth, look.showTexts);
    }
  }
}

function drawRun(
  ctx: CanvasRenderingContext2D,
  { areas, lines, texts }: PlanRun,
  view: PlanView,
  color: string,
  width: number,
  showTexts: boolean,
): void {
  ctx.strokeStyle = color;
  ctx.fillStyle = color;
  ctx.globalAlpha = 0.25;
  fillPatches(ctx, view, areas);
  ctx.globalAlpha = 1;
  strokePatches(ctx, view, lines, width);
  if (showTexts) for (const text of texts) drawText(ctx, text, view);
}

/** Pixels: smaller texts can't be read, larger ones cover the plan. */
const SMALLEST_TEXT = 7;
const LARGEST_TEXT = 28;

function drawText(
  ctx: CanvasRenderingContext2D,
  { text, position, height, rotation }: TextEntity,
  view: PlanView,
): void {
  const size = Math.min(LARGEST_TEXT, Math.max(SMALLEST_TEXT, height * view.scale));
  const [x, y] = toPx(view, position);
  const reach = size * (text.length + 1);
  if (x < -reach || y < -reach || x > view.width + reach || y > view.height + reach) return;
  ctx.font = `${size}px sans-serif`;
  ctx.save();
  ctx.translate(x, y);
  ctx.rotate(-rotation);
  ctx.fillText(text, 0, 0);
  ctx.restore();
}

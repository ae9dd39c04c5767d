import { useShallow } from "zustand/react/shallow";
import { creditsFromUsd } from "../../shared/billing/credits";
import { claudeCostUsd, estimateImageUsd } from "../../shared/billing/pricing";
import { useBilling } from "./billingStore";

export interface CostEstimate {
  usd: number;
  credits: number;
}

export const ZERO: CostEstimate = { usd: 0, credits: 0 };

/** Tokens of one picture. */
const PICTURE_TOKENS = { render: 2100, plan: 2400, sheet: 4800 };
/** Models before these saw every picture small. */
const OLD_PICTURE_TOKENS = 1600;
const OLD_VISION = /claude-(3|opus-4-[0-6]|sonnet-4|haiku-4)/;
const EXTRA_CHARS_PER_TOKEN = 1.5;

interface Shape {
  textTokens: number;
  /** How many pictures are sent, and of which kind. */
  images: number;
  picture: keyof typeof PICTURE_TOKENS;
  outputTokens: number;
  /** Goes to the model that reads drawings. */
  strong?: true;
}

const shape = (textTokens: number, images: number, picture: Shape["picture"], outputTokens: number): Shape => ({
  textTokens,
  images,
  picture,
  outputTokens,
});
const strong = (...tokens: Parameters<typeof shape>): Shape => ({ ...shape(...tokens), strong: true });

/** What a typical call of each kind sends and gets back. */
const SHAPES = {
  test: shape(40, 0, "render", 20),
  critiqueAi: shape(11500, 3, "render", 2500),
  imagePrompt: shape(8000, 4, "render", 1300),
  extractSheet: shape(2100, 1, "render", 3200),
  tracePlan: strong(2300, 1, "sheet", 8000),
  reviewWalls: strong(2300, 2, "sheet", 4500),
  checkPlan: strong(3300, 2, "sheet", 7000),
  nameFurniture: strong(2800, 2, "sheet", 1500),
  furnishRooms: strong(2900, 1, "sheet", 8000),
  critiqueRender: shape(11100, 1, "render", 2500),
  artDirect: shape(13400, 0, "render", 3200),
  chat: shape(20000, 0, "render", 800),
  interpret: strong(7000, 1, "plan", 3500),
  bimCheck: shape(5700, 2, "plan", 3500),
  analyseSite: shape(2600, 0, "render", 2500),
  studyFolder: strong(3900, 0, "sheet", 5500),
  mapSheets: strong(3000, 1, "sheet", 2200),
  readSite: strong(2000, 1, "sheet", 1800),
  fitElevations: strong(3900, 0, "sheet", 6000),
} satisfies Record<string, Shape>;

export type CallKind = keyof typeof SHAPES;

interface Extra {
  /** More pictures than usual. */
  images?: number;
  /** More text than usual. */
  textChars?: number;
  /** In place of the usual ones. */
  outputTokens?: number;
  /** In place of the chosen one. */
  model?: string;
}

/** Of the sheet that keeps the pictures of a house alike. */
const SHEET_OUTPUT = { room: 3200, facades: 500 };
/** Of one round of the elevation fit, by effort. */
const FIT_OUTPUT = new Map([
  ["low", 2500],
  ["medium", 4500],
  ["high", 7000],
  ["xhigh", 14000],
  ["max", 24000],
]);
const USUAL_CAP = 8192;

export function estimateTokens(kind: CallKind, model: string, extra: Extra = {}): { input: number; output: number } {
  const { textTokens, images, picture, outputTokens } = SHAPES[kind];
  const perPicture = OLD_VISION.test(model) ? OLD_PICTURE_TOKENS : PICTURE_TOKENS[picture];
  const extraText = Math.ceil((extra.textChars ?? 0) / EXTRA_CHARS_PER_TOKEN);
  return {
    input: textTokens + extraText + (images + (extra.images ?? 0)) * perPicture,
    output: extra.outputTokens ?? outputTokens,
  };
}

/** One call of Claude, at the prices and with the models of now. */
export function estimateAction(kind: CallKind, extra: Extra = {}): CostEstimate {
  const { pricing, interpretModel, model: general } = useBilling.getState();
  const { strong: reads }: Shape = SHAPES[kind];
  const model = extra.model ?? (reads ? interpretModel : general);
  const { input, output } = estimateTokens(kind, model, extra);
  return toEstimate(claudeCostUsd(pricing, model, { input_tokens: input, output_tokens: output }));
}

export const estimateSheet = (interior: boolean): CostEstimate =>
  estimateAction("extractSheet", { outputTokens: interior ? SHEET_OUTPUT.room : SHEET_OUTPUT.facades });

interface FitOptions {
  pictures: number;
  rounds: number;
  effort?: string;
  model?: string;
}

export function estimateFit({ pictures, rounds, effort = "high", model }: FitOptions): CostEstimate {
  const cap = useBilling.getState().maxTokensCap ?? USUAL_CAP;
  const outputTokens = Math.min(cap, FIT_OUTPUT.get(effort) ?? 7000);
  const round = estimateAction("fitElevations", { images: Math.max(1, pictures), model, outputTokens });
  return scaleEstimate(round, Math.max(1, rounds));
}

interface GenerateOptions {
  inputImages?: number;
  /** A second pass over a finished image. */
  refine?: boolean;
  model?: string;
  quality?: string;
}

const IMAGE_PROMPT_CHARS = 1500;

export function estimateGenerate({ inputImages, refine, model, quality }: GenerateOptions = {}): CostEstimate {
  const { pricing, imageModel, imageQuality } = useBilling.getState();
  const images = inputImages ?? (refine ? 1 : 6);
  return toEstimate(
    estimateImageUsd(pricing, model ?? imageModel, quality ?? imageQuality, images, IMAGE_PROMPT_CHARS),
  );
}

interface AiFlowOptions {
  /** Images of any other one cost nothing here. */
  backend: string;
  critique: boolean;
  autoFix: boolean;
  inputImages?: number;
  sheet?: "room" | "facades" | null;
}

/** One camera's way to its AI image. */
export function estimateAiFlow({ backend, critique, autoFix, inputImages, sheet }: AiFlowOptions): CostEstimate {
  const once = addEstimates(
    estimateAction("imagePrompt"),
    backend === "openai" ? estimateGenerate({ inputImages }) : ZERO,
    critique ? estimateAction("critiqueAi") : ZERO,
  );
  // Every second image is made twice.
  const retry = autoFix && critique ? scaleEstimate(once, 0.5) : ZERO;
  return addEstimates(once, retry, sheet ? estimateSheet(sheet === "room") : ZERO);
}

export const toEstimate = (usd: number): CostEstimate => ({
  usd,
  credits: creditsFromUsd(usd, useBilling.getState().pricing.usdToEur),
});

export const addEstimates = (...estimates: CostEstimate[]): CostEstimate => ({
  usd: estimates.reduce((sum, { usd }) => sum + usd, 0),
  credits: estimates.reduce((sum, { credits }) => sum + credits, 0),
});

export const scaleEstimate = ({ usd, credits }: CostEstimate, factor: number): CostEstimate => ({
  usd: usd * factor,
  credits: Math.ceil(credits * factor),
});

export const formatCost = ({ credits }: CostEstimate): string => `≈ ${Math.round(credits).toLocaleString("el-GR")} cr.`;

/** Only a balance that is known can be too little. */
export function cannotAfford({ credits }: CostEstimate): boolean {
  const { mode, balance } = useBilling.getState();
  return mode === "trelvix" && balance !== null && balance < credits;
}

/** An estimate that follows models and prices; its screen is drawn anew only when the estimate itself changes. */
export const useEstimate = (estimate: () => CostEstimate): CostEstimate => useBilling(useShallow(estimate));

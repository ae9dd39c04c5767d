import type { AiSettings } from "../../../shared/project/project";
import type { CameraType } from "../../../shared/scene/camera";
import {
  addEstimates,
  type CostEstimate,
  estimateAction,
  estimateAiFlow,
  estimateGenerate,
  estimateSheet,
  ZERO,
} from "../../account/estimates";

/** What the stage's estimates hang on. */
export interface Asked {
  ai: Pick<AiSettings, "autoFix" | "autoSheets" | "useConsistency">;
  /** Enabled ones. */
  references: number;
  type: CameraType;
}

/** More references aren't sent. */
const MOST_REFERENCES = 4;

const picturesOf = ({ ai, references }: Asked): number =>
  // Render, depth and lines; the references; earlier images; the markers.
  3 + Math.min(MOST_REFERENCES, references) + (ai.useConsistency === false ? 0 : 5) + 1;

export const promptCost = ({ references }: Asked): CostEstimate =>
  estimateAction("imagePrompt", { images: Math.min(MOST_REFERENCES, references) });

export const critiqueCost = (): CostEstimate => estimateAction("critiqueAi");

const sheetCost = ({ ai, type }: Asked): CostEstimate =>
  ai.autoSheets === false ? ZERO : estimateSheet(type === "interior");

/** With the check and the sheet that follow by themselves. */
export const imageCost = (asked: Asked): CostEstimate =>
  addEstimates(
    estimateGenerate({ inputImages: picturesOf(asked) }),
    asked.ai.autoFix === false ? ZERO : critiqueCost(),
    sheetCost(asked),
  );

export const improvementCost = (asked: Asked): CostEstimate => addEstimates(promptCost(asked), imageCost(asked));

export const correctionCost = (asked: Asked): CostEstimate =>
  addEstimates(promptCost(asked), estimateGenerate({ refine: true, inputImages: 4 }), sheetCost(asked));

export const refineCost = (): CostEstimate => estimateGenerate({ refine: true, inputImages: 3 });

/** One image of each camera. A batch has every image judged. */
export const batchCost = (asked: Omit<Asked, "type">, types: readonly CameraType[]): CostEstimate =>
  addEstimates(
    ...types.map((type) =>
      estimateAiFlow({
        backend: "openai",
        critique: true,
        autoFix: asked.ai.autoFix !== false,
        inputImages: picturesOf({ ...asked, type }),
        sheet: asked.ai.autoSheets === false ? null : type === "interior" ? "room" : "facades",
      }),
    ),
  );

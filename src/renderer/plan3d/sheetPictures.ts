import type { Point } from "../../shared/geometry/vector";
import type { Plan3DSheet } from "../../shared/plan3d/types";
import { visionDim } from "../account/visionDim";
import { base64Of } from "../lib/dataUrl";
import { painted } from "../lib/painted";
import { rasterSheet, type SheetRasterOptions } from "../plan2d/aiSheet/rasterSheet";
import { viewBox } from "./sheetCache";

/** The sheet around some of its places, in local metres, over a grid of metres: as it is drawn. */
export async function planPicture(sheet: Pick<Plan3DSheet, "src" | "toMeters">, around: readonly Point[]) {
  const picture = await pictureTaker(sheet, around);
  const { dataUrl, stepM = 1 } = picture({ texts: true });
  return { imageBase64: base64Of(dataUrl), gridStepM: stepM };
}

/** The same, and once more with numbered things over it. */
export async function numberedPictures(
  sheet: Pick<Plan3DSheet, "src" | "toMeters">,
  around: readonly Point[],
  numbered: Pick<SheetRasterOptions, "bars" | "marks" | "model">,
) {
  const picture = await pictureTaker(sheet, around);
  const plan = picture({ texts: true });
  // The window stands still for one picture at most.
  await painted();
  const { dataUrl, stepM = 1 } = picture({ ...numbered, texts: false, mono: true });
  return { planImageBase64: base64Of(plan.dataUrl), imageBase64: base64Of(dataUrl), gridStepM: stepM };
}

async function pictureTaker({ src, toMeters }: Pick<Plan3DSheet, "src" | "toMeters">, around: readonly Point[]) {
  const maxDim = await visionDim();
  await painted();
  const view = { maxDim, grid: { toMeters }, window: viewBox(src, toMeters, around) };
  return (options: Partial<SheetRasterOptions>) => rasterSheet(src, { ...view, ...options });
}

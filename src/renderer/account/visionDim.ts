import { VISION_PX } from "../../shared/ai/limits";
import { reloadAccount, useAccount } from "./account";

/** Pixels that models with weaker eyes see of a picture's long side. */
const OLD_VISION_PX = 1568;
const WEAK_EYES = /claude-3|claude-sonnet-4|claude-haiku-4|claude-opus-4-[0-6]|^mock/;

/** How large a drawing may be that the chosen model reads by sight: its long side in pixels. */
export async function visionDim(): Promise<number> {
  const settings = useAccount.getState().settings ?? (await reloadAccount().catch(() => null));
  const model = settings?.interpretModel;
  return model && !WEAK_EYES.test(model) ? VISION_PX : OLD_VISION_PX;
}

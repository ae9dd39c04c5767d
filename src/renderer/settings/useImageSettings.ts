/*
 * Holds the image settings for a component: the first read, a later `read` and each `change` all
 * end in `take`, which keeps the host's answer and tells the billing store its model and quality.
 */
import { useCallback, useEffect, useState } from "react";
import type { ImageSettings } from "../../shared/ai/images";
import { messageOf } from "../../shared/text/messageOf";
import { setImageBilling } from "../account/billingStore";

type Patch = Partial<Pick<ImageSettings, "openaiModel" | "openaiQuality">>;

/** Of the AI's images: null until they are known; the estimates follow them. Each change is stored at once. */
export function useImageSettings(say: (failure: string | null) => void) {
  const [settings, setSettings] = useState<ImageSettings | null>(null);
  const take = useCallback((next: ImageSettings) => {
    setSettings(next);
    setImageBilling(next.openaiModel, next.openaiQuality);
  }, []);
  const read = useCallback(() => window.tirva.image.getSettings().then(take), [take]);
  useEffect(() => {
    // A failed first read is silent and leaves null; whoever calls the returned `read` gets the
    // rejection.
    read().catch(() => undefined);
  }, [read]);
  const change = async (patch: Patch) => {
    say(null);
    try {
      // What the host answers is shown, not the patch, so a refused change leaves the old
      // settings.
      take(await window.tirva.image.setSettings(patch));
    } catch (error) {
      say(messageOf(error));
    }
  };
  return [settings, read, change] as const;
}

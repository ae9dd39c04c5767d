import type { ImageSettings } from "../../shared/ai/images";
import type { Account } from "../account/account";
import type { Settings } from "../settings/settings";

export const OPENAI_DEFAULT_MODEL = "gpt-image-2.6-sunburst";
/** What earlier versions chose by themselves, and then kept as if the user had. */
const OLD_DEFAULT_MODEL = "gpt-image-2.5-sunburst";
const DEFAULT_QUALITY = "medium";

type Session = Pick<Account, "accountToken">;
type ImageChoices = Partial<Pick<ImageSettings, "openaiModel" | "openaiQuality">>;

export function getImageSettings(settings: Settings, { accountToken }: Session): ImageSettings {
  const { openaiModel, openaiQuality } = withNewDefault(settings);
  const loggedIn = accountToken() !== null;
  return {
    backend: "openai",
    hasOpenaiKey: loggedIn,
    openaiKeyHint: loggedIn ? "μέσω λογαριασμού Trelvix" : "χωρίς σύνδεση Trelvix",
    openaiModel: openaiModel || OPENAI_DEFAULT_MODEL,
    openaiQuality: openaiQuality || DEFAULT_QUALITY,
  };
}

/** An empty value brings the default back. */
export function setImageSettings(settings: Settings, session: Session, patch: ImageChoices): ImageSettings {
  const { openaiModel, openaiQuality } = patch;
  settings.setImagePrefs({
    ...("openaiModel" in patch && { openaiModel: openaiModel?.trim() }),
    ...("openaiQuality" in patch && { openaiQuality }),
  });
  return getImageSettings(settings, session);
}

/** Moves a choice that nobody made to the new default, once; who then chooses the old model keeps it. */
function withNewDefault(settings: Settings) {
  const stored = settings.getImagePrefs();
  if (stored.modelDefault === OPENAI_DEFAULT_MODEL) return stored;
  const isOldDefault = stored.openaiModel === OLD_DEFAULT_MODEL;
  const moved = { modelDefault: OPENAI_DEFAULT_MODEL, ...(isOldDefault && { openaiModel: null }) };
  try {
    return settings.setImagePrefs(moved);
  } catch {
    // Reading must not fail because the disk is full; the next one tries again.
    return isOldDefault ? { ...stored, openaiModel: "" } : stored;
  }
}

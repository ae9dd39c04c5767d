import { EFFORT_ORDER, type Effort } from "../../shared/ai/effort";
import { readPreferences, usePreferences } from "./preferences";

/** How a model is fitted to its elevation drawings. */
export interface FitSettings {
  model: string;
  effort: Effort;
  /** At most; from 1 to 5. */
  rounds: number;
}

export const DEFAULT_FIT_SETTINGS: Readonly<FitSettings> = { model: "claude-opus-5-5", effort: "xhigh", rounds: 3 };

/** By what was last read of the preferences. */
export function fitSettingsNow(): FitSettings {
  const { fitModel, fitEffort, fitRounds } = usePreferences.getState().prefs;
  const rounds = Number.parseInt(fitRounds ?? "", 10) || DEFAULT_FIT_SETTINGS.rounds;
  return {
    model: fitModel || DEFAULT_FIT_SETTINGS.model,
    effort: EFFORT_ORDER.find((effort) => effort === fitEffort) ?? DEFAULT_FIT_SETTINGS.effort,
    rounds: Math.min(5, Math.max(1, rounds)),
  };
}

export async function loadFitSettings(): Promise<FitSettings> {
  await readPreferences();
  return fitSettingsNow();
}

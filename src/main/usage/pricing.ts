import type { PriceTable } from "../../shared/channels/records";
import { isRecord } from "../../shared/isRecord";
import type { Settings } from "../settings/settings";

const DEFAULT_PRICING: PriceTable = {
  tokens: {
    "claude-opus": { input: 15, output: 75 },
    "claude-sonnet": { input: 3, output: 15 },
    "claude-haiku": { input: 0.8, output: 4 },
  },
  openaiImage: { low: 0.015, medium: 0.06, high: 0.25, auto: 0.06 },
};

/** The defaults with the stored entries laid over them; new ones come last. */
export function getPricing(settings: Settings): PriceTable {
  const stored = storedTable(settings.getPrefs().pricing);
  return {
    tokens: { ...DEFAULT_PRICING.tokens, ...stored.tokens },
    openaiImage: { ...DEFAULT_PRICING.openaiImage, ...stored.openaiImage },
  };
}

/** Without a table the defaults count again. */
export function setPricing(settings: Settings, table?: PriceTable): void {
  settings.setPrefs({ pricing: table ? JSON.stringify(table) : null });
}

function storedTable(text: string | undefined): Partial<PriceTable> {
  try {
    const table: unknown = JSON.parse(text ?? "");
    return isRecord(table) ? table : {};
  } catch {
    return {};
  }
}

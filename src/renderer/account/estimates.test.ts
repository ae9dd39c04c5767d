/*
 * Pins the estimates to exact credits and checks how the billing store takes over settings and
 * charges. Estimates read their models, prices and token ceiling from that store, so a test
 * changes them by applying settings and then estimates again. A changed default price or token
 * count in the shared code shows up here as another number.
 */
import { beforeEach, expect, it, vi } from "vitest";
import type { ChargeEvent, ClaudeSettings } from "../../shared/channels/records";
import { applySettingsToBilling, isLow, startBilling, useBilling } from "./billingStore";
import {
  cannotAfford,
  estimateAction,
  estimateAiFlow,
  estimateFit,
  estimateGenerate,
  estimateSheet,
  estimateTokens,
  formatCost,
} from "./estimates";

// The store is shared by the whole module: without this, the models and prices of one test would
// leak into the next.
beforeEach(() => useBilling.setState(useBilling.getInitialState()));

/**
 * The two models differ, unlike in the initial state, so a test can tell which one a call was
 * priced with.
 */
const settings = (account: Partial<ClaudeSettings["account"]>): ClaudeSettings => ({
  model: "claude-sonnet-5-5",
  interpretModel: "claude-opus-5-5",
  hasKey: true,
  keyHint: "",
  engine: "webgl",
  account: { connected: true, message: "", ...account },
});

// The flows add up from the rows above. Interior: 19 + 49 + 25 = 93, half again for retries is
// 46.5 and rounds up to 47, and the room's sheet adds 17, which makes 157. With the facades' sheet
// of 6 it is 146. Rounds of the fit multiply: 3 × 43 = 129.
it.each([
  ["an image's prompt", () => estimateAction("imagePrompt"), 19],
  ["its critique", () => estimateAction("critiqueAi"), 25],
  ["a message", () => estimateAction("chat"), 20],
  ["the reading of a plan", () => estimateAction("interpret"), 22],
  ["a room's sheet", () => estimateSheet(true), 17],
  ["the facades' sheet", () => estimateSheet(false), 6],
  ["an image from nine others", () => estimateGenerate({ inputImages: 9 }), 49],
  [
    "an interior camera's whole way",
    () => estimateAiFlow({ backend: "openai", critique: true, autoFix: true, inputImages: 9, sheet: "room" }),
    157,
  ],
  [
    "an exterior camera's",
    () => estimateAiFlow({ backend: "openai", critique: true, autoFix: true, inputImages: 9, sheet: "facades" }),
    146,
  ],
  ["one round of the fit", () => estimateFit({ pictures: 3, rounds: 1 }), 43],
  ["three rounds", () => estimateFit({ pictures: 3, rounds: 3 }), 129],
])("estimates %s", (_, estimate, credits) => {
  expect(estimate().credits).toBe(credits);
});

it("reads drawings with the strong model, below the server's ceiling", () => {
  const cheap = estimateAction("interpret").usd;
  applySettingsToBilling(settings({ maxTokensCap: 4000 }));
  // Both models count pictures alike, so the tokens stay the same and the doubling comes from the
  // price alone.
  expect(estimateAction("interpret").usd).toBeCloseTo(cheap * 2, 9);
  // "max" would allow 24000 tokens of output; the ceiling of 4000 cuts that down.
  expect(estimateFit({ pictures: 1, rounds: 1, effort: "max" })).toEqual(
    estimateAction("fitElevations", { images: 1, outputTokens: 4000 }),
  );
});

it("counts a picture small on older models", () => {
  expect(estimateTokens("imagePrompt", "claude-sonnet-4-5").input).toBe(8000 + 4 * 1600);
  expect(estimateTokens("imagePrompt", "claude-opus-4-7").input).toBe(8000 + 4 * 2100);
});

it("follows the account: its prices only when whole, its balance until the logout", () => {
  const { pricing } = useBilling.getState();
  // `fallbackImage` is missing, so the whole table is refused and the earlier prices stay.
  applySettingsToBilling(
    settings({ credits: { balance: 50 }, pricing: { claude: {}, image: {}, fallbackClaude: {} } }),
  );
  expect(useBilling.getState()).toMatchObject({ mode: "trelvix", balance: 50, pricing });
  expect(cannotAfford({ usd: 0, credits: 51 })).toBe(true);
  expect(isLow(50)).toBe(true);

  const own = { claude: {}, image: {}, fallbackClaude: { input: 1, output: 1 }, fallbackImage: pricing.fallbackImage };
  applySettingsToBilling(settings({ pricing: own }));
  // These settings bring no credits, so the 50 stays. The table is whole though it lacks
  // `usdToEur`, which is filled in from the defaults.
  expect(useBilling.getState()).toMatchObject({ balance: 50, pricing: { claude: {}, usdToEur: 1 } });

  applySettingsToBilling(settings({ connected: false }));
  // A logout clears the balance but keeps the last prices, so estimates can still be shown.
  expect(useBilling.getState()).toMatchObject({ mode: "none", balance: null, pricing: { claude: {} } });
  expect(cannotAfford({ usd: 0, credits: 51 })).toBe(false);
  expect(isLow(null)).toBe(false);
});

it("adds up what is charged, once however often it is started", () => {
  const listeners: ((charge: ChargeEvent) => void)[] = [];
  vi.stubGlobal("window", { tirva: { account: { onCharge: (listener: never) => listeners.push(listener) } } });
  startBilling();
  startBilling();
  // A second subscription would make this 24 credits and 2 calls.
  for (const tell of listeners) tell({ charged: 12, balance: 988 });
  expect(useBilling.getState()).toMatchObject({ balance: 988, sessionCharged: 12, sessionCalls: 1 });
  vi.unstubAllGlobals();
});

it("writes a cost as Greeks write numbers", () => {
  expect(formatCost({ usd: 0, credits: 1234 })).toBe("≈ 1.234 cr.");
});

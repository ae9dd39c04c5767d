import { expect, it } from "vitest";
import type { PriceTable } from "../../shared/channels/records";
import { temporaryFolder } from "../fixtures/folder";
import { fakeShell } from "../fixtures/shell";
import { openSettings } from "../settings/settings";
import { usageHandlers } from "./usageHandlers";

async function start(tokens: Record<string, [input: number, output: number]>, images: Record<string, number> = {}) {
  const settings = await openSettings(temporaryFolder(), fakeShell().shell);
  const counts = Object.entries(tokens).map(([model, [input, output]]) => [model, { input, output, calls: 1 }]);
  const used = { models: Object.fromEntries(counts), images };
  const counters = {
    tokenUsage: () => used.models,
    resetTokenUsage: () => void Object.assign(used, { models: {} }),
    imageUsage: () => used.images,
    resetImageUsage: () => void Object.assign(used, { images: {} }),
  };
  return { settings, usage: usageHandlers(settings, counters) };
}

it.each([
  [{ "claude-sonnet-5-5": [1e6, 1e5] }, {}, 4.5],
  [{ "some-model": [1e6, 1e6] }, {}, 18],
  [{}, { "high:1536x1024": 2, "unheard-of:1024x1024": 1, "low:": 1 }, 0.825],
] as const)("prices %o and images %o", async (tokens, images, usd) => {
  const { usage } = await start(tokens as never, images);
  expect(await usage["usage:get"]()).toMatchObject({ calls: Object.keys(tokens).length, estimatedUsd: usd });
  await usage["usage:reset"]();
  expect(await usage["usage:get"]()).toMatchObject({ calls: 0, estimatedUsd: 0, images: { openai: {} } });
});

it("lays the user's prices over the defaults, which are tried first", async () => {
  const { settings, usage } = await start({ "claude-opus-5-5": [1e6, 0], "mine-1": [1e6, 0] });
  const tokens = { "claude-opus-5": { input: 99, output: 0 }, mine: { input: 1, output: 0 } };
  await usage["usage:setPricing"]({ tokens, openaiImage: {} });
  const { estimatedUsd, pricing } = await usage["usage:get"]();
  expect(estimatedUsd).toBe(16);
  expect(Object.keys(pricing.tokens)).toEqual([
    ...["claude-opus", "claude-sonnet", "claude-haiku"],
    ...["claude-opus-5", "mine"],
  ]);
  settings.setPrefs({ pricing: "{" });
  expect((await usage["usage:get"]()).pricing.tokens).not.toHaveProperty("mine");
  await usage["usage:setPricing"](undefined as unknown as PriceTable);
  expect(settings.getPrefs()).toEqual({});
});

import { expect, it } from "vitest";
import { PACKS_LINE } from "./creditPacks";
import { creditsFromCents, creditsFromUsd } from "./credits";
import { claudeCostUsd, claudePrice, DEFAULT_BILLING_PRICING, estimateImageUsd, longestPrefix } from "./pricing";

const pricing = DEFAULT_BILLING_PRICING;

it.each([
  [0.75, 3],
  [0.1, 1],
  [0.250001, 2],
  [0, 0],
  [-5, 0],
  [Number.NaN, 0],
])("makes %d cents %d credits", (cents, credits) => {
  expect(creditsFromCents(cents)).toBe(credits);
});

it("prices a model by the longest beginning of its name", () => {
  expect(claudePrice(pricing, "claude-opus-5-5-20270101").input).toBe(4);
  expect(claudePrice(pricing, "claude-opus-4-1").input).toBe(5);
  expect(claudePrice(pricing, "constructor")).toBe(pricing.fallbackClaude);
  expect(longestPrefix({ ab: 1, a: 2 }, "abc")).toBe(1);
});

it.each([
  ["claude-sonnet-5-5", { input_tokens: 10_000, output_tokens: 1000 }, 0.03, 12],
  ["claude-haiku-5-5", { input_tokens: 150_000, output_tokens: 2000 }, 0.08, 32],
  ["claude-haiku-5-5", { cache_read_input_tokens: 1_000_000 }, 0.05, 20],
  ["claude-sonnet-5-5", { input_tokens: -10, output_tokens: 1000 }, 0.01, 4],
])("prices a call of %s with %j", (model, usage, usd, credits) => {
  const cost = claudeCostUsd(pricing, model, usage);
  expect(cost).toBeCloseTo(usd, 9);
  expect(creditsFromUsd(cost)).toBe(credits);
});

it("charges cached tokens by the input's price where the table says no other", () => {
  const own = { ...pricing, claude: { claude: { input: 4, output: 20 } } };
  expect(claudeCostUsd(own, "claude-x", { cache_read_input_tokens: 1e6 })).toBe(4);
  expect(claudeCostUsd(own, "claude-x", { cache_creation_input_tokens: 1e6 })).toBe(5);
});

it.each([
  ["medium", 6, 34],
  ["medium", 1, 10],
  ["sharpest", 6, 34],
])("prices an image of quality %s with %d input images", (quality, images, credits) => {
  const usd = estimateImageUsd(pricing, "gpt-image-2.6-sunburst", quality, images, 1500);
  expect(creditsFromUsd(usd)).toBe(credits);
});

it("lists the packs in one line", () => {
  expect(PACKS_LINE).toBe("5.000 credits 50 €, 12.000 credits 100 €, 50.000 credits 300 €");
});

import type { PriceTable, UsageTotals } from "../../shared/channels/records";

/** What the AI services were asked for in this run. */
export interface UsageCounters {
  tokenUsage(): UsageTotals["byModel"];
  resetTokenUsage(): void;
  /** "<quality>:<size>" → images made. */
  imageUsage(): Record<string, number>;
  resetImageUsage(): void;
}

const OTHER_MODEL = { input: 3, output: 15 };
const OTHER_QUALITY = 0.06;

export function usageTotals(counters: UsageCounters, pricing: PriceTable): UsageTotals {
  const byModel = counters.tokenUsage();
  const openai = { ...counters.imageUsage() };
  const tokenCosts = Object.entries(byModel).map(([model, { input, output }]) => {
    const [, price] = Object.entries(pricing.tokens).find(([key]) => model.startsWith(key)) ?? [null, OTHER_MODEL];
    return (input * price.input + output * price.output) / 1e6;
  });
  const imageCosts = Object.entries(openai).map(([key, count]) => count * imagePrice(pricing, key));
  return {
    calls: sum(Object.values(byModel).map(({ calls }) => calls)),
    byModel,
    images: { openai },
    estimatedUsd: Math.round(sum([...tokenCosts, ...imageCosts]) * 1000) / 1000,
    pricing,
  };
}

/** Anything but the small square costs half as much again. */
function imagePrice({ openaiImage }: PriceTable, key: string): number {
  const [quality, size] = key.split(":");
  const base = Object.hasOwn(openaiImage, quality) ? openaiImage[quality] : (openaiImage.medium ?? OTHER_QUALITY);
  return base * (size && size !== "1024x1024" ? 1.5 : 1);
}

const sum = (values: number[]): number => values.reduce((total, value) => total + value, 0);

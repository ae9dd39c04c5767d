/** A credit is a quarter of a euro cent. */
const CREDITS_PER_CENT = 4;

/** Whole credits, rounded up: whatever costs something costs at least one. */
export function creditsFromCents(cents: number): number {
  if (!(cents > 0)) return 0;
  // The product of 0.75 × 4 must stay 3 where it comes out a hair above.
  return Math.max(1, Math.ceil(cents * CREDITS_PER_CENT - 1e-9));
}

export const creditsFromUsd = (usd: number, usdToEur = 1): number => creditsFromCents(usd * usdToEur * 100);

import { create } from "zustand";
import { type BillingPricing, DEFAULT_BILLING_PRICING } from "../../shared/billing/pricing";
import type { ChargeEvent, ClaudeSettings, CreditsSummary } from "../../shared/channels/records";
import { isRecord } from "../../shared/isRecord";

export interface Billing {
  /** "trelvix" while an account is connected. */
  mode: "none" | "trelvix";
  /** Null while it isn't known. */
  balance: number | null;
  pricing: BillingPricing;
  /** Since the page started, as is `sessionCalls`. */
  sessionCharged: number;
  sessionCalls: number;
  lastCharge: ChargeEvent | null;
  model: string;
  /** Reads and checks drawings. */
  interpretModel: string;
  imageModel: string;
  imageQuality: string;
  /** The backend's ceiling on the tokens of an answer; null while it isn't known. */
  maxTokensCap: number | null;
}

/** What the estimates beside the buttons are made of. */
export const useBilling = create<Billing>()(() => ({
  mode: "none",
  balance: null,
  pricing: DEFAULT_BILLING_PRICING,
  sessionCharged: 0,
  sessionCalls: 0,
  lastCharge: null,
  model: "claude-sonnet-5-5",
  interpretModel: "claude-sonnet-5-5",
  imageModel: "gpt-image-2.6-sunburst",
  imageQuality: "medium",
  maxTokensCap: null,
}));

const LOW_BALANCE = 100;
/** A balance that nobody knows isn't low. */
export const isLow = (balance: number | null): boolean => balance !== null && balance < LOW_BALANCE;

export function applySettingsToBilling(settings: ClaudeSettings | null): void {
  if (!settings) return;
  const { account } = settings;
  useBilling.setState((billing) => {
    const model = settings.model || billing.model;
    const common = {
      model,
      interpretModel: settings.interpretModel || model,
      maxTokensCap: typeof account.maxTokensCap === "number" ? account.maxTokensCap : null,
    };
    if (!account.connected) return { ...common, mode: "none", balance: null };
    return {
      ...common,
      mode: "trelvix",
      balance: account.credits?.balance ?? billing.balance,
      pricing: pricingFrom(account.pricing) ?? billing.pricing,
    };
  });
}

/** Null unless the table is whole: a part of one would mix two price lists. */
function pricingFrom(received: unknown): BillingPricing | null {
  if (!isRecord(received)) return null;
  const { claude, image, fallbackClaude, fallbackImage } = received;
  const isWhole = [claude, image, fallbackClaude, fallbackImage].every(isRecord);
  return isWhole ? { ...DEFAULT_BILLING_PRICING, ...(received as Partial<BillingPricing>) } : null;
}

/** An empty value keeps the last one. */
export const setImageBilling = (model: string, quality: string): void =>
  useBilling.setState((billing) => ({
    imageModel: model || billing.imageModel,
    imageQuality: quality || billing.imageQuality,
  }));

let listening = false;

/** Follows what the backend charges, for the rest of the run. */
export function startBilling(): void {
  if (listening) return;
  listening = true;
  window.tirva.account.onCharge((charge) =>
    useBilling.setState((billing) => ({
      balance: charge.balance,
      lastCharge: charge,
      sessionCharged: billing.sessionCharged + charge.charged,
      sessionCalls: billing.sessionCalls + 1,
    })),
  );
}

/** What the account holds and did last; null when it can't be had, and the known balance stays then. */
export async function readCredits(): Promise<CreditsSummary | null> {
  const summary = await window.tirva.account.credits().catch(() => null);
  const balance = summary?.balance;
  // The user may have logged out meanwhile.
  if (typeof balance === "number" && useBilling.getState().mode === "trelvix") useBilling.setState({ balance });
  return summary;
}

export async function refreshBalance(): Promise<number | null> {
  if (useBilling.getState().mode !== "trelvix") return null;
  return (await readCredits())?.balance ?? null;
}

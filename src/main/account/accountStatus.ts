import type { AccountStatus } from "../../shared/channels/records";
import { greekNumber } from "../../shared/text/greekNumber";

/** From the backend's record of the account. */
export function connectedStatus(me: Partial<AccountStatus>): AccountStatus {
  const { email, plan, active, periodEnd, quota, credits, pricing, features, maxTokensCap } = me;
  const known = { email, plan, active, periodEnd, quota, credits, pricing, features };
  const cap = typeof maxTokensCap === "number" ? { maxTokensCap } : {};
  return { connected: true, ...known, ...cap, message: messageOf(me) };
}

function messageOf({ credits, active, plan }: Partial<AccountStatus>): string {
  const balance = credits?.balance;
  if (typeof balance !== "number") return active ? `Συνδρομή ${plan} ενεργή` : "Η συνδρομή δεν είναι ενεργή";
  if (balance > 0) return `Υπόλοιπο ${greekNumber(balance)} credits`;
  return "Δεν υπάρχουν credits — αγόρασε πακέτο (Ρυθμίσεις → Credits)";
}

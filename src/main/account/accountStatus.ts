/*
 * Turns the backend's loosely typed records into the account status and credit summary that
 * screens show. Fields with a check are dropped when they have the wrong type, credits are cleaned
 * by their own table, and the status sentence is derived last, from the cleaned values.
 */
import type { AccountStatus, CreditsEntry, CreditsSummary } from "../../shared/channels/records";
import { isNumber, isText, listOf, maybe, recordOf, soundFields } from "../../shared/checks";
import { isRecord } from "../../shared/isRecord";
import { greekNumber } from "../../shared/text/greekNumber";

/** From the backend's record of the account. */
export function connectedStatus(told: Record<string, unknown>): AccountStatus {
  // The cleaned credits come after the spread so that they replace the raw ones of the same name.
  const me = { ...soundFields<AccountStatus>(told, ABOUT_ACCOUNT), credits: creditsIn(told.credits) };
  const { email, plan, active, periodEnd, quota, credits, pricing, features, maxTokensCap } = me;
  const known = { email, plan, active, periodEnd, quota, credits, pricing, features };
  // The key is left out altogether, not set to undefined, unless the cap is a number.
  const cap = typeof maxTokensCap === "number" ? { maxTokensCap } : {};
  return { connected: true, ...known, ...cap, message: messageOf(me) };
}

/** Screens show these as they come: the server's address may be wrong, and is mended on one of them. */
const ABOUT_ACCOUNT = { email: maybe(isText), plan: maybe(isText), periodEnd: maybe(isText) };

const isEntry = recordOf<CreditsEntry>({ at: isText, credits: isNumber, type: isText, note: maybe(isText) });
const isAmount = maybe(isNumber);
const ABOUT_CREDITS = {
  balance: isAmount,
  purchased: isAmount,
  charged: isAmount,
  held: isAmount,
  expiresAt: maybe(isText),
  history: maybe(listOf(isEntry)),
};

/**
 * A record whose checked fields are all wrong gives an empty summary; undefined means that there
 * was no record at all.
 */
export const creditsIn = (told: unknown): CreditsSummary | undefined =>
  isRecord(told) ? soundFields<CreditsSummary>(told, ABOUT_CREDITS) : undefined;

function messageOf({ credits, active, plan }: Partial<AccountStatus>): string {
  const balance = credits?.balance;
  // Zero is a number and so falls through to the advice to buy, as does a negative balance; only a
  // missing balance is described by the subscription.
  if (typeof balance !== "number") return active ? `Συνδρομή ${plan} ενεργή` : "Η συνδρομή δεν είναι ενεργή";
  if (balance > 0) return `Υπόλοιπο ${greekNumber(balance)} credits`;
  return "Δεν υπάρχουν credits — αγόρασε πακέτο (Ρυθμίσεις → Credits)";
}

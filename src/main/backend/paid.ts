import { balanceOf, enter, type StoredAccount } from "./accounts";
import type { Fault } from "./faults";
import { type Answer, type Asked, refuse } from "./routes";

/** A call that costs credits: what it may cost at most has to be there before it is made. */
export interface Offer {
  need: number;
  make(): Promise<{ charged: number; answer: Answer }>;
}

/** Looks at a request; one that it refuses costs nothing. */
export type PaidService = (asked: Asked) => Answer | Offer;

export async function servePaid(
  service: PaidService,
  asked: Asked,
  account: StoredAccount,
  fault: Fault | null,
): Promise<Answer> {
  const offer = fault?.instead?.(asked) ?? service(asked);
  if (!("make" in offer)) return offer;
  const { need } = offer;
  const balance = balanceOf(account);
  if (balance < need) {
    return refuse(402, { code: "insufficient_credits", need, balance, shortfall: need - balance });
  }
  const { charged, answer } = await offer.make();
  enter(account, -charged, "charge", asked.path);
  return billed(fault?.alter?.(answer, asked) ?? answer, charged, balanceOf(account));
}

/** The bill goes back inside the answer, or in its headers when that is a picture. */
function billed({ status, headers, body }: Answer, charged: number, balance: number): Answer {
  if (Buffer.isBuffer(body)) {
    const bill = { "x-tirva-credits-charged": String(charged), "x-tirva-credits-balance": String(balance) };
    return { status, headers: { ...headers, ...bill }, body };
  }
  return { status, headers, body: { ...(body as object), tirva_billing: { charged, balance } } };
}

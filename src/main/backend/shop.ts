/*
 * Sells credit packs through links that carry an account's email and an HMAC of it. The page
 * behind a link shows a button for each pack on offer, and each button posts to another signed
 * link, which books the credits. Both steps find the customer through the same signature check.
 * The key is drawn anew for each shop, so links from an earlier run are refused.
 */
import { createHmac, randomBytes } from "node:crypto";
import { CREDIT_PACKS } from "../../shared/billing/creditPacks";
import { type Accounts, enter, type StoredAccount } from "./accounts";

export interface Shop {
  /** Signed, so that it works in a browser without a login. */
  linkFor(account: StoredAccount, pack: string | null): string;
  /** The page behind the link; null for a link that wasn't signed here. */
  page(query: URLSearchParams): string | null;
  /** What its button does: nothing is paid, and the credits are there at once. */
  buy(query: URLSearchParams): string | null;
}

/**
 * `address` is a function because the port may be known only once the server listens; it is called
 * for each link.
 */
export function openShop(accounts: Accounts, address: () => string): Shop {
  const secret = randomBytes(32);
  const sign = (email: string) => createHmac("sha256", secret).update(email).digest("base64url");
  const customer = (query: URLSearchParams) => {
    const email = query.get("account") ?? "";
    // A wrong signature gives undefined before any account is looked up.
    return query.get("signature") === sign(email) ? accounts.byEmail(email) : undefined;
  };
  const linkFor = ({ email }: StoredAccount, pack: string | null) =>
    `${address()}/shop?${new URLSearchParams({ account: email, signature: sign(email), ...(pack && { pack }) })}`;

  return {
    linkFor,
    page(query) {
      const account = customer(query);
      if (!account) return null;
      // A missing or unknown pack offers all of them here, while `buy` refuses it with null.
      const chosen = CREDIT_PACKS.filter(({ key }) => key === query.get("pack"));
      const buttons = (chosen.length > 0 ? chosen : CREDIT_PACKS).map(
        ({ key, credits, eur }) =>
          `<form method="post" action="${escaped(linkFor(account, key))}"><button>${credits} credits, ${eur} €</button></form>`,
      );
      return `<h1>${escaped(account.email)}</h1>${buttons.join("")}`;
    },
    buy(query) {
      const account = customer(query);
      const pack = CREDIT_PACKS.find(({ key }) => key === query.get("pack"));
      if (!account || !pack) return null;
      enter(account, pack.credits, "purchase", `${pack.eur} €`);
      return `<h1>+${pack.credits} credits</h1>`;
    },
  };
}

/**
 * Writes the four signs as numbers, so "<" becomes "&#60;". The apostrophe stays as it is:
 * attributes filled with this text need double quotes.
 */
export const escaped = (text: string): string => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`);

/*
 * Keeps accounts, login codes and session tokens in memory, and works out credits from each
 * account's ledger. makeCode comes before logIn, which trades the code for a token. byToken and
 * byEmail lead to the same account object, so what `enter` adds is seen through both.
 */
import { randomBytes, randomInt } from "node:crypto";

export interface LedgerEntry {
  at: string;
  /** Negative for a charge. */
  credits: number;
  type: "purchase" | "charge" | "refund" | "bonus";
  note?: string;
}

export interface StoredAccount {
  email: string;
  /** Newest first. */
  ledger: LedgerEntry[];
  terms: unknown;
}

interface Code {
  code: string;
  tries: number;
}

const MAX_CODES = 5;
const MAX_TRIES = 5;

/** Who has an account, who is logged in and which codes are on their way. Forgotten with the process. */
export class Accounts {
  private readonly accounts = new Map<string, StoredAccount>();
  private readonly tokens = new Map<string, StoredAccount>();
  private readonly codes = new Map<string, Code>();
  private readonly sent = new Map<string, number>();

  /** Null when too many were asked for. */
  makeCode(email: string): string | null {
    const sent = this.sent.get(email) ?? 0;
    // Five codes are given and the sixth request gets null; only a login sets the count back.
    if (sent === MAX_CODES) return null;
    this.sent.set(email, sent + 1);
    // The padding keeps six digits: 42 becomes "000042".
    const code = String(randomInt(1_000_000)).padStart(6, "0");
    this.codes.set(email, { code, tries: 0 });
    return code;
  }

  codeFor(email: string): string | undefined {
    return this.codes.get(email)?.code;
  }

  /** A code serves once. The first login makes the account. */
  logIn(email: string, code: string, terms: unknown): { token: string } | "wrong" | "too many" {
    const expected = this.codes.get(email);
    // Every attempt counts before the code is compared, so after five wrong ones even the right
    // code gets "too many", until makeCode replaces it.
    if (expected && expected.tries++ >= MAX_TRIES) return "too many";
    if (expected?.code !== code) return "wrong";
    this.codes.delete(email);
    this.sent.delete(email);
    const account = this.accounts.get(email) ?? { email, ledger: [], terms: null };
    // A login without terms keeps those stored earlier.
    account.terms = terms ?? account.terms;
    this.accounts.set(email, account);
    const token = randomBytes(24).toString("base64url");
    this.tokens.set(token, account);
    return { token };
  }

  byToken(token: string): StoredAccount | undefined {
    return this.tokens.get(token);
  }

  byEmail(email: string): StoredAccount | undefined {
    return this.accounts.get(email);
  }

  endSessions(): void {
    // Accounts and ledgers remain for the next login.
    this.tokens.clear();
  }
}

export const balanceOf = ({ ledger }: StoredAccount): number => ledger.reduce((sum, { credits }) => sum + credits, 0);

export function enter(account: StoredAccount, credits: number, type: LedgerEntry["type"], note?: string): void {
  account.ledger.unshift({ at: new Date().toISOString(), credits, type, note });
}

/** As `/credits` tells it. */
export function creditsRecord(account: StoredAccount) {
  // Charges of -30 and -20 show as 50. The sums cover the whole ledger, while the history stops at
  // 50 entries.
  const sumOf = (type: LedgerEntry["type"]) =>
    account.ledger.filter((entry) => entry.type === type).reduce((sum, { credits }) => sum + Math.abs(credits), 0);
  return {
    balance: balanceOf(account),
    purchased: sumOf("purchase"),
    charged: sumOf("charge"),
    held: 0,
    history: account.ledger.slice(0, 50),
  };
}

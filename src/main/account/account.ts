import type { AccountStatus, CreditsSummary } from "../../shared/channels/records";
import { describeAccountError } from "../errors/accountErrors";
import { TRELVIX_LINKS } from "../promotion/links";
import type { Settings } from "../settings/settings";
import { requireTerms, termsForAccount } from "../terms/acceptance";
import { connectedStatus, creditsIn } from "./accountStatus";
import { makeBackendClient, recordIn } from "./backendClient";
import { type Charges, makeCharges } from "./charges";
import { openSession } from "./session";

export const NOT_CONNECTED_MESSAGE =
  "Δεν υπάρχει σύνδεση με λογαριασμό Trelvix — συνδέσου από τις Ρυθμίσεις (email + κωδικός) για να χρησιμοποιήσεις το AI.";

/** The user's account with the maker's backend, through which every AI call goes. */
export interface Account extends Charges {
  /** Where the backend is; throws for an address that a login must not be sent to. */
  apiBase(): string;
  accountToken(): string | null;
  startLogin(email: string): Promise<{ sent: boolean; message: string }>;
  verifyLogin(email: string, code: string): Promise<AccountStatus>;
  logout(): Promise<void>;
  /** Never rejects. */
  accountStatus(): Promise<AccountStatus>;
  /** Null without a session, and when the backend gives no answer. */
  credits(): Promise<CreditsSummary | null>;
  /** The account's own purchase link, else the fallback, else the shop. */
  billingLink(buy?: string, fallback?: string): Promise<string>;
  /** Answers whether the backend confirmed; the next login tells it again. */
  reportTermsToAccount(): Promise<boolean>;
  /** Both throw the user's sentence before the terms are accepted and while logged out. */
  anthropicRoute(): { baseURL: string; authToken: string };
  openaiRoute(): { base: string; headers: Record<string, string> };
  anthropicRouteSafe(): boolean;
}

export async function openAccount(settings: Settings, version: string): Promise<Account> {
  const session = await openSession(settings);
  const backend = makeBackendClient(session, version);
  const { accountToken, apiBase } = session;

  const accountStatus = async (): Promise<AccountStatus> => {
    const email = settings.getPrefs().trelvixEmail;
    const token = accountToken();
    if (!token) return { connected: false, email, message: "Δεν υπάρχει σύνδεση με λογαριασμό Trelvix." };
    try {
      const reply = await backend.get("/me");
      if (reply.ok) return connectedStatus(recordIn(reply));
      const hasEnded = reply.status === 401;
      // A new login may have replaced the token that this answers.
      if (hasEnded && accountToken() === token) await session.end();
      return { connected: !hasEnded, email, message: describeAccountError(reply.status, reply.text) };
    } catch (error) {
      const message = `Δεν υπάρχει σύνδεση με τον server του Trelvix (${(error as Error).message}) — οι κλήσεις AI θα αποτύχουν μέχρι να επανέλθει.`;
      return { connected: accountToken() !== null, email, offline: true, message };
    }
  };
  /** What the backend knows of a logged-in account; null when it can't be had. */
  const ask = async (path: string): Promise<Record<string, unknown> | null> => {
    if (!accountToken()) return null;
    try {
      const reply = await backend.get(path);
      return reply.ok ? recordIn(reply) : null;
    } catch {
      return null;
    }
  };
  const routeToken = (): string => {
    requireTerms(settings);
    const token = accountToken();
    if (token) return token;
    throw new Error(NOT_CONNECTED_MESSAGE);
  };
  const anthropicRoute = () => ({ authToken: routeToken(), baseURL: `${apiBase()}/anthropic` });

  return {
    ...makeCharges(),
    apiBase,
    accountToken,

    async startLogin(email) {
      requireTerms(settings);
      const { sent, message } = recordIn(await backend.post("/auth/start", { email: normal(email) }));
      return { sent: Boolean(sent), message: textIn(message) || "Στάλθηκε κωδικός στο email σου." };
    },
    async verifyLogin(email, code) {
      requireTerms(settings);
      const login = { email: normal(email), code: code.trim(), terms: termsForAccount(settings) };
      const { token } = recordIn(await backend.post("/auth/verify", login));
      if (!textIn(token)) throw new Error("Η σύνδεση δεν ολοκληρώθηκε — ζήτησε νέο κωδικό και ξαναδοκίμασε.");
      await session.begin(textIn(token));
      settings.setPrefs({ trelvixEmail: login.email, trelvixSubscriber: "1" });
      return accountStatus();
    },
    async logout() {
      await session.end();
      settings.setPrefs({ trelvixEmail: null, trelvixSubscriber: null });
    },

    accountStatus,
    credits: async () => creditsIn(await ask("/credits")) ?? null,
    async billingLink(buy = "", fallback = "") {
      const query = buy && `?buy=${encodeURIComponent(buy)}`;
      const signed = textIn((await ask(`/billing/link${query}`))?.url);
      return signed || fallback || TRELVIX_LINKS.packages + query;
    },
    async reportTermsToAccount() {
      const terms = termsForAccount(settings);
      if (!terms || !accountToken()) return false;
      return backend.post("/terms/accept", terms).then(
        () => true,
        () => false,
      );
    },

    anthropicRoute,
    openaiRoute: () => ({
      headers: { Authorization: `Bearer ${routeToken()}`, "X-Tirva-Version": version },
      base: `${apiBase()}/openai`,
    }),
    anthropicRouteSafe() {
      try {
        return Boolean(anthropicRoute());
      } catch {
        return false;
      }
    },
  };
}

const normal = (email: string): string => email.trim().toLowerCase();
const textIn = (value: unknown): string => (typeof value === "string" ? value : "");

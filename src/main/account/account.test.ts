import { beforeEach, describe, expect, it, onTestFinished, vi } from "vitest";
import { TERMS_VERSION } from "../../shared/terms/terms";
import { type BackendStandIn, startBackend } from "../backend/standIn";
import { temporaryFolder } from "../fixtures/folder";
import { fakeShell } from "../fixtures/shell";
import { openSettings, type Settings } from "../settings/settings";
import { termsHandlers } from "../terms/termsHandlers";
import { type Account, openAccount } from "./account";
import { accountHandlers } from "./accountHandlers";
import { makeCharges } from "./charges";

/**
 * In small letters, as this is the form expected back when a login sends it in capitals.
 */
const EMAIL = "maria@grafeio.gr";

/**
 * Set before each test; `settings` and `account` are set by `start`, so a test must call that
 * before it uses them.
 */
let backend: BackendStandIn;
let settings: Settings;
let account: Account;

async function start() {
  const { shell, opened } = fakeShell();
  settings = await openSettings(temporaryFolder(), shell);
  account = await openAccount(settings, "1.2.3");
  // Handlers are merged into one object under their channel names, so a test calls them as a
  // request would.
  const host = {
    ...accountHandlers(shell, settings, account),
    ...termsHandlers(settings, account.reportTermsToAccount),
  };
  return { host, opened };
}

/**
 * The stray blanks, the closing slash and the capitals are on purpose: a login has to succeed in
 * spite of them. The terms come before the code, since `startLogin` is refused until they are
 * accepted.
 */
async function logIn({ host }: Awaited<ReturnType<typeof start>>) {
  host["account:setApiBase"](`${backend.base}/ `);
  await host["terms:accept"]();
  await host["account:startLogin"](` ${EMAIL.toUpperCase()}`);
  return host["account:verifyLogin"](EMAIL, ` ${backend.codeFor(EMAIL)} `);
}

beforeEach(async () => {
  backend = await startBackend();
  onTestFinished(backend.stop);
});

describe("a login", () => {
  it("goes from the terms over the code to credits, a purchase and back", async () => {
    const app = await start();
    const { host, opened } = app;
    expect(await host["terms:status"]()).toEqual({
      version: TERMS_VERSION,
      accepted: false,
      acceptedVersion: null,
      acceptedAt: null,
    });
    await expect(host["account:startLogin"](EMAIL)).rejects.toThrow("Αποδεχθείτε πρώτα τους Όρους χρήσης");
    expect(await logIn(app)).toMatchObject({
      connected: true,
      email: EMAIL,
      message: "Δεν υπάρχουν credits — αγόρασε πακέτο (Ρυθμίσεις → Credits)",
    });
    expect(settings.getPrefs()).toMatchObject({ trelvixEmail: EMAIL, trelvixSubscriber: "1" });
    expect(backend.accountOf(EMAIL)?.terms).toMatchObject({ version: TERMS_VERSION });

    const link = await host["account:buy"]("tirva.pack100.once");
    expect(opened).toEqual([link]);
    // The POST to the link plays the part of the payment; the credits appear only after it.
    await fetch(link, { method: "POST" });
    expect(await host["account:credits"]()).toMatchObject({ balance: 12000, history: [{ type: "purchase" }] });
    expect(await host["claude:getSettings"]()).toMatchObject({
      hasKey: true,
      keyHint: EMAIL,
      account: { message: "Υπόλοιπο 12.000 credits" },
    });

    await host["account:logout"]();
    expect(settings.getPrefs()).not.toHaveProperty("trelvixEmail");
    expect(await host["account:status"]()).toMatchObject({ connected: false });
    // The second argument ends up as the campaign in the link, and the product as its content.
    expect(await host["account:buy"]("p", "menu")).toContain("utm_campaign=menu&utm_content=p");
  });

  it("fails with the backend's words, and keeps nothing", async () => {
    const app = await start();
    await logIn(app);
    await app.host["account:logout"]();
    // A new code is asked for, so that the wrong one is the reason for the failure. The terms
    // needn't be accepted again after a logout.
    await app.host["account:startLogin"](EMAIL);
    await expect(app.host["account:verifyLogin"](EMAIL, "x")).rejects.toThrow(
      "Αποτυχία σύνδεσης: λάθος ή παλιός κωδικός",
    );
    // A success status without a session in its body must count as a failure too.
    backend.answerNext({ status: 200, body: {} });
    await expect(app.host["account:verifyLogin"](EMAIL, "x")).rejects.toThrow("Η σύνδεση δεν ολοκληρώθηκε");
    expect(settings.getPrefs()).not.toHaveProperty("trelvixSubscriber");
    // Six codes have been asked for after this loop: one in `logIn`, one above and four here. The
    // seventh is refused.
    for (let i = 0; i < 4; i++) await app.host["account:startLogin"](EMAIL);
    await expect(app.host["account:startLogin"](EMAIL)).rejects.toThrow("Πολλά αιτήματα");
  });

  it("says so when there is no network, and stays", async () => {
    const app = await start();
    await logIn(app);
    await backend.stop();
    // Being offline doesn't end the session: the key still counts as there, and only the account's
    // state says that it can't be reached.
    expect(await app.host["claude:getSettings"]()).toMatchObject({ hasKey: true, account: { offline: true } });
    expect(await app.host["account:credits"]()).toBeNull();
    const sentence = "Δεν υπάρχει σύνδεση με τον server του Trelvix. Έλεγξε το δίκτυο/proxy.";
    await expect(app.host["account:startLogin"](EMAIL)).rejects.toThrow(sentence);
    // A request that runs out of time gives the same sentence as a refused connection.
    vi.stubGlobal("fetch", () => Promise.reject(new DOMException("aborted", "TimeoutError")));
    onTestFinished(() => void vi.unstubAllGlobals());
    await expect(app.host["account:startLogin"](EMAIL)).rejects.toThrow(sentence);
  });
});

describe("a session", () => {
  it("ends with a 401 only, and only the one that it answers", async () => {
    await logIn(await start());
    backend.answerNext({ status: 500, body: { message: "βάση" } });
    expect(await account.accountStatus()).toMatchObject({ connected: true, message: "Σφάλμα Trelvix 500: βάση" });

    backend.answerNext({ status: 401 });
    // Not awaited yet: the request leaves with the old token, and the token is exchanged before
    // its 401 is dealt with. The order matters, for that 401 must not remove "newer".
    const late = account.accountStatus();
    await settings.setSecret("trelvixToken", "newer");
    expect(await late).toMatchObject({ connected: false });
    expect(account.accountToken()).toBe("newer");
    // This request carries "newer", which the backend never gave out, so now the refusal does
    // belong to the current token and removes it.
    await account.accountStatus();
    expect(account.accountToken()).toBeNull();
  });

  it("is told to no server but its own", async () => {
    await logIn(await start());
    const other = await startBackend();
    onTestFinished(other.stop);
    settings.setPrefs({ trelvixApiBase: other.base });
    expect(await account.accountStatus()).toMatchObject({ connected: false });
    await account.startLogin(EMAIL);
    // The list has one entry, so asking for the status sent nothing to the other server; only the
    // login did, and without a token.
    expect(other.requests.map(({ headers }) => headers.authorization)).toEqual([undefined]);
    expect(() => account.anthropicRoute()).toThrow("Δεν υπάρχει σύνδεση με λογαριασμό Trelvix");
    settings.setPrefs({ trelvixApiBase: backend.base });
    // Connected again without a new login: the change of server had only set the token aside, not
    // deleted it.
    expect(await account.accountStatus()).toMatchObject({ connected: true });
    settings.setPrefs({ trelvixApiBase: "http://somewhere.example/tirva" });
    await expect(account.startLogin(EMAIL)).rejects.toThrow("χρειάζεται https");
  });

  it("of an earlier version belongs to the server in use", async () => {
    await start();
    settings.setPrefs({ trelvixApiBase: backend.base });
    // Puts in a token alone, without a note of its server. Opening the account again then ties it
    // to the address in use, which is why another address yields null afterwards.
    await settings.setSecret("trelvixToken", "old");
    account = await openAccount(settings, "1.2.3");
    expect(account.accountToken()).toBe("old");
    settings.setPrefs({ trelvixApiBase: "" });
    expect(account.accountToken()).toBeNull();
  });
});

it("passes charges on to every listener, whatever another one does", () => {
  const heard: unknown[] = [];
  const { onCharge, reportCharge } = makeCharges();
  // Subscribed first, so its error comes before the second listener's turn and would stop it if
  // nothing caught it.
  onCharge(() => {
    throw new Error();
  });
  const end = onCharge((charge) => heard.push(charge));
  // Of the three reports one is heard: this one has its amount as text and is dropped, the next
  // loses its extra field, and the last comes after the subscription has ended.
  reportCharge({ charged: "5", balance: 10 });
  reportCharge({ charged: 5, balance: 10, more: 1 });
  end();
  reportCharge({ charged: 6, balance: 4 });
  expect(heard).toEqual([{ charged: 5, balance: 10 }]);
});

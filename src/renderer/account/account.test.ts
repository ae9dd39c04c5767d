/*
 * Checks that the account store survives answers arriving out of order. The stubbed host leaves
 * each question open until a test answers it by its place in the list.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { ClaudeSettings } from "../../shared/channels/records";
import { noteChoices, noteClaudeTest, reloadAccount, useAccount } from "./account";

/**
 * Filled in the order of asking and not emptied between tests, so the second test counts from the
 * end.
 */
const answers: ((settings: ClaudeSettings) => void)[] = [];
const settings = (email: string, connected: boolean): ClaudeSettings => ({
  model: "claude-sonnet-5-5",
  interpretModel: "claude-sonnet-5-5",
  hasKey: connected,
  keyHint: email,
  engine: "webgl",
  account: { connected, email, message: "" },
});

beforeEach(() => {
  const getSettings = () => new Promise((resolve) => answers.push(resolve));
  vi.stubGlobal("window", { tirva: { claude: { getSettings } } });
});
afterEach(() => vi.unstubAllGlobals());

it("keeps the newest answer when an older one arrives after it, and forgets a test with the login", async () => {
  noteClaudeTest({ ok: true, message: "" });
  const before = reloadAccount();
  const afterLogout = reloadAccount();
  // The second question is answered first, which raises the mark to 2; the first, with turn 1,
  // then falls below it.
  answers[1]!(settings("", false));
  await afterLogout;
  answers[0]!(settings("maria@grafeio.gr", true));
  await before;
  expect(useAccount.getState()).toMatchObject({ settings: { hasKey: false }, claudeOk: null });
});

it("shows a saved choice at once, and no answer from before takes it back", async () => {
  useAccount.setState({ settings: settings("maria@grafeio.gr", true) });
  const before = reloadAccount();
  noteChoices({ model: "claude-opus-5-5", interpretModel: "claude-opus-5-5", engine: "webgl" });
  // The last entry is the question that `noteChoices` asked itself; the one before it is `before`.
  answers.at(-2)!(settings("maria@grafeio.gr", true));
  await before;
  expect(useAccount.getState().settings?.model).toBe("claude-opus-5-5");
});

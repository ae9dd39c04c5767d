import { create } from "zustand";
import type { ClaudeSettings, TermsStatus, TestResult } from "../../shared/channels/records";
import { wantEngine } from "../graphics/view/gpuEngine";
import { applySettingsToBilling } from "./billingStore";

interface AccountState {
  /** As the host told them last; null before. */
  settings: ClaudeSettings | null;
  /** How the last connection test ended; null when there was none since the login. */
  claudeOk: boolean | null;
  /** Null before they are read, and when they can't be. */
  terms: TermsStatus | null;
  /** Until the terms are accepted the application does nothing. The host keeps watch where they can't be read. */
  locked: boolean;
}

/** What the whole page knows of the user's account. Nothing else asks the host for it. */
export const useAccount = create<AccountState>()(() => ({ settings: null, claudeOk: null, terms: null, locked: true }));

/** Whether actions of the AI can run. */
export const useHasKey = (): boolean => useAccount(({ settings }) => settings?.hasKey ?? false);

/** What is wrong with the account of somebody who is logged in, as when its credits have run out. */
export const useAccountTrouble = (): string | null =>
  useAccount(({ settings }) => (settings?.account.connected && !settings.hasKey ? settings.account.message : null));

let asked = 0;
/** Answers to earlier questions no longer count. */
let current = 0;

/** Asks anew. The answer comes over the network: an older one that arrives late changes nothing. */
export async function reloadAccount(): Promise<ClaudeSettings> {
  const turn = ++asked;
  const settings = await window.tirva.claude.getSettings();
  if (turn < current) return useAccount.getState().settings ?? settings;
  current = turn;
  take(settings);
  return settings;
}

/** Credits are bought in the browser: whoever comes back from there goes on at once. Returns what ends it. */
export function watchPurchases(): () => void {
  const ask = () => {
    if (useAccount.getState().settings?.account.connected) reloadAccount().catch(() => undefined);
  };
  window.addEventListener("focus", ask);
  return () => window.removeEventListener("focus", ask);
}

function take(settings: ClaudeSettings): void {
  applySettingsToBilling(settings);
  wantEngine(settings.engine);
  useAccount.setState(({ claudeOk }) => ({ settings, claudeOk: settings.hasKey ? claudeOk : null }));
}

export type AiChoices = Pick<ClaudeSettings, "model" | "interpretModel" | "engine">;

/** What the host has just stored counts at once, however long the account's answer takes. */
export function noteChoices(choices: AiChoices): void {
  const { settings } = useAccount.getState();
  if (!settings) return;
  take({ ...settings, ...choices });
  // Answers that are still on their way tell the choices of before.
  current = asked + 1;
  reloadAccount().catch(() => undefined);
}

export const noteClaudeTest = ({ ok }: TestResult): void => useAccount.setState({ claudeOk: ok });

export const takeTerms = (terms: TermsStatus | null): void =>
  useAccount.setState({ terms, locked: terms !== null && !terms.accepted });

export const readTerms = async (): Promise<void> => takeTerms(await window.tirva.terms.status().catch(() => null));

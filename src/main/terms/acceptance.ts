import type { Preferences, TermsStatus } from "../../shared/channels/records";
import { TERMS_VERSION } from "../../shared/terms/terms";
import type { Settings } from "../settings/settings";

type Stored = Pick<Settings, "getPrefs">;

export const termsAccepted = ({ termsVersion, termsAcceptedAt }: Preferences): boolean =>
  termsVersion === TERMS_VERSION && Boolean(termsAcceptedAt);

export function termsStatus(settings: Stored): TermsStatus {
  const prefs = settings.getPrefs();
  return {
    version: TERMS_VERSION,
    accepted: termsAccepted(prefs),
    acceptedVersion: prefs.termsVersion ?? null,
    acceptedAt: prefs.termsAcceptedAt ?? null,
  };
}

/** Stands before every login and every call that leaves for an AI service. */
export function requireTerms(settings: Stored): void {
  if (termsAccepted(settings.getPrefs())) return;
  throw new Error("Αποδεχθείτε πρώτα τους Όρους χρήσης της Tirva (εμφανίζονται στο άνοιγμα της εφαρμογής).");
}

/** The acceptance as the account keeps it; null when there is none. */
export function termsForAccount(settings: Stored): { version: string; at: string } | null {
  const prefs = settings.getPrefs();
  return termsAccepted(prefs) ? { version: prefs.termsVersion, at: prefs.termsAcceptedAt } : null;
}

import { MAKER_SITE } from "../makerSite";

/** The date of the terms; an acceptance counts for exactly this version. */
export const TERMS_VERSION = "2026-12-02";

export const GENERAL_TERMS_URL = `${MAKER_SITE}/oroi-chrisis.html`;

export const TERMS_TITLE = "Ειδικοί όροι χρήσης: Tirva";
export const ACCEPT_LINE = "Η Tirva είναι βοήθημα: τα αποτελέσματα τα ελέγχετε και τα υπογράφετε εσείς.";
export const ACCEPT_CHECK = "Τους διάβασα και τους αποδέχομαι";
export const REMINDER_AI = "Πρόταση από Τεχνητή Νοημοσύνη: ελέγξτε κάθε στοιχείο πριν το κρατήσετε.";
export const REMINDER_EXPORT =
  "Ελέγξτε το αποτέλεσμα πριν το χρησιμοποιήσετε· την ευθύνη έχει ο μηχανικός που υπογράφει.";

/** What the user should know before accepting. */
export const ACCEPT_POINTS: readonly string[] = [
  "Οι εικόνες και τα render είναι ενδεικτικές απεικονίσεις, όχι κατασκευαστικά σχέδια ούτε δέσμευση για υλικά ή διαστάσεις.",
  REMINDER_AI,
  "Οι κλήσεις Τεχνητής Νοημοσύνης χρεώνουν credits και όταν το αποτέλεσμα θέλει διόρθωση.",
];

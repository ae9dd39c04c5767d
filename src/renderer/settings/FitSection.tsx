/*
 * Lets the user choose the model, the effort and the number of rounds for the fitting. Each choice
 * goes to the preferences at once, through the pair of value and handler that `field` makes for
 * it. The account's settings are read only to tell the user when the server's answer limit is too
 * low for "xhigh".
 */
import { useAccount } from "../account/account";
import { DEFAULT_FIT_SETTINGS } from "./fitSettings";
import { Choice, Lines, Note } from "./Lines";
import { MODELS } from "./models";
import { putPreference, usePreferences } from "./preferences";

const EFFORTS = [
  ["medium", "medium — γρήγορα, λιγότερα credits"],
  ["high", "high"],
  ["xhigh", "xhigh — η μεγαλύτερη ακρίβεια (προτείνεται)"],
] as const;
const ROUNDS = ["1", "2", "3", "4", "5"].map((rounds) => [rounds, `έως ${rounds}`] as const);

const { model, effort: usual, rounds } = DEFAULT_FIT_SETTINGS;
/**
 * Keyed by the names of the preferences, and all strings as the options are: 3 rounds become "3".
 */
const DEFAULTS = { fitModel: model, fitEffort: usual, fitRounds: String(rounds) };

/** Tokens of an answer below which the server takes no "xhigh", and what it gives when it names no ceiling. */
const XHIGH_NEEDS = 32_000;
const USUAL_CAP = 8192;

/** How a model is fitted to the drawn elevations. */
export function FitSection() {
  const prefs = usePreferences((state) => state.prefs);
  // An account that names no ceiling counts as 8192, which is below 32000 and so capped; a ceiling
  // of exactly 32000 is not. Without a connected account nothing is said.
  const isCapped = useAccount(
    ({ settings }) => settings?.account.connected && (settings.account.maxTokensCap ?? USUAL_CAP) < XHIGH_NEEDS,
  );
  const field = (key: keyof typeof DEFAULTS) => ({
    value: prefs[key] || DEFAULTS[key],
    // The default is stored as an empty string, which `value` turns back into the default. With 3
    // rounds as default, "3" is stored as "" and "5" as "5", so whoever keeps the default follows
    // it if it changes.
    onChange: (value: string) => void putPreference(key, value === DEFAULTS[key] ? "" : value),
  });
  const effort = field("fitEffort");
  return (
    <>
      <Lines>
        <Choice label="Μοντέλο" options={MODELS} {...field("fitModel")} />
        <Choice label="Effort (βάθος σκέψης)" options={EFFORTS} {...effort} />
        <Choice label="Γύροι (έλεγχος → διόρθωση)" options={ROUNDS} {...field("fitRounds")} />
      </Lines>
      <Note>
        Κάθε γύρος είναι μία κλήση Claude με τις εικόνες των όψεων (σχέδιο σε γκρι, μοντέλο σε κόκκινο) και χρεώνεται σε
        credits όπως κάθε ενέργεια AI· η εκτίμηση «≈ N cr.» φαίνεται στο κουμπί. Η προσαρμογή σταματά νωρίτερα όταν οι
        όψεις ταιριάζουν.
        {isCapped &&
          effort.value === "xhigh" &&
          " Το όριο απάντησης του server επιτρέπει έως «high»: η κλήση θα γίνει με «high»."}
      </Note>
    </>
  );
}

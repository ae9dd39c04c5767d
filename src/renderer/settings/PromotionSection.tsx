/*
 * Sets how often the packages page appears at exit and whether suggestions are shown. Each control
 * puts its preference as soon as it changes, and the flags are kept as strings.
 */
import { Check } from "../components/controls";
import { Choice, Lines } from "./Lines";
import { putPreference, usePreferences } from "./preferences";
import styles from "./Settings.module.css";

const EXIT_PROMO = [
  ["rare", "σπάνια (κάθε 14 ημέρες, μετά από πραγματική χρήση)"],
  ["always", "κάθε φορά"],
  ["off", "ποτέ"],
] as const;

/** How much the maker's other products may show themselves. */
export function PromotionSection() {
  // Any of these may be unset. Then the exit page shows as "rare", the subscriber box is empty and
  // the cards box is ticked. Hence unticking the cards has to store "0", since an empty string
  // would read as ticked, while unticking the subscriber can store "".
  const { exitPromo, trelvixSubscriber, trelvixCards } = usePreferences((state) => state.prefs);
  return (
    <Lines>
      <Choice
        label="Σελίδα πακέτων στο κλείσιμο της εφαρμογής"
        value={exitPromo || "rare"}
        options={EXIT_PROMO}
        onChange={(value) => void putPreference("exitPromo", value)}
      />
      <div className={styles.checks}>
        <Check
          checked={trelvixSubscriber === "1"}
          title="Για συνδρομητές του πακέτου trelvix: δεν εμφανίζονται προτάσεις"
          onChange={(checked) => void putPreference("trelvixSubscriber", checked ? "1" : "")}
        >
          είμαι συνδρομητής trelvix
        </Check>
        <Check
          checked={trelvixCards !== "0"}
          title="Κάρτες στα στάδια που προτείνουν άλλα εργαλεία του trelvix"
          onChange={(checked) => void putPreference("trelvixCards", checked ? "1" : "0")}
        >
          προτάσεις εργαλείων στα στάδια
        </Check>
      </div>
    </Lines>
  );
}

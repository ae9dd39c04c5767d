/*
 * Loads a schedule of doors and windows from a CSV file into the project and tells how many of the
 * model's openings it matches. The matching is done by the parent, which passes in the count.
 */
import type { BimModel } from "../../../shared/bim/model";
import { parseScheduleCsv } from "../../../shared/bim/openings/schedule";
import { counted } from "../../../shared/text/counted";
import { Button } from "../../components/Button";
import { attempt, whileOpen } from "../../store/attempt";
import { store, useStore } from "../../store/store";
import styles from "./BimStage.module.css";

/** The designer's own list of doors and windows, and how much of it fits the model. */
export function ScheduleRow({ bim, matched }: { bim: BimModel; matched: number }) {
  // A missing schedule and an empty one both count as 0 and show the hint. Removal therefore just
  // stores an empty list.
  const count = useStore(({ project }) => project.schedule?.length ?? 0);
  return (
    <div className={styles.tools}>
      <Button
        small
        title="CSV με στήλες: κωδικός, τύπος, πλάτος, ύψος, υλικό, περιγραφή (ελληνικά ή αγγλικά· ; ή , ή tab)"
        onClick={openSchedule}
      >
        📋 Πίνακας κουφωμάτων (CSV)…
      </Button>
      {count > 0 ? (
        <span className={styles.muted}>
          {count} κωδικοί · αντιστοιχίστηκαν {matched}/{bim.openings.length} ανοίγματα ·{" "}
          <button type="button" className={styles.link} onClick={() => store().setSchedule([])}>
            αφαίρεση
          </button>
        </span>
      ) : (
        <span className={styles.muted}>Οι κωδικοί/υλικά περνούν στο IFC (Pset) και στα prompts.</span>
      )}
    </div>
  );
}

/**
 * Picks, reads and stores the file in that order, so the schedule in the project stays untouched
 * until there are usable lines to replace it.
 */
const openSchedule = () =>
  attempt("Πίνακας κουφωμάτων", async () => {
    const file = await whileOpen(window.tirva.files.openText("Πίνακας κουφωμάτων (CSV)", ["csv", "txt"]));
    // No file came back, as when the dialog is dismissed, so it ends without a message.
    if (!file) return;
    const items = parseScheduleCsv(file.text);
    // A file that yields no lines is reported as an error, and the earlier schedule remains.
    if (items.length === 0) return store().setError(UNREADABLE);
    store().setSchedule(items);
    store().toast(`${counted(items.length, "κωδικός κουφωμάτων φορτώθηκε", "κωδικοί κουφωμάτων φορτώθηκαν")}.`);
  });

/**
 * Tells the user what a readable file needs: a heading line and numeric sizes.
 */
const UNREADABLE =
  "Δεν αναγνωρίστηκαν γραμμές: χρειάζεται γραμμή επικεφαλίδων (κωδικός, τύπος, πλάτος, ύψος, υλικό) και αριθμητικές διαστάσεις σε m ή cm.";

/*
 * Shows which of the user's notes the prompt of a view has to cover and, once there is a prompt,
 * which of them it left out. The pins are split into mandatory ones and those that belong
 * elsewhere, and the mandatory ones again into the user's own and those from the sheet. The own
 * ones get a row each, those from the sheet share one line, and the others are merely counted.
 * Without pins or without mandatory ones, a hint takes the place of the card or nothing is drawn.
 */
import type { PromptPin } from "../../../shared/ai/images";
import { counted } from "../../../shared/text/counted";
import { MADE_BY, missingNotes, NOTE_STATUS_GR } from "../../ai/images/promptPins";
import { Badge } from "../../components/Badge";
import { Card } from "../../components/Card";
import styles from "./ViewNotesPanel.module.css";

interface ViewNotesPanelProps {
  /** As the captured view has them; null while that isn't known. */
  pins: readonly PromptPin[] | null;
  /** Numbers of those that the last prompt took care of. */
  honoured?: readonly number[];
  /**
   * Matters only while `pins` is null: before a capture a hint says that the notes will follow,
   * after it nothing is drawn.
   */
  captured: boolean;
}

/** The user's notes that the prompt of a view must take care of. */
export function ViewNotesPanel({ pins, honoured, captured }: ViewNotesPanelProps) {
  // An empty list goes on from here, as it means that the notes are known and there are none.
  if (!pins) {
    return captured ? null : (
      <p className={styles.hint}>
        📌 Οι σημειώσεις της θέας (χώρου) θα εμφανιστούν εδώ μετά τη «Λήψη βάσης» — όλες περνούν υποχρεωτικά στο prompt.
      </p>
    );
  }
  const mandatory = pins.filter((pin) => pin.mandatory);
  const own = mandatory.filter(({ source }) => source !== "sheet");
  const sheet = mandatory.filter(({ source }) => source === "sheet");
  // Of five pins with three mandatory, two are counted as belonging elsewhere.
  const others = pins.length - mandatory.length;
  if (mandatory.length === 0) {
    return (
      <p className={styles.hint}>
        📌 Καμία σημείωση δεν ανήκει σε αυτή τη θέα
        {others > 0 && ` (${others} σε άλλους χώρους/πλευρές — δεν θα εμφανιστούν εδώ)`}.
      </p>
    );
  }
  // Undefined until a prompt has reported its numbers, and then there is no badge. An empty
  // `honoured` is still a report, so it is checked like the rest.
  const missing = honoured && missingNotes(pins, honoured);
  // Three own notes and two from the sheet make the title end in "(3 + 2 από δελτίο)"; without any
  // from the sheet it is just "(3)".
  const fromSheet = sheet.length > 0 ? ` + ${sheet.length} από δελτίο` : "";
  return (
    <Card
      title={`📌 Σημειώσεις αυτής της θέας — υποχρεωτικές στο prompt (${own.length}${fromSheet})`}
      aside={
        missing &&
        (missing.length > 0 ? (
          <Badge tone="warn">⚠ λείπουν: {missing.map((n) => `#${n}`).join(", ")}</Badge>
        ) : (
          <Badge tone="good">✓ όλες στο prompt</Badge>
        ))
      }
    >
      <ul className={styles.notes}>
        {own.map((pin) => (
          <Note key={pin.n} pin={pin} isMissing={missing?.includes(pin.n)} />
        ))}
      </ul>
      {sheet.length > 0 && (
        <p className={styles.hint}>
          📒 {counted(sheet.length, "έπιπλο", "έπιπλα")} από το δελτίο του χώρου (ίδια αντικείμενα, ίδιες θέσεις σε κάθε
          κάμερα): {sheet.map((pin) => `${pin.text} (${statusOf(pin)})`).join(" · ")}
        </p>
      )}
      {others > 0 && (
        <p className={styles.hint}>
          {counted(others, "σημείωση ανήκει", "σημειώσεις ανήκουν")} σε άλλους χώρους/πλευρές και{" "}
          {others === 1 ? "δηλώνεται" : "δηλώνονται"} στο prompt ως «όχι εδώ».
        </p>
      )}
    </Card>
  );
}

/**
 * A status without a wording of its own is shown as `elsewhere`.
 */
const statusOf = ({ status }: PromptPin): string => NOTE_STATUS_GR[status] ?? NOTE_STATUS_GR.elsewhere;

/** `isMissing` is absent before there is a prompt. */
function Note({ pin, isMissing }: { pin: PromptPin; isMissing?: boolean }) {
  // Without a `kindText` the raw `kind` is shown.
  const { n, text, kind, kindText = kind, status, placement, established } = pin;
  // Keeps what stands before the `MADE_BY` mark, or the whole text if the mark isn't in it.
  // Without `established` there is no look, and its line is left out.
  const [look] = established?.split(MADE_BY) ?? [];
  return (
    <li>
      <b>#{n}</b>
      <div>
        «{text}» ({kindText}) <span data-status={status}>{statusOf(pin)}</span>{" "}
        {isMissing !== undefined && (isMissing ? <Badge tone="warn">δεν τηρήθηκε</Badge> : "✓")}
        <p className={styles.hint}>{placement}</p>
        {look && <p className={styles.hint}>📒 καθιερωμένη εμφάνιση: {look}</p>}
      </div>
    </li>
  );
}

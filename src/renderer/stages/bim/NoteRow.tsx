/*
 * Takes the text for a note at the point waiting in screen.pending and adds it to the project, and
 * formats points for display here and in other tabs.
 */
import { Badge } from "../../components/Badge";
import { Button } from "../../components/Button";
import { TextField } from "../../components/controls";
import { useStore } from "../../store/store";
import styles from "./BimStage.module.css";
import type { TabProps } from "./screen";

/** Asks what stands at the clicked point. */
export function NoteRow({ screen, change, storey }: TabProps & { storey?: string }) {
  // The pending point doubles as the open state: setting it shows the row, and clearing it closes
  // the row. The note goes to noteStorey; the storey prop is only a caption.
  const { pending, noteText, noteStorey } = screen;
  if (!pending) return null;
  const add = () => {
    // Needed besides the disabled button, because Enter in the field calls add directly.
    if (!noteText.trim()) return;
    // Has to come before the change below, which selects the new note by its id. If no note is
    // returned, nothing is selected.
    const note = useStore.getState().addAnnotation(noteStorey, pending, noteText);
    change({ pending: null, noteText: "", selectedNote: note?.id ?? null });
  };
  // Only the point is cleared. Text already typed stays in the screen state and shows again at the
  // next point.
  const cancel = () => change({ pending: null });
  return (
    <div className={styles.note}>
      <Badge tone="accent">
        📌 {storey && `${storey} `}
        {placeText(pending)}
      </Badge>
      <TextField
        autoFocus
        value={noteText}
        placeholder="Τι πρέπει να υπάρχει ακριβώς εδώ;"
        aria-label="Σημείωση"
        onChange={(event) => change({ noteText: event.target.value })}
        onKeyDown={(event) => {
          if (event.key === "Enter") add();
          if (event.key === "Escape") cancel();
        }}
      />
      <Button tone="primary" disabled={!noteText.trim()} onClick={add}>
        Προσθήκη
      </Button>
      <Button onClick={cancel}>Άκυρο</Button>
    </div>
  );
}

/**
 * Takes any number of coordinates: [1.5, 2] gives "(1.50, 2.00)".
 */
export const placeText = (place: readonly number[]): string => `(${place.map((value) => value.toFixed(2)).join(", ")})`;

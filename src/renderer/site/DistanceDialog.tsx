/*
 * Takes one distance as free text and hands it back as a number of metres. The OK button and the
 * Enter key both go through accept, which closes the dialog whatever was typed.
 */
import { useState } from "react";
import { Button } from "../components/Button";
import { TextField } from "../components/controls";
import { Dialog } from "../components/Dialog";
import { Field } from "../components/Field";
import { draftNumber } from "../components/numberDraft";

interface DistanceDialogProps {
  onClose(): void;
  /** Metres, above 0. */
  onAnswer(metres: number): void;
}

/** Asks how far two points of a picture lie apart. */
export function DistanceDialog({ onClose, onAnswer }: DistanceDialogProps) {
  const [text, setText] = useState("20");
  const accept = () => {
    const metres = draftNumber(text);
    // Text that yields no number, or one that is zero or negative, closes the dialog without an
    // answer, so the caller's scale stays as it was.
    if (metres !== null && metres > 0) onAnswer(metres);
    onClose();
  };
  return (
    <Dialog
      title="📏 Κλίμακα από 2 σημεία"
      onClose={onClose}
      footer={
        <>
          <Button onClick={onClose}>Άκυρο</Button>
          <Button tone="primary" onClick={accept}>
            ΟΚ
          </Button>
        </>
      }
    >
      <Field label="Πραγματική απόσταση μεταξύ των δύο σημείων (m):">
        <TextField
          data-first
          inputMode="decimal"
          value={text}
          onChange={(event) => setText(event.target.value)}
          onFocus={(event) => event.target.select()}
          onKeyDown={(event) => event.key === "Enter" && accept()}
        />
      </Field>
    </Dialog>
  );
}

/*
 * Shows the controls of the chosen piece of furniture and turns each of them into an edit of the
 * sheet. What the piece is, its sides, angle and look come from the `piece` prop and go back
 * through the sheet's actions, so the new values arrive with the next render. Only the free name
 * keeps text of its own while it is typed. Whether the piece belongs to a numbered object of the
 * drawing decides which choices it has, how it is removed and whether it can go back to the
 * drawing's state.
 */
import { useState } from "react";
import { round } from "../../../shared/geometry/vector";
import { objectOf } from "../../../shared/plan3d/sheetEdits";
import type { Plan3DSheet } from "../../../shared/plan3d/types";
import type { PieceEdit, PlanPiece } from "../../../shared/reading/furniture/labels";
import { choiceOf } from "../../../shared/reading/furniture/names";
import { Button } from "../../components/Button";
import { classes } from "../../components/classes";
import { Select, TextField } from "../../components/controls";
import { Field } from "../../components/Field";
import { NumberField } from "../../components/NumberField";
import { LookPicker } from "../../library/LookPicker";
import { editPiece, removeExtraFurniture, resetPiece, setFurnitureLabel, setPieceKind } from "../sheetActions";
import { CHOICES, PIECE_CHOICES } from "./choices";
import styles from "./Menu.module.css";
import { MenuHead } from "./MenuHead";
import { degreesOf } from "./pieceBox";

interface PieceMenuProps {
  sheet: Plan3DSheet;
  piece: PlanPiece;
  onClose(): void;
}

/** Metres. */
const SHORTEST = 0.1;
/** Of a piece that is none of the kinds and says no height. */
const USUAL_HEIGHT = 0.75;

/**
 * Quarters are added to the present angle, and a positive one turns counter-clockwise.
 */
const TURNS: readonly (readonly [quarters: number, label: string, title: string])[] = [
  [1, "⟲ 90°", "Περιστροφή 90° αριστερόστροφα"],
  [-1, "⟳ 90°", "Περιστροφή 90° δεξιόστροφα"],
  [2, "⇅ 180°", "Να κοιτάζει από την άλλη (180°)"],
];

/** A chosen piece of furniture: what it is, how it stands, how it looks. */
export function PieceMenu({ sheet, piece, onClose }: PieceMenuProps) {
  // A piece may carry no label and no height. The empty label makes the name field take the focus,
  // and the height only fills its field: it is not stored until someone changes it.
  const { id, kind, size, angle, look, label = "", height = USUAL_HEIGHT } = piece;
  // Null for a piece that is no object of the drawing; the branches below hang on this.
  const n = objectOf(sheet, id);
  // A patch names just the fields that change. The size is one field with two sides, so whoever
  // changes one side must send the other along.
  const edit = (patch: PieceEdit) => editPiece(sheet.id, id, patch);
  // Takes radians, while the field shows degrees: 90° is stored as 1.5708. The sum is not brought
  // back into one turn here, so 4.7124 and a half turn give 7.854.
  const turnTo = (radians: number) => edit({ angle: round(radians, 4) });
  // Rounds to centimetres first and then lifts to the shortest side: 1.234 becomes 1.23, and 0.07
  // becomes 0.1.
  const long = (metres: number) => Math.max(SHORTEST, round(metres, 2));
  // An added piece is taken out of the sheet. An object of the drawing cannot go, as its lines
  // stay, so it is labelled as no furniture instead.
  const remove = () => {
    if (n === null) removeExtraFurniture(sheet.id, id);
    else setFurnitureLabel(sheet.id, n, "none");
    // The piece is no longer there to be edited, so its selection is laid down as well.
    onClose();
  };
  return (
    <>
      <MenuHead
        onClose={onClose}
        action={
          <Button small tone="danger" onClick={remove}>
            Αφαίρεση επίπλου
          </Button>
        }
      >
        {originOf(piece, n)}
      </MenuHead>
      <div className={styles.halves}>
        <div className={styles.stack}>
          <div className={styles.row}>
            <Select
              aria-label="Τι είναι"
              className={styles.grow}
              title={
                n === null
                  ? "Τι είναι. «Άλλο»: γράφεις εσύ τι είναι, με δικά σου λόγια"
                  : "Τι είναι («δεν είναι έπιπλο»: βγαίνει από το μοντέλο). «Άλλο»: γράφεις εσύ τι είναι, με δικά σου λόγια"
              }
              value={n === null ? choiceOf(kind) : (sheet.labels[n] ?? "none")}
              options={n === null ? PIECE_CHOICES : CHOICES}
              onChange={(choice) => setPieceKind(sheet.id, id, choice)}
            />
            {kind === "generic" && <NameField key={label} name={label} onChange={(text) => edit({ label: text })} />}
          </div>
          <div className={styles.row}>
            <Field label="Μήκος (m)">
              <NumberField
                store="leaving"
                value={round(size[0], 2)}
                min={0.05}
                step={0.05}
                onChange={(metres) => edit({ size: [long(metres), size[1]] })}
              />
            </Field>
            <Field label="Πλάτος (m)">
              <NumberField
                store="leaving"
                value={round(size[1], 2)}
                min={0.05}
                step={0.05}
                onChange={(metres) => edit({ size: [size[0], long(metres)] })}
              />
            </Field>
            {kind === "generic" && (
              <Field label="Ύψος (m)">
                <NumberField
                  store="leaving"
                  value={height}
                  min={0.05}
                  step={0.05}
                  onChange={(metres) => edit({ height: Math.min(4, Math.max(0.05, round(metres, 2))) })}
                />
              </Field>
            )}
            <Field label="Γωνία (°)">
              <NumberField
                store="leaving"
                value={degreesOf(angle)}
                min={-360}
                step={5}
                onChange={(degrees) => turnTo((degrees * Math.PI) / 180)}
              />
            </Field>
          </div>
          <div className={styles.row}>
            {TURNS.map(([quarters, text, title]) => (
              <Button key={text} small title={title} onClick={() => turnTo(angle + (quarters * Math.PI) / 2)}>
                {text}
              </Button>
            ))}
            {n !== null && wasMoved(sheet.pieces?.[n]) && (
              <Button
                small
                title="Θέση, διαστάσεις, γωνία και εμφάνιση όπως τα δίνει το σχέδιο"
                onClick={() => resetPiece(sheet.id, n)}
              >
                Όπως στο σχέδιο
              </Button>
            )}
          </div>
        </div>
        <LookPicker slim kind={kind} look={look} onChange={(chosen) => edit({ look: chosen })} />
      </div>
    </>
  );
}

/**
 * The number decides first; `from` is asked just for pieces without one, where whatever is not the
 * user's counts as proposed.
 */
function originOf({ from }: PlanPiece, n: number | null): string {
  if (n !== null) return `Έπιπλο του σχεδίου (αντικείμενο ${n})`;
  return from === "user" ? "Έπιπλο που πρόσθεσες" : "Έπιπλο που πρότεινε το Claude";
}

/** Whether the user has changed more than its name and height. */
const wasMoved = ({ center, size, angle, look }: PieceEdit = {}): boolean =>
  Boolean(center || size || look) || angle !== undefined;

/** What a piece is that is none of the kinds. */
function NameField({ name, onChange }: { name: string; onChange(name: string): void }) {
  // Starts from the stored name and then lives on its own. The caller gives the field the label as
  // its `key`, so a label changed elsewhere mounts a new field with the new text. Storing happens
  // on leaving the field alone: Enter merely leaves it, and text that differs from the name by
  // outer spaces stores nothing.
  const [text, setText] = useState(name);
  return (
    <TextField
      aria-label="Τι είναι, με δικά σου λόγια"
      className={classes(styles.grow, !name && styles.unnamed)}
      title="Τι είναι, με δικά σου λόγια. Φαίνεται πάνω στην κάτοψη και πηγαίνει στο prompt της εικόνας AI: εκεί το κουτί γίνεται αυτό που γράφεις"
      placeholder="γράψε τι είναι, π.χ. νησίδα κουζίνας"
      maxLength={80}
      autoFocus={!name}
      value={text}
      onChange={(event) => setText(event.target.value)}
      onKeyDown={(event) => event.key === "Enter" && event.currentTarget.blur()}
      onBlur={() => text.trim() !== name && onChange(text.trim())}
    />
  );
}

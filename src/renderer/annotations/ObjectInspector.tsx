/*
 * Shows one selected annotation in full and lets it be edited. The annotation is read from the
 * store by id, and the parts below send patches up to one change function that writes them back.
 * The kind decides how the words field behaves, and the placeholder flag decides whether the
 * volume controls or a short explanation appear.
 */
import { useEffect, useRef } from "react";
import type { Annotation } from "../../shared/bim/annotation";
import { Button } from "../components/Button";
import { classes } from "../components/classes";
import { Select, TextField } from "../components/controls";
import { Field } from "../components/Field";
import { NumberField } from "../components/NumberField";
import { LookPicker } from "../library/LookPicker";
import { useStore } from "../store/store";
import { kindOptionsFor, UNNAMED_OBJECT } from "./kinds";
import styles from "./ObjectInspector.module.css";
import { turnedInto, wholeTurn } from "./objectChanges";

/**
 * The parent holds the selection; onClose is called by the close button and after a removal.
 */
interface ObjectInspectorProps {
  id: string;
  onClose(): void;
}

/** What the selected note or object is, and how it stands. */
export function ObjectInspector({ id, onClose }: ObjectInspectorProps) {
  // Gives -1 for an id that is gone, and the next selector then finds undefined. The index also
  // makes the number in the heading, so index 0 is shown as #1.
  const index = useStore(({ project }) => project.annotations.findIndex((one) => one.id === id));
  const annotation = useStore(({ project }) => project.annotations[index]);
  // Stands after both store hooks, because React needs the same hooks in the same order on each
  // render.
  if (!annotation) return null;
  const { updateAnnotation, removeAnnotation } = useStore.getState();
  const change = (patch: Partial<Annotation>) => updateAnnotation(id, patch);
  return (
    <section className={styles.inspector} aria-label={`Αντικείμενο #${index + 1}`}>
      <header className={styles.head}>
        <h2>
          Αντικείμενο #{index + 1}
          {annotation.room && <span className={styles.room}> · {annotation.room}</span>}
        </h2>
        <Button small onClick={onClose}>
          Κλείσιμο
        </Button>
      </header>
      <Select
        value={annotation.kind}
        options={kindOptionsFor(annotation.kind)}
        aria-label="Είδος"
        title="Τι είναι. «Σημείωση (χωρίς όγκο)»: μένει μόνο ως οδηγία προς το AI"
        onChange={(kind) => change(turnedInto(kind, annotation))}
      />
      <Words annotation={annotation} onChange={(text) => change({ text })} />
      {annotation.placeholder ? (
        <Volume annotation={annotation} onChange={change} />
      ) : (
        <p className={styles.note}>
          Σημείωση χωρίς όγκο: πηγαίνει στο AI ως οδηγία για το σημείο αυτό. Διάλεξε είδος για να γίνει αντικείμενο με
          όγκο.
        </p>
      )}
      <Button
        small
        tone="danger"
        className={styles.remove}
        onClick={() => {
          // The annotation goes first, then the parent is told to let go of the id. A render in
          // between finds nothing and shows null.
          removeAnnotation(id);
          onClose();
        }}
      >
        Αφαίρεση
      </Button>
    </section>
  );
}

function Words({ annotation: { kind, text }, onChange }: { annotation: Annotation; onChange(text: string): void }) {
  const isGeneric = kind === "generic";
  // True only for a generic object that still bears the exact default text; the first letter typed
  // ends it.
  const isUnnamed = isGeneric && text === UNNAMED_OBJECT;
  const field = useRef<HTMLInputElement>(null);
  // Moves the focus here when the object becomes unnamed, such as on being turned into a generic
  // one, so the user can type at once. It does not run again for each letter, as it depends on the
  // flag alone.
  useEffect(() => {
    if (isUnnamed) field.current?.focus();
  }, [isUnnamed]);
  // The class marks a generic object that has no words of its own yet, where spaces alone count as
  // none.
  return (
    <TextField
      ref={field}
      className={classes(isGeneric && (!text.trim() || isUnnamed) && styles.unnamed)}
      value={text}
      maxLength={160}
      aria-label="Λόγια"
      placeholder={isGeneric ? "γράψε τι είναι, π.χ. νησίδα κουζίνας" : undefined}
      title={
        isGeneric
          ? "Τι είναι, με δικά σου λόγια (π.χ. νησίδα κουζίνας): πηγαίνει στο prompt της εικόνας AI και ο όγκος γίνεται αυτό που γράφεις"
          : "Τι να υπάρχει εδώ, με λόγια: πηγαίνει στο prompt της εικόνας"
      }
      onFocus={(event) => {
        // With the default text selected, the first key typed replaces it. Words the user has
        // written are not selected.
        if (isUnnamed) event.target.select();
      }}
      onChange={(event) => onChange(event.target.value)}
    />
  );
}

/** Metres. */
const MIN_SIZE = 0.05;

const SIZES = [
  ["w", "Μήκος (m)"],
  ["d", "Πλάτος (m)"],
  ["h", "Ύψος (m)"],
] as const;

/**
 * Degrees to add to the present rotation: positive turns to the left, negative to the right.
 */
const TURNS = [
  [90, "⟲ 90°", "Περιστροφή 90° αριστερόστροφα"],
  [-90, "⟳ 90°", "Περιστροφή 90° δεξιόστροφα"],
  [180, "⇅ 180°", "Να κοιτάζει από την άλλη (180°)"],
] as const;

/**
 * Volume keeps no state of its own and reports a patch with just the field that was changed.
 */
interface VolumeProps {
  annotation: Annotation;
  onChange(patch: Partial<Annotation>): void;
}

/**
 * Limits are applied again when a value comes in: a side of 0.01 is stored as 0.05, and a negative
 * height above the floor as 0. A changed side is spread over the old size so the other two remain.
 * An empty choice of look is stored as undefined.
 */
function Volume({ annotation: { kind, size, z, look, rotationDeg }, onChange }: VolumeProps) {
  // A missing rotation counts as 0. The field shows it rounded, but the turn buttons add to the
  // exact value: at 12.4 the field reads 12, and a left turn hands 102.4 to wholeTurn.
  const rotation = rotationDeg ?? 0;
  return (
    <>
      <div className={styles.sizes}>
        {SIZES.map(([side, label]) => (
          <Field key={side} label={label}>
            <NumberField
              store="leaving"
              value={size[side]}
              step={0.05}
              min={MIN_SIZE}
              onChange={(value) => onChange({ size: { ...size, [side]: Math.max(MIN_SIZE, value) } })}
            />
          </Field>
        ))}
        <Field label="Από το δάπεδο (m)" className={styles.wide}>
          <NumberField
            store="leaving"
            value={z}
            step={0.1}
            min={0}
            onChange={(value) => onChange({ z: Math.max(0, value) })}
          />
        </Field>
        <Field label="Γωνία (°)">
          <NumberField
            store="leaving"
            value={Math.round(rotation)}
            step={5}
            min={-360}
            onChange={(value) => onChange({ rotationDeg: wholeTurn(value) })}
          />
        </Field>
      </div>
      <div className={styles.turns}>
        {TURNS.map(([by, label, title]) => (
          <Button small key={by} title={title} onClick={() => onChange({ rotationDeg: wholeTurn(rotation + by) })}>
            {label}
          </Button>
        ))}
      </div>
      <LookPicker kind={kind} look={look} onChange={(chosen) => onChange({ look: chosen || undefined })} />
    </>
  );
}

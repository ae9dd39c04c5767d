/*
 * Lets the user choose how a piece of furniture is drawn: by one of the fixed looks or by a model
 * of the library. Both kinds of choice share a single string, which is either a value from LOOKS
 * or a model's id. The picker does not hold the choice: a click reports it through onChange, and
 * the pressed button changes when the parent passes the new look back.
 */
import { useState } from "react";
import type { LibraryModel } from "../../shared/channels/library";
import { Button } from "../components/Button";
import { classes } from "../components/classes";
import { useAnswer } from "../components/useAnswer";
import { knownModels, refreshModels } from "../graphics/libraryLists";
import styles from "./LookPicker.module.css";
import { modelChoices } from "./modelChoices";

interface LookPickerProps {
  /** Of the piece: "bed", "coffee_table". */
  kind: string;
  /**
   * Undefined counts as "", so the automatic button is the pressed one.
   */
  look: string | undefined;
  /** The models on one line, for low places. */
  slim?: boolean;
  /** Gets "" for the automatic look. */
  onChange(look: string): void;
}

/**
 * The first entry of each row is the value handed to onChange and also the React key, so it must
 * be unique.
 */
const LOOKS: readonly (readonly [look: string, label: string, title: string])[] = [
  ["", "Αυτόματα", "Όπως ορίζει η επιλογή «Έπιπλα» της σκηνής (ως όγκοι, απλά ή μοντέλα βιβλιοθήκης)"],
  [
    "volume",
    "Όγκος",
    "Απλό κουτί στη θέση και στο μέγεθος του αντικειμένου: το prompt λέει στο AI τι είναι και το AI διαλέγει τη μορφή του",
  ],
  ["plain", "Απλό σχήμα", "Το σχηματικό έπιπλο της εφαρμογής, χωρίς μοντέλο της βιβλιοθήκης"],
];

/**
 * Whatever is not in LOOKS is taken for a model's id. A new fixed look must therefore be added
 * there, or it would be described as a model that is not on this computer.
 */
const isModel = (look: string): boolean => LOOKS.every(([drawn]) => drawn !== look);

/** How one piece of furniture is drawn in 3D. */
export function LookPicker({ kind, look = "", slim, onChange }: LookPickerProps) {
  const models = useAnswer(refreshModels, knownModels);
  return (
    <div className={classes(styles.picker, slim && styles.slim)}>
      <div className={styles.looks}>
        <span className={styles.label}>Εμφάνιση</span>
        {LOOKS.map(([value, label, title]) => (
          <Button key={value} small on={value === look} title={title} onClick={() => onChange(value)}>
            {label}
          </Button>
        ))}
        {isModel(look) && <span>{modelText(look, models)}</span>}
      </div>
      <Models kind={kind} look={look} onChange={onChange} />
    </div>
  );
}

/**
 * A scene may name a model that this machine lacks; its id is then shown in place of the name.
 */
function modelText(id: string, models: readonly LibraryModel[]): string {
  const model = models.find((one) => one.id === id);
  return model
    ? `Μοντέλο: ${model.name}`
    : `Μοντέλο «${id}» (δεν υπάρχει σε αυτόν τον υπολογιστή: σχεδιάζεται με το απλό σχήμα)`;
}

/**
 * With 4 models near the kind and 30 others, 4 are shown and the button offers all 34. With none
 * near, the others are shown at once and the button is left out, as there is nothing to switch
 * between.
 */
function Models({ kind, look, onChange }: LookPickerProps) {
  const [all, setAll] = useState(false);
  const { near, rest } = modelChoices(kind);
  const shown = all || near.length === 0 ? [...near, ...rest] : near;
  if (shown.length === 0) {
    return <p>Δεν υπάρχει βιβλιοθήκη μοντέλων σε αυτόν τον υπολογιστή (Σκηνή &amp; Υλικά → Βιβλιοθήκη).</p>;
  }
  return (
    <>
      <p>Ή ένα μοντέλο της βιβλιοθήκης (κλικ στην εικόνα):</p>
      <div className={styles.models}>
        {shown.map(({ id, name, previewData }) => (
          <button
            key={id}
            type="button"
            title={name}
            aria-pressed={id === look}
            className={classes(styles.model, id === look && styles.chosen)}
            onClick={() => onChange(id)}
          >
            {previewData ? <img src={previewData} alt="" /> : <span />}
            <small>{name}</small>
          </button>
        ))}
      </div>
      {near.length > 0 && rest.length > 0 && (
        <Button small onClick={() => setAll(!all)}>
          {all ? "Μόνο του είδους" : `Όλα τα μοντέλα (${near.length + rest.length})`}
        </Button>
      )}
    </>
  );
}

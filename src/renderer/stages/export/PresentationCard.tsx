/*
 * Lets the user choose the parts of the PDF presentation, starts its export and shows how far it
 * is. The choices are this component's own state and begin with every part on, while the office's
 * details come from the preferences, which are read when the card appears. Saving hands both to
 * `savePresentation`, together with the view for the elevations, and the progress comes back
 * through `setProgress`. The button stays disabled until the view has its model.
 */
import { useEffect, useState } from "react";
import type { Project } from "../../../shared/project/project";
import { Card } from "../../components/Card";
import { Check } from "../../components/controls";
import { readPreferences, usePreferences } from "../../settings/preferences";
import { useStore } from "../../store/store";
import { ExportButton } from "./ExportButton";
import styles from "./ExportStage.module.css";
import { type Progress, savePresentation, type ViewOnScreen } from "./exportActions";
import type { PresentationPart } from "./presentation/options";
import type { Exports } from "./useExports";

const ALL: Record<PresentationPart, boolean> = {
  plans: true,
  elevations: true,
  renders: true,
  ai: true,
  areas: true,
  notes: true,
};

/**
 * A part that has nothing yet is still offered, with (0) in its label.
 */
const partsOf = ({ renders, aiImages, annotations }: Project): [PresentationPart, string][] => [
  ["plans", "κατόψεις"],
  ["elevations", "όψεις"],
  ["renders", `renders (${renders.length})`],
  ["ai", `AI εικόνες (${aiImages.length})`],
  ["areas", "εμβαδά & ποσότητες"],
  ["notes", `σημειώσεις (${annotations.length})`],
];

interface PresentationCardProps {
  exports: Exports;
  view: ViewOnScreen;
  /** Whether the view has its model. */
  isReady: boolean;
}

export function PresentationCard({ exports, view, isReady }: PresentationCardProps) {
  // The labels follow the project in the store, while `save` writes the project that it is handed.
  const parts = useStore((state) => state.project);
  const { officeName, officeContact, officeLogo } = usePreferences((state) => state.prefs);
  // `void` drops the promise, because an effect may return nothing but a cleanup function.
  useEffect(() => void readPreferences(), []);
  // A tick makes a new object, so the shared `ALL` stays as it is.
  const [include, setInclude] = useState(ALL);
  // Null hides the bar. While `total` is 0 the bar gets a maximum of 1, since `<progress>` needs
  // one above zero.
  const [progress, setProgress] = useState<Progress | null>(null);
  // `finally` takes the bar away after a save, a closed dialog and a failure alike, and still
  // passes the answer or the error on to the button.
  const save = (project: Project) =>
    savePresentation(project, { officeName, officeContact, officeLogo, include }, view, setProgress).finally(() =>
      setProgress(null),
    );
  return (
    <Card title="📕 Παρουσίαση PDF (για τον πελάτη)">
      <p className={styles.note}>
        A4 οριζόντιο: εξώφυλλο με το λογότυπο και τα στοιχεία του γραφείου (Ρυθμίσεις → Γραφείο), κατόψεις ανά στάθμη με
        τις σημειώσεις, όψεις Β/Α/Ν/Δ, κάθε render και AI εικόνα σε δική της σελίδα (με το prompt και τις σημειώσεις που
        τηρήθηκαν), πίνακας εμβαδών/ποσοτήτων, λίστα σημειώσεων.
        {!officeName && !officeLogo && (
          <span className={styles.missing}>
            {" "}
            Δεν έχουν οριστεί στοιχεία γραφείου — το εξώφυλλο θα έχει μόνο το όνομα του έργου.
          </span>
        )}
      </p>
      <div className={styles.parts}>
        {partsOf(parts).map(([part, label]) => (
          <Check key={part} checked={include[part]} onChange={(on) => setInclude({ ...include, [part]: on })}>
            {label}
          </Check>
        ))}
      </div>
      <div className={styles.run}>
        <ExportButton exports={exports} kind="pdf" sign="📕" tone="primary" save={save} disabled={!isReady}>
          Εξαγωγή παρουσίασης .pdf
        </ExportButton>
        {progress && (
          <div className={styles.progress} role="status">
            <span>{progress.text}</span>
            <progress value={progress.done} max={progress.total || 1} />
          </div>
        )}
      </div>
    </Card>
  );
}

import { type ComponentType, useEffect, useRef, useState } from "react";
import { GUIDE_STEPS, type GuideStep } from "../../shared/guide/guideText";
import { Button } from "../components/Button";
import { classes } from "../components/classes";
import { Check } from "../components/controls";
import { Modal, useUppermostModal } from "../components/Modal";
import { Rich } from "../components/Rich";
import { kbd } from "../lib/kbd";
import { LibraryDownloadDialog } from "../library/LibraryDownloadDialog";
import { libraryMissing, useLibraryState } from "../library/libraryStatus";
import { store } from "../store/store";
import { ArtAi } from "./art/ArtAi";
import { ArtBim } from "./art/ArtBim";
import { ArtDxf } from "./art/ArtDxf";
import { ArtExport } from "./art/ArtExport";
import { ArtImage } from "./art/ArtImage";
import { ArtPipeline } from "./art/ArtPipeline";
import { ArtRender } from "./art/ArtRender";
import { ArtScene } from "./art/ArtScene";
import { ArtTips } from "./art/ArtTips";
import styles from "./OnboardingDialog.module.css";

/** One a step, in their order. */
const ART: readonly ComponentType[] = [
  ArtPipeline,
  ArtDxf,
  ArtAi,
  ArtBim,
  ArtScene,
  ArtRender,
  ArtImage,
  ArtExport,
  ArtTips,
];
const LAST = GUIDE_STEPS.length - 1;

/** What a step's button does before the guide ends. */
const ACTIONS: Record<Exclude<GuideStep["action"], "library" | undefined>, { label: string; run(): void }> = {
  settings: { label: "⚙ Άνοιγμα Ρυθμίσεων", run: () => store().openSettings(true) },
  import: { label: "🚀 Ξεκίνα: Εισαγωγή κάτοψης", run: () => store().setStage("import") },
};

interface OnboardingDialogProps {
  /** "always", "off", or nothing before the guide was first closed. */
  startupPref: string | undefined;
  onClose(): void;
}

/** The two roads of the application in nine steps. */
export function OnboardingDialog({ startupPref, onClose }: OnboardingDialogProps) {
  const [step, setStep] = useState(0);
  const [always, setAlways] = useState(startupPref === "always");
  const next = useRef<HTMLButtonElement>(null);

  const finish = () => {
    // What can't be stored only opens the guide once more.
    window.tirva.prefs.set({ onboarding: always ? "always" : "off" }).catch(() => undefined);
    onClose();
  };
  const go = (to: number) => {
    if (to < 0 || to > LAST) return;
    setStep(to);
    // The first step has no way back: the button that led here goes.
    if (to === 0) next.current?.focus();
  };
  const panel = useKeys({ Escape: finish, ArrowRight: () => go(step + 1), ArrowLeft: () => go(step - 1) });

  const { kicker, title, points, numbered, action } = GUIDE_STEPS[step]!;
  const Art = ART[step]!;
  const leads = action && action !== "library" && ACTIONS[action];
  const library = useLibraryState();
  const [isDownloading, setDownloading] = useState(false);
  const Points = numbered ? "ol" : "ul";
  return (
    <Modal label="Οδηγός πρώτης χρήσης" className={styles.guide}>
      <div ref={panel} className={styles.panel}>
        <div key={step} className={styles.art}>
          <Art />
        </div>
        <Dots step={step} onChoose={go} />
      </div>
      <div className={styles.body}>
        <section key={step}>
          <p className={styles.kicker}>
            <b>{kicker}</b>
            <span>
              {step + 1} / {GUIDE_STEPS.length}
            </span>
          </p>
          <h1>{title}</h1>
          <Points>
            {points.map((point) => (
              <li key={point}>
                <Rich text={kbd(point)} />
              </li>
            ))}
          </Points>
          {action === "library" && libraryMissing(library) && (
            <Button className={styles.action} onClick={() => setDownloading(true)}>
              ⬇ Λήψη βιβλιοθήκης… (προαιρετικό, με προειδοποίηση μεγέθους)
            </Button>
          )}
          {leads && (
            <Button
              className={styles.action}
              onClick={() => {
                leads.run();
                finish();
              }}
            >
              {leads.label}
            </Button>
          )}
        </section>
        <footer>
          <Check
            checked={always}
            onChange={setAlways}
            title="Αν δεν είναι επιλεγμένο, ο οδηγός ανοίγει μόνο από το «?» πάνω δεξιά ή Βοήθεια → Οδηγός"
          >
            Εμφάνιση σε κάθε εκκίνηση
          </Check>
          <Button tone="quiet" onClick={finish}>
            {step < LAST ? "Παράλειψη" : "Κλείσιμο"}
          </Button>
          {step > 0 && <Button onClick={() => go(step - 1)}>← Πίσω</Button>}
          <Button ref={next} tone="primary" data-first onClick={step < LAST ? () => go(step + 1) : finish}>
            {step < LAST ? "Επόμενο →" : "Ολοκλήρωση ✓"}
          </Button>
        </footer>
      </div>
      {isDownloading && <LibraryDownloadDialog onClose={() => setDownloading(false)} />}
    </Modal>
  );
}

const Dots = ({ step, onChoose }: { step: number; onChoose(step: number): void }) => (
  <nav className={styles.dots}>
    {GUIDE_STEPS.map(({ title }, index) => (
      <button
        key={title}
        type="button"
        aria-label={`Βήμα ${index + 1}`}
        aria-current={index === step ? "step" : undefined}
        className={classes(index < step && styles.past)}
        onClick={() => onChoose(index)}
      />
    ))}
  </nav>
);

/** Keys of the whole window, wherever the focus is; while another dialog lies over the guide they are that one's. */
function useKeys(keys: Record<string, () => void>) {
  const part = useRef<HTMLDivElement>(null);
  const uppermost = useUppermostModal();
  useEffect(() => {
    const onKey = (event: KeyboardEvent) => {
      // The window's own dialogs for files lie above all others, and stand outside them.
      const isElsewhere = event.target !== document.body && !uppermost?.contains(event.target as Node);
      if (event.defaultPrevented || isElsewhere || !uppermost?.contains(part.current)) return;
      if (Object.hasOwn(keys, event.key)) keys[event.key]!();
    };
    window.addEventListener("keydown", onKey);
    return () => window.removeEventListener("keydown", onKey);
  });
  return part;
}

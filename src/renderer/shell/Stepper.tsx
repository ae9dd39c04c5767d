/*
 * Draws the list of stages as buttons that lead to them. `Stepper` asks the stage rules which ones
 * to show and numbers them by their place in that list, so a hidden stage leaves no gap. Each
 * `Step` then works out its own state from the store, and a click sets the stage there, which
 * comes back to every step as `ui.stage`.
 */
import { useShallow } from "zustand/react/shallow";
import type { Project } from "../../shared/project/project";
import { stageAvailable, visibleStages } from "../../shared/project/stageRules";
import { STAGES, type StageId, stageIndex } from "../../shared/project/stages";
import { classes } from "../components/classes";
import { isOutdated } from "../store/isOutdated";
import { useStore } from "../store/store";
import styles from "./Stepper.module.css";
import { stepState } from "./stepState";

/**
 * Labels by id, since the rules hand over ids alone.
 */
const LABEL = new Map<StageId, string>(STAGES.map((stage) => [stage.id, stage.label]));

/** The way from a drawing to its pictures; every stage can be entered again. */
export function Stepper() {
  // The list is compared item by item, so an equal one in a new array causes no render.
  const stages = useStore(useShallow(({ project, ui }) => visibleStages(project, ui.stage)));
  return (
    <nav className={styles.stepper} aria-label="Στάδια">
      <ol>
        {stages.map((stage, index) => (
          <Step key={stage} stage={stage} number={index + 1} />
        ))}
      </ol>
      <p className={styles.hint}>
        Μπορείς να γυρίσεις σε οποιοδήποτε στάδιο. Οι αλλαγές σε προηγούμενο στάδιο σημαδεύουν τα επόμενα ως
        «ξεπερασμένα» μέχρι να ξανατρέξουν.
      </p>
    </nav>
  );
}

/** An imported model is never built anew. */
const isFinished = ({ source }: Project, stage: StageId): boolean => stage === "bim" && source !== "dxf";

/** It takes from the store only what it shows: a component keeps what it last read, and with it a closed project. */
function Step({ stage, number }: { stage: StageId; number: number }) {
  const isCurrent = useStore(({ ui }) => ui.stage === stage);
  // Decides whether the button can be pressed; the same rule goes into `stepState` below for its
  // look and text.
  const isAvailable = useStore(({ project }) => stageAvailable(project, stage));
  // `stepState` gives an object, so it too is compared by its fields. For "bim" there are two ways
  // to be stale: the flag, which counts only if the source is "dxf", and `isOutdated`, which is
  // asked whatever the source. `reached` holds for the current stage and those before it.
  const { kind, text } = useStore(
    useShallow(({ project, ui }) =>
      stepState(project, stage, {
        available: stageAvailable(project, stage),
        stale: (!!ui.stale[stage] && !isFinished(project, stage)) || (stage === "bim" && isOutdated({ project, ui })),
        reached: stageIndex(stage) <= stageIndex(ui.stage),
      }),
    ),
  );
  return (
    <li>
      <button
        type="button"
        className={classes(styles.step, styles[kind])}
        aria-current={isCurrent ? "step" : undefined}
        disabled={!isAvailable}
        title={kind === "stale" ? "Άλλαξαν δεδομένα σε προηγούμενο στάδιο — χρειάζεται επανάληψη" : LABEL.get(stage)}
        onClick={() => useStore.getState().setStage(stage)}
      >
        <span className={styles.number}>{number}</span>
        <span className={styles.label}>{LABEL.get(stage)}</span>
        <span className={styles.state}>{text}</span>
      </button>
    </li>
  );
}

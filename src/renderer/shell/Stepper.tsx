import { stageAvailable } from "../../shared/project/stageRules";
import { STAGES, type StageId, stageIndex } from "../../shared/project/stages";
import { classes } from "../components/classes";
import { listedStages } from "../stages/builtStages";
import { useStore } from "../store/store";
import styles from "./Stepper.module.css";
import { stepState } from "./stepState";

const LABEL = new Map<StageId, string>(STAGES.map((stage) => [stage.id, stage.label]));

/** The way from a drawing to its pictures; every stage can be entered again. */
export function Stepper() {
  const project = useStore((state) => state.project);
  const current = useStore((state) => state.ui.stage);
  const stale = useStore((state) => state.ui.stale);
  const setStage = useStore((state) => state.setStage);
  const stages = listedStages(project, current);
  return (
    <nav className={styles.stepper} aria-label="Στάδια">
      <ol>
        {stages.map((stage, index) => {
          const available = stageAvailable(project, stage);
          const step = stepState(project, stage, {
            available,
            stale: !!stale[stage],
            reached: stageIndex(stage) <= stageIndex(current),
          });
          return (
            <li key={stage}>
              <button
                type="button"
                className={classes(styles.step, styles[step.kind])}
                aria-current={stage === current ? "step" : undefined}
                disabled={!available}
                title={
                  step.kind === "stale"
                    ? "Άλλαξαν δεδομένα σε προηγούμενο στάδιο — χρειάζεται επανάληψη"
                    : LABEL.get(stage)
                }
                onClick={() => setStage(stage)}
              >
                <span className={styles.number}>{index + 1}</span>
                <span className={styles.label}>{LABEL.get(stage)}</span>
                <span className={styles.state}>{step.text}</span>
              </button>
            </li>
          );
        })}
      </ol>
      <p className={styles.hint}>
        Μπορείς να γυρίσεις σε οποιοδήποτε στάδιο. Οι αλλαγές σε προηγούμενο στάδιο σημαδεύουν τα επόμενα ως
        «ξεπερασμένα» μέχρι να ξανατρέξουν.
      </p>
    </nav>
  );
}

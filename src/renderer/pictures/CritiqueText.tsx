/*
 * Shows a critique as score, summary and issues, and offers a new render with the changes it
 * proposes. The judgement is a component of its own and needs no desk; the component around it
 * reads the desk's state and hands the adjustments to `applyAdjustments`. Without adjustments,
 * both the button and the list of changes are left out.
 */
import type { Critique } from "../../shared/project/project";
import { Badge } from "../components/Badge";
import { Button } from "../components/Button";
import { useIsBusy } from "../store/store";
import { Reminder } from "../terms/Reminder";
import styles from "./CritiqueText.module.css";
import { type Desk, isAtWork, useDesk } from "./desk";
import { applyAdjustments } from "./renderActions";

/**
 * Another severity finds no entry, and its badge gets an undefined tone; the cast at the lookup is
 * for the type checker only.
 */
const TONES = new Map([
  ["high", "bad"],
  ["medium", "warn"],
] as const);

/** What a picture was found to lack. */
export const Judgement = ({ critique: { score, summary, issues } }: { critique: Critique }) => (
  <>
    <p>
      <strong>Βαθμολογία {score}/10</strong> — {summary}
    </p>
    <ul className={styles.issues}>
      {issues.map(({ severity, description }) => (
        <li key={description}>
          <Badge tone={TONES.get(severity as "high" | "medium")}>{severity}</Badge>
          <span className="selectable">{description}</span>
        </li>
      ))}
    </ul>
  </>
);

/** The critique of a render, and the changes that would mend it. */
export function CritiqueText({ critique, desk }: { critique: Critique; desk: Desk }) {
  // Work at this desk and the store's busy state each disable the button on their own.
  const isWorking = useDesk(desk, isAtWork);
  const isBusy = useIsBusy();
  const { adjustments } = critique;
  return (
    <>
      {adjustments && (
        <Button disabled={isBusy || isWorking} onClick={() => applyAdjustments(desk, adjustments)}>
          ✓ Εφαρμογή διορθώσεων & νέο render
        </Button>
      )}
      <Judgement critique={critique} />
      {adjustments && <p>Προτεινόμενες αλλαγές: {Object.keys(adjustments).join(", ")}</p>}
      <Reminder kind="ai" />
    </>
  );
}

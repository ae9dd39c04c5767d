import type { PointerEvent, ReactNode } from "react";
import { stageNumber } from "../../shared/project/stageRules";
import type { StageId } from "../../shared/project/stages";
import { Busy } from "../components/Busy";
import { Button } from "../components/Button";
import { useStore } from "../store/store";
import styles from "./StageTitle.module.css";

interface StageTitleProps {
  /** Absent: the title has no number. */
  stage?: StageId;
  /** What the stage is for, in a few lines. */
  text?: ReactNode;
  /** What must be read, also where a low window cuts the text. */
  note?: ReactNode;
  /** Stands right behind the name. */
  beside?: ReactNode;
  /** The step that leads on stands at the right end. */
  actions?: ReactNode;
  children: ReactNode;
}

/** The head of every stage's screen: its number in the side list, its name, and what is being worked on. */
export function StageTitle({ stage, text, note, beside, actions, children }: StageTitleProps) {
  const number = useStore((state) => (stage ? stageNumber(state.project, state.ui.stage, stage) : 0));
  const busy = useStore((state) => state.ui.busy);
  const cancel = useStore((state) => state.ui.cancel);
  const stop = useStore((state) => state.ui.stop);
  return (
    <header className={styles.head}>
      <div className={styles.words}>
        <h1>
          {number > 0 && <span className={styles.number}>{number} · </span>}
          {children}
        </h1>
        {beside}
        {busy && (
          <span className={styles.busy} title={busy}>
            <Busy>{busy}</Busy>
          </span>
        )}
        {cancel && (
          <Button small onClick={cancel}>
            Ακύρωση
          </Button>
        )}
        {stop && (
          <Button small title="Σταματά μετά το βήμα που τρέχει· ό,τι έγινε μένει" onClick={stop}>
            Διακοπή
          </Button>
        )}
      </div>
      {actions && <div className={styles.actions}>{actions}</div>}
      {text && <p onPointerEnter={tellWhole}>{text}</p>}
      {note && <div className={styles.note}>{note}</div>}
    </header>
  );
}

const tellWhole = ({ currentTarget }: PointerEvent<HTMLElement>) => {
  currentTarget.title = currentTarget.textContent;
};

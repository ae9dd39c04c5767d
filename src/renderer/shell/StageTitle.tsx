import type { ReactNode } from "react";
import { stageNumber } from "../../shared/project/stageRules";
import type { StageId } from "../../shared/project/stages";
import { useStore } from "../store/store";
import styles from "./StageTitle.module.css";

interface StageTitleProps {
  stage: StageId;
  /** What the stage is for, in a few lines. */
  text?: ReactNode;
  /** The step that leads on stands at the right end. */
  actions?: ReactNode;
  children: ReactNode;
}

/** The head of every stage's screen: its number in the side list and its name. */
export function StageTitle({ stage, text, actions, children }: StageTitleProps) {
  const number = useStore((state) => stageNumber(state.project, state.ui.stage, stage));
  return (
    <header className={styles.head}>
      <div className={styles.words}>
        <h1>
          {number > 0 && <span className={styles.number}>{number} · </span>}
          {children}
        </h1>
        {text && <p>{text}</p>}
      </div>
      {actions && <div className={styles.actions}>{actions}</div>}
    </header>
  );
}

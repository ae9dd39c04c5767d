import { lazy, Suspense, useId, useState } from "react";
import { classes } from "../components/classes";
import styles from "./ChatColumn.module.css";

const ClaudePanel = lazy(async () => ({ default: (await import("../ai/chat/ChatPanel")).ClaudePanel }));

/** The assistant's place: a column, and in a narrow window a strip whose panel opens over the stage's right side. */
export function ChatColumn() {
  const [isOpen, open] = useState(false);
  const id = useId();
  return (
    <aside className={styles.column} aria-label="Claude">
      <button
        type="button"
        className={styles.strip}
        aria-expanded={isOpen}
        aria-controls={id}
        onClick={() => open(!isOpen)}
      >
        💬<span>Claude</span>
      </button>
      <div id={id} className={classes(styles.panel, isOpen && styles.open)}>
        <Suspense>
          <ClaudePanel />
        </Suspense>
      </div>
    </aside>
  );
}

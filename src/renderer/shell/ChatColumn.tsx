import { lazy, Suspense, useId, useState, useSyncExternalStore } from "react";
import { useAccount } from "../account/account";
import { classes } from "../components/classes";
import styles from "./ChatColumn.module.css";

const ClaudePanel = lazy(async () => ({ default: (await import("../ai/chat/ChatPanel")).ClaudePanel }));

/** Beside two columns of a stage the panel would leave the 3D view no room. */
const narrow = matchMedia("(width < 1400px)");
const onNarrow = (tell: () => void) => {
  narrow.addEventListener("change", tell);
  return () => narrow.removeEventListener("change", tell);
};

/**
 * The assistant's place: a column. In a narrow window, and without an account, it is a strip whose panel opens over the
 * stage's right side.
 */
export function ChatColumn() {
  const isNarrow = useSyncExternalStore(onNarrow, () => narrow.matches);
  const hasAccount = useAccount(({ settings }) => settings?.account.connected);
  const isTucked = isNarrow || hasAccount === false;
  const [isOpen, open] = useState(false);
  // Loaded for whoever sees it, and kept from then on: it may hold a question that is half written.
  const isSeen = isTucked ? isOpen : hasAccount === true;
  const [wasSeen, see] = useState(false);
  if (isSeen && !wasSeen) see(true);
  const id = useId();
  return (
    <aside className={classes(styles.column, isTucked && styles.tucked)} aria-label="Claude">
      {isTucked && (
        <button
          type="button"
          className={styles.strip}
          aria-expanded={isOpen}
          aria-controls={id}
          onClick={() => open(!isOpen)}
        >
          💬<span>Claude</span>
        </button>
      )}
      <div id={id} className={styles.panel} hidden={isTucked && !isOpen}>
        <Suspense>{wasSeen && <ClaudePanel />}</Suspense>
      </div>
    </aside>
  );
}

import { useEffect } from "react";
import { createPortal } from "react-dom";
import { Button } from "../components/Button";
import { classes } from "../components/classes";
import { useUppermostModal } from "../components/Modal";
import { isSaveFailure } from "../projects/autosave";
import { store, useStore } from "../store/store";
import styles from "./Messages.module.css";
import { readingTime, SHORT_MS } from "./readingTime";

/**
 * What went wrong, until it is closed, in a line of its own below the stage or in the open dialog: it covers nothing. What
 * was done lies over them, for a moment: nothing moves.
 */
export function Messages() {
  const { setError, toast } = useStore.getState();
  const error = useStore((state) => state.ui.error);
  const news = useStore((state) => state.ui.toast);
  const time = readingTime(news ?? "");
  useEffect(() => {
    if (!news) return;
    // Its time counts from when it is seen, with the second frame: the first picture of a 3D view holds one for seconds.
    let timer: ReturnType<typeof setTimeout>;
    let frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(() => {
        timer = setTimeout(() => toast(null), time);
      });
    });
    return () => {
      cancelAnimationFrame(frame);
      clearTimeout(timer);
    };
  }, [news, time, toast]);
  useEffect(endErrorsWithStage, []);
  // Under an open dialog they could neither be seen nor closed.
  const dialog = useUppermostModal();
  const messages = (
    <div className={classes(styles.messages, dialog && styles.inDialog)}>
      <div role="status" className={styles.passing}>
        {news && (
          <div className={styles.news}>
            <span>{news}</span>
            {time > SHORT_MS && <Close onClick={() => toast(null)} />}
          </div>
        )}
      </div>
      {error && (
        <div role="alert" className={styles.error}>
          <span className="selectable">{error}</span>
          <Close onClick={() => setError(null)} />
        </div>
      )}
    </div>
  );
  return dialog ? createPortal(messages, dialog) : messages;
}

/** The next stage has nothing to do with it. That nothing is saved concerns every stage. */
const endErrorsWithStage = (): (() => void) =>
  useStore.subscribe(({ ui }, { ui: before }) => {
    const isLeft = ui.stage !== before.stage && ui.error !== null && ui.error === before.error;
    if (isLeft && !isSaveFailure(ui.error)) store().setError(null);
  });

const Close = ({ onClick }: { onClick(): void }) => (
  <Button tone="quiet" small aria-label="Κλείσιμο" onClick={onClick}>
    ✕
  </Button>
);

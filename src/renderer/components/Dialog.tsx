import type { ReactNode } from "react";
import { Button } from "./Button";
import { classes } from "./classes";
import styles from "./Dialog.module.css";
import { Modal } from "./Modal";

interface DialogProps {
  title: string;
  onClose(): void;
  /** Stands at the right end of the title's line, in place of "✕". */
  aside?: ReactNode;
  /** Actions, the one that leads on last. */
  footer?: ReactNode;
  wide?: boolean;
  className?: string;
  children: ReactNode;
}

/** Escape, "✕" and a press beside it close it. */
export function Dialog({ title, onClose, aside, footer, wide, className, children }: DialogProps) {
  return (
    <Modal label={title} onClose={onClose} className={classes(styles.dialog, wide && styles.wide, className)}>
      <div className={styles.frame}>
        <header className={styles.head}>
          <h2>{title}</h2>
          {aside ?? (
            <Button tone="quiet" small aria-label="Κλείσιμο" onClick={onClose}>
              ✕
            </Button>
          )}
        </header>
        <div className={styles.body}>{children}</div>
        {footer && <footer className={styles.foot}>{footer}</footer>}
      </div>
    </Modal>
  );
}

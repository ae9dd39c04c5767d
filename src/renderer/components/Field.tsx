import type { CSSProperties, ReactNode } from "react";
import { classes } from "./classes";
import styles from "./Field.module.css";

interface FieldProps {
  label: ReactNode;
  /** A small line under the control. */
  hint?: ReactNode;
  title?: string;
  /** Label and control on one line. */
  inline?: boolean;
  className?: string;
  children: ReactNode;
}

/** A control with its label; clicking the label reaches the control. */
export function Field({ label, hint, title, inline, className, children }: FieldProps) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the control is what it is given
    <label className={classes(styles.field, inline && styles.inline, className)} title={title}>
      <span className={styles.label}>{label}</span>
      {children}
      {hint && <small className={styles.hint}>{hint}</small>}
    </label>
  );
}

/** Fields side by side, their controls on one line however long the labels are. A narrow place takes fewer columns. */
export function FieldGrid({ columns, children }: { columns: number; children: ReactNode }) {
  return (
    <div className={styles.grid} style={{ "--columns": columns } as CSSProperties}>
      {children}
    </div>
  );
}

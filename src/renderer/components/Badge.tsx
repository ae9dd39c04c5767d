import type { ReactNode } from "react";
import styles from "./Badge.module.css";
import { classes } from "./classes";

interface BadgeProps {
  tone?: "plain" | "good" | "warn" | "bad" | "accent";
  title?: string;
  children: ReactNode;
}

export function Badge({ tone = "plain", title, children }: BadgeProps) {
  return (
    <span className={classes(styles.badge, styles[tone])} title={title}>
      {children}
    </span>
  );
}

/** Grey while nothing is known, else good or bad. */
export function StatusDot({ ok }: { ok: boolean | null }) {
  return <span className={classes(styles.dot, ok === null ? styles.unknown : ok ? styles.up : styles.down)} />;
}

import type { ReactNode } from "react";
import styles from "./Swatch.module.css";

/** A name with its colour before it. */
export function Swatch({ color, children }: { color: string; children: ReactNode }) {
  return (
    <span className={styles.named}>
      <span className={styles.swatch} style={{ background: color }} />
      <span className={styles.name}>{children}</span>
    </span>
  );
}

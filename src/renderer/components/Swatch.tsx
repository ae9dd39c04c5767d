import type { ReactNode } from "react";
import styles from "./Swatch.module.css";

/** A colour, and what has it. */
export function Swatch({ color, children }: { color: string; children: ReactNode }) {
  return (
    <span className={styles.named}>
      <span className={styles.swatch} style={{ background: color }} />
      {children}
    </span>
  );
}

import type { ReactNode } from "react";
import styles from "./Busy.module.css";

/** What a running operation is doing. A quick one is over before it shows. */
export function Busy({ children }: { children: ReactNode }) {
  return (
    <span role="status" className={styles.busy}>
      <span className={styles.wheel} />
      {children}
    </span>
  );
}

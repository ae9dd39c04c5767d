import type { ReactNode } from "react";
import styles from "./Busy.module.css";

/** In a button it stands in the place of its words. */
export const Wheel = () => <span className={styles.wheel} />;

/** What a running operation is doing. A quick one is over before it shows. */
export function Busy({ children }: { children: ReactNode }) {
  return (
    <span role="status" className={styles.busy}>
      <Wheel />
      {children}
    </span>
  );
}

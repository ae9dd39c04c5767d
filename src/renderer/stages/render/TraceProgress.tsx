/*
 * Shows how far a desk's trace has come as a count and a bar, with samples rounded down and the
 * bar held at the target.
 */
import { type Desk, useDesk } from "../../pictures/desk";
import styles from "./RenderStage.module.css";

/** Over the picture while it grows. */
export function TraceProgress({ desk }: { desk: Desk }) {
  const trace = useDesk(desk, (state) => state.trace);
  if (!trace) return null;
  const { samples, target } = trace;
  return (
    <div className={styles.progress}>
      Δείγματα {Math.floor(samples)} / {target}
      <progress value={Math.min(samples, target)} max={target} />
    </div>
  );
}

import { type ReactNode, useCallback, useEffect, useRef } from "react";
import { classes } from "./classes";
import styles from "./DropDown.module.css";
import { useEscape } from "./useEscape";

interface DropDownProps {
  /** What stands there always; a click on it opens the rest. */
  summary: ReactNode;
  title?: string;
  className?: string;
  children: ReactNode;
}

/** Opens over what stands below, which needn't make room, and closes with Escape or a click elsewhere. */
export function DropDown({ summary, title, className, children }: DropDownProps) {
  const box = useRef<HTMLDetailsElement>(null);
  const close = useCallback(() => box.current?.removeAttribute("open"), []);
  useEscape(close);
  useEffect(() => {
    const closeElsewhere = ({ target }: Event) => {
      if (!box.current?.contains(target as Node)) close();
    };
    // On its way down: what is clicked may keep it for itself.
    window.addEventListener("click", closeElsewhere, true);
    return () => window.removeEventListener("click", closeElsewhere, true);
  }, [close]);
  return (
    <details ref={box} className={classes(styles.box, className)}>
      <summary title={title}>{summary}</summary>
      <div className={styles.opened}>{children}</div>
    </details>
  );
}

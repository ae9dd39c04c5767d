import type { KeyboardEvent } from "react";
import styles from "./Tabs.module.css";

interface TabsProps<Id extends string> {
  tabs: readonly (readonly [id: Id, label: string])[];
  current: Id;
  onChange(id: Id): void;
  "aria-label"?: string;
}

/** One of few views; the arrow keys move along. */
export function Tabs<Id extends string>({ tabs, current, onChange, ...rest }: TabsProps<Id>) {
  const move = (event: KeyboardEvent<HTMLDivElement>) => {
    const step = event.key === "ArrowRight" ? 1 : event.key === "ArrowLeft" ? -1 : 0;
    if (!step) return;
    const index = (tabs.findIndex(([id]) => id === current) + step + tabs.length) % tabs.length;
    onChange(tabs[index][0]);
    event.currentTarget.querySelectorAll("button")[index]?.focus();
  };
  return (
    <div role="tablist" className={styles.tabs} onKeyDown={move} {...rest}>
      {tabs.map(([id, label]) => (
        <button
          key={id}
          type="button"
          role="tab"
          aria-selected={id === current}
          tabIndex={id === current ? 0 : -1}
          title={label}
          onClick={() => onChange(id)}
        >
          {label}
        </button>
      ))}
    </div>
  );
}

import type { ReactNode } from "react";
import { Select } from "../components/controls";
import styles from "./Settings.module.css";

/** Choices that belong together, one a line. */
export const Lines = ({ children }: { children: ReactNode }) => <div className={styles.lines}>{children}</div>;

/** The choice's name at the left, its control at the right; all controls are equally wide. */
export const Line = ({ label, children }: { label: string; children: ReactNode }) => (
  // biome-ignore lint/a11y/noLabelWithoutControl: the control is what it is given
  <label className={styles.line}>
    <span>{label}</span>
    {children}
  </label>
);

interface ChoiceProps<Value extends string> {
  label: string;
  value: Value;
  options: readonly (readonly [value: Value, label: string])[];
  disabled?: boolean;
  onChange(value: Value): void;
}

export const Choice = <Value extends string>({ label, ...rest }: ChoiceProps<Value>) => (
  <Line label={label}>
    <Select {...rest} />
  </Line>
);

/** What the choices above it mean. */
export const Note = ({ children }: { children: ReactNode }) => <p className={styles.note}>{children}</p>;

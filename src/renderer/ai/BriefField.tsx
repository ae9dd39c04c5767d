import type { ReactNode } from "react";
import { TextField } from "../components/controls";
import styles from "./BriefField.module.css";

interface BriefFieldProps {
  /** Long, with examples. On a low window the field says it on pointing. */
  label: string;
  placeholder: string;
  value: string;
  onChange(value: string): void;
  /** Stand before and after it in its line. */
  before?: ReactNode;
  children?: ReactNode;
}

/** What the user tells the assistant in a line of his own. */
export const BriefField = ({ label, placeholder, value, onChange, before, children }: BriefFieldProps) => (
  <div className={styles.brief}>
    <p>{label}</p>
    <div className={styles.line}>
      {before}
      <TextField
        value={value}
        placeholder={placeholder}
        aria-label={label}
        title={label}
        onChange={(event) => onChange(event.target.value)}
      />
      {children}
    </div>
  </div>
);

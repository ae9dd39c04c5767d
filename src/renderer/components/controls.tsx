import type { InputHTMLAttributes, ReactNode, Ref, SelectHTMLAttributes, TextareaHTMLAttributes } from "react";
import { classes } from "./classes";
import styles from "./Field.module.css";

export function TextField({
  className,
  ...rest
}: InputHTMLAttributes<HTMLInputElement> & { ref?: Ref<HTMLInputElement> }) {
  return <input type="text" className={classes(styles.input, className)} spellCheck={false} {...rest} />;
}

export function TextArea({ className, ...rest }: TextareaHTMLAttributes<HTMLTextAreaElement>) {
  return <textarea className={classes(styles.input, className)} spellCheck={false} {...rest} />;
}

interface SelectProps<Value extends string>
  extends Omit<SelectHTMLAttributes<HTMLSelectElement>, "onChange" | "value"> {
  value: Value;
  options: readonly (readonly [value: Value, label: string, title?: string])[];
  /** Under a heading of their own. */
  more?: { label: string; options: readonly (readonly [value: Value, label: string])[] };
  onChange(value: Value): void;
}

export function Select<Value extends string>({
  value,
  options,
  more,
  onChange,
  className,
  ...rest
}: SelectProps<Value>) {
  return (
    <select
      className={classes(styles.input, className)}
      value={value}
      // A narrow one cuts its label.
      title={[...options, ...(more?.options ?? [])].find(([option]) => option === value)?.[1]}
      onChange={(event) => onChange(event.target.value as Value)}
      {...rest}
    >
      {options.map(([option, label, title], index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two rooms may have the same name
        <option key={index} value={option} title={title}>
          {label}
        </option>
      ))}
      {more && (
        <optgroup label={more.label}>
          {more.options.map(([option, label]) => (
            <option key={option} value={option}>
              {label}
            </option>
          ))}
        </optgroup>
      )}
    </select>
  );
}

interface CheckProps {
  checked: boolean;
  onChange(checked: boolean): void;
  disabled?: boolean;
  title?: string;
  children: ReactNode;
}

export function Check({ checked, onChange, disabled, title, children }: CheckProps) {
  return (
    <label className={styles.check} title={title}>
      <input
        type="checkbox"
        checked={checked}
        disabled={disabled}
        onChange={(event) => onChange(event.target.checked)}
      />
      <span>{children}</span>
    </label>
  );
}

import { useRef, useState } from "react";
import { classes } from "./classes";
import styles from "./Field.module.css";
import { draftNumber, stepped } from "./numberDraft";

interface NumberFieldProps {
  value: number | null | undefined;
  onChange(value: number): void;
  /** Store every complete number while it is typed, or only on Enter and when the field is left. */
  store?: "typing" | "leaving";
  /** Whether there can be such a value. If not, the field gives back what it held when it is left, and tells so. */
  accepts?: (value: number) => boolean;
  onRefused?: () => void;
  /** What an emptied field stores when it is left; without it the last value comes back. */
  empty?: () => void;
  /** Bounds and step of the arrow keys; a typed value is stored as typed. */
  min?: number;
  max?: number;
  step?: number;
  /** Room for so many characters, and for more when they are there, in place of all the room there is. */
  digits?: number;
  disabled?: boolean;
  title?: string;
  /** Shown while there is no value. */
  placeholder?: string;
  "aria-label"?: string;
}

/**
 * A number that can be typed in peace: the field keeps its own text while it has the focus ("0", "0.", "-" are on the
 * way to a number), and follows the stored value otherwise.
 */
export function NumberField({
  value,
  onChange,
  store = "typing",
  accepts = () => true,
  onRefused,
  empty,
  min,
  max,
  step = 1,
  digits,
  ...rest
}: NumberFieldProps) {
  const [draft, setDraft] = useState<string | null>(null);
  const found = useRef(value);
  const known = typeof value === "number" && Number.isFinite(value);

  const pass = (text: string) => {
    const number = draftNumber(text);
    if (number !== null && number !== value && accepts(number)) onChange(number);
  };
  const finish = () => {
    if (draft === null) return;
    const number = draftNumber(draft);
    if (number !== null && !accepts(number)) {
      giveBack();
      onRefused?.();
      return;
    }
    if (draft.trim() === "") empty?.();
    else pass(draft);
    setDraft(null);
  };
  /** What the field held when it was entered. */
  const giveBack = () => {
    setDraft(null);
    if (typeof found.current === "number" && found.current !== value) onChange(found.current);
  };
  const turn = (direction: 1 | -1) => {
    const from = draftNumber(draft ?? "") ?? (known ? value : 0);
    const next = stepped(from, direction * step, min, max);
    setDraft(store === "leaving" ? String(next) : null);
    if (store === "typing") onChange(next);
  };

  return (
    <input
      {...rest}
      type="text"
      inputMode="decimal"
      className={classes(styles.input, styles.number, digits && styles.short)}
      style={digits ? { minWidth: `calc(${digits}ch + 20px)` } : undefined}
      value={draft ?? (known ? String(value) : "")}
      onChange={(event) => {
        setDraft(event.target.value);
        if (store === "typing") pass(event.target.value);
      }}
      onFocus={(event) => {
        found.current = value;
        event.target.select();
      }}
      onBlur={finish}
      onKeyDown={(event) => {
        if (event.key === "Enter") finish();
        if (event.key === "Escape") giveBack();
        if (event.key !== "ArrowUp" && event.key !== "ArrowDown") return;
        event.preventDefault();
        turn(event.key === "ArrowUp" ? 1 : -1);
      }}
    />
  );
}

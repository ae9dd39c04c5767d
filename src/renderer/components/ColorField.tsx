import { classes } from "./classes";
import styles from "./Swatch.module.css";

interface ColorFieldProps {
  /** "#rrggbb". */
  value: string;
  onChange(color: string): void;
  title?: string;
  className?: string;
  "aria-label"?: string;
}

/** A swatch that opens the system's colour picker. */
export function ColorField({ onChange, className, ...rest }: ColorFieldProps) {
  return (
    <input
      type="color"
      className={classes(styles.picker, className)}
      onChange={(event) => onChange(event.target.value)}
      {...rest}
    />
  );
}

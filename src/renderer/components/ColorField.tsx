import styles from "./ColorField.module.css";
import { classes } from "./classes";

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
      className={classes(styles.color, className)}
      onChange={(event) => onChange(event.target.value)}
      {...rest}
    />
  );
}

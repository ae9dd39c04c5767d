import type { ButtonHTMLAttributes, Ref } from "react";
import styles from "./Button.module.css";
import { classes } from "./classes";

interface ButtonProps extends ButtonHTMLAttributes<HTMLButtonElement> {
  /** One primary button a screen: the step that leads on. "quiet" has no frame until it is pointed at. */
  tone?: "plain" | "primary" | "quiet" | "danger";
  small?: boolean;
  /** Stays pressed, for tools and modes. */
  on?: boolean;
  ref?: Ref<HTMLButtonElement>;
}

export function Button({ tone = "plain", small, on, className, type = "button", ...rest }: ButtonProps) {
  return (
    <button
      type={type}
      aria-pressed={on}
      className={classes(styles.button, styles[tone], small && styles.small, className)}
      {...rest}
    />
  );
}

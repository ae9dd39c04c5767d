import type { ButtonHTMLAttributes } from "react";
import { classes } from "./classes";
import styles from "./LinkButton.module.css";

/** A few words of a text that lead on: they look like a link, and stay in the application. */
export function LinkButton({ className, ...rest }: ButtonHTMLAttributes<HTMLButtonElement>) {
  return <button type="button" className={classes(styles.link, className)} {...rest} />;
}

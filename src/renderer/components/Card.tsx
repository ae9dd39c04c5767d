import type { ReactNode } from "react";
import styles from "./Card.module.css";
import { classes } from "./classes";

interface CardProps {
  title?: ReactNode;
  /** Stands at the right end of the title's line. */
  aside?: ReactNode;
  className?: string;
  children: ReactNode;
}

/** A group of things that belong together. */
export function Card({ title, aside, className, children }: CardProps) {
  return (
    <section className={classes(styles.card, className)}>
      {(title || aside) && (
        <header className={styles.head}>
          <h2>{title}</h2>
          {aside}
        </header>
      )}
      {children}
    </section>
  );
}

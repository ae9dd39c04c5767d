import type { ReactNode } from "react";
import { classes } from "./classes";
import styles from "./Table.module.css";

interface TableProps {
  /** Titles; numbers stand at the right, in cells of the class "number". `whole` spells a short title out. */
  columns: readonly (string | { number: string; whole?: string })[];
  /** One row stands out, which has `aria-selected`. Its colour reaches a little beyond its words. */
  marks?: boolean;
  className?: string;
  /** The rows. */
  children: ReactNode;
}

/** Rows that scroll under their titles. */
export function Table({ columns, marks, className, children }: TableProps) {
  return (
    <div className={classes(styles.frame, marks && styles.marks, className)}>
      <table>
        <thead>
          <tr>
            {columns.map((column) =>
              typeof column === "string" ? (
                <th key={column}>{column}</th>
              ) : (
                <th key={column.number} className="number" title={column.whole}>
                  {column.number}
                </th>
              ),
            )}
          </tr>
        </thead>
        <tbody>{children}</tbody>
      </table>
    </div>
  );
}

import { ownName } from "../../shared/interpretation/heuristic";
import styles from "./NameInDrawing.module.css";

/** A layer's or block's name on one line; the external drawing that it came with gives way first. */
export function NameInDrawing({ children: name }: { children: string }) {
  const own = ownName(name);
  return (
    <span className={styles.name} title={name}>
      <span className={styles.drawing}>{name.slice(0, -own.length)}</span>
      <span className={styles.own}>{own}</span>
    </span>
  );
}

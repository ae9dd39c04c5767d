import { ownName } from "../../shared/interpretation/heuristic";
import styles from "./NameInDrawing.module.css";

/** A layer's or block's name on one line. The name of an external drawing that it came with is only in the tooltip. */
export const NameInDrawing = ({ children: name }: { children: string }) => (
  <span className={styles.name} title={name}>
    {ownName(name)}
  </span>
);

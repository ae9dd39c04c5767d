import { ownName } from "../../shared/interpretation/heuristic";
import styles from "./NameInDrawing.module.css";

interface NameInDrawingProps {
  children: string;
  /** What is known of it beside its name. */
  note?: string;
}

/** A layer's or block's name. The external drawing that it came with is only in the tooltip. */
export const NameInDrawing = ({ children: name, note }: NameInDrawingProps) => (
  <span className={styles.name} title={note ? `${name}\n${note}` : name}>
    {ownName(name)}
  </span>
);

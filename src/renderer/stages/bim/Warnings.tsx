/*
 * Shows the reading messages of a drawing as a drop-down whose closed line carries a label, a
 * count and the first message. Warnings take that line whenever there are some; otherwise the
 * findings do.
 */
import { sortWarnings } from "../../building/findings";
import { classes } from "../../components/classes";
import { DropDown } from "../../components/DropDown";
import styles from "./Warnings.module.css";

/** One line until it is opened: what should be looked at, or else how the drawing was read. */
export function Warnings({ lines }: { lines: readonly string[] }) {
  const { warnings, findings } = sortWarnings(lines);
  const isFine = warnings.length === 0;
  // With two warnings and five findings the line counts 2 and shows the first warning. With
  // neither, this is undefined and the count is 0.
  const [first] = isFine ? findings : warnings;
  return (
    <DropDown
      className={classes(styles.box, isFine && styles.fine)}
      title={first}
      summary={
        <>
          <strong>{isFine ? "Ανάγνωση:" : "Προειδοποιήσεις:"}</strong>
          <span className={styles.count}>{(isFine ? findings : warnings).length}</span>
          <span className={styles.first}>{first}</span>
        </>
      }
    >
      <List lines={warnings} />
      {!isFine && findings.length > 0 && <h3 className={styles.next}>Πώς διαβάστηκε το σχέδιο</h3>}
      <List lines={findings} />
    </DropDown>
  );
}

/**
 * An empty list gives false, which React renders as nothing. The text is the key, so lines should
 * differ.
 */
const List = ({ lines }: { lines: readonly string[] }) =>
  lines.length > 0 && (
    <ul className={styles.list}>
      {lines.map((line) => (
        <li key={line}>{line}</li>
      ))}
    </ul>
  );

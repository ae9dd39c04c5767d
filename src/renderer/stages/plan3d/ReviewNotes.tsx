import type { Plan3DSheet } from "../../../shared/plan3d/types";
import { classes } from "../../components/classes";
import { COLORS } from "../../plan3d/editor/colors";
import { assemblyOf } from "../../plan3d/sheetCache";
import styles from "./ReviewCard.module.css";

type Meaning = readonly [color: string, text: string, isOutline?: boolean];

const WALL: Meaning = [COLORS.wall, "τοίχος στο μοντέλο"];
const OF_READ_WALLS: readonly Meaning[] = [
  [COLORS.proposedWall, "υποψήφιος τοίχος (κλικ για να μπει)", true],
  [COLORS.unseenWall, "τοίχος χωρίς γραμμές του σχεδίου από κάτω"],
];
const OTHERS: readonly Meaning[] = [
  [COLORS.door, "πόρτα / μπαλκονόπορτα"],
  [COLORS.window, "παράθυρο"],
  [COLORS.drawnPiece, "έπιπλο του σχεδίου"],
  [COLORS.addedPiece, "έπιπλο που προστέθηκε"],
];

/** What the plan's colours mean, and where its walls come from. */
export function ReviewNotes({ sheet }: { sheet: Plan3DSheet }) {
  const { mode, labels, extraFurniture, cands, notes } = sheet;
  const legend = [WALL, ...(mode === "claude" ? OF_READ_WALLS : []), ...OTHERS];
  const named = Object.values(labels).filter((label) => label !== "none" && label !== "part").length;
  return (
    <>
      <ul className={styles.legend}>
        {legend.map(([color, text, isOutline]) => (
          <li key={text}>
            <i className={classes(isOutline && styles.outline)} style={{ color }} />
            {text}
          </li>
        ))}
      </ul>
      <p>
        {wallSource(sheet)} {assemblyOf(sheet).walls.length} κομμάτια τοίχου, {named + extraFurniture.length} έπιπλα από{" "}
        {cands.length} αριθμημένα αντικείμενα.
      </p>
      {notes.length > 0 && (
        <details className={styles.notes}>
          <summary>Τι διαβάστηκε</summary>
          {notes.map((note) => (
            <p key={note}>{note}</p>
          ))}
        </details>
      )}
    </>
  );
}

function wallSource({ mode, weakLayers }: Plan3DSheet): string {
  if (mode === "claude") return "Τοίχοι με ανάγνωση από το Claude, κουμπωμένοι στις γραμμές του σχεδίου.";
  return weakLayers ? "Τοίχοι όπως βρέθηκαν στο σχέδιο, έλεγξέ τους." : "Τοίχοι από τα layers του σχεδίου.";
}

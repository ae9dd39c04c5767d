/*
 * Explains one floor's review drawing: a legend of its colours, where its walls come from, how
 * many pieces were named, and the notes of the reading. From here Claude can also check the model,
 * or read the walls anew when they came from layers. How the walls were read, the sheet's mode,
 * decides the legend, the sentence on walls and whether a new reading is offered. A link to the
 * empty rooms shows only if there are some.
 */
import { useMemo } from "react";
import type { Plan3DSheet } from "../../../shared/plan3d/types";
import { labelsOfNames } from "../../../shared/reading/furniture/blockNames";
import { counted } from "../../../shared/text/counted";
import { AccountNote } from "../../account/AccountNote";
import { AiButton } from "../../account/AiButton";
import { Button } from "../../components/Button";
import { classes } from "../../components/classes";
import { estimateCheck, estimateRead, recheckSheet, rereadWithClaude } from "../../plan3d/aiActions";
import { COLORS } from "../../plan3d/editor/colors";
import { emptyRooms } from "../../plan3d/furnishRooms";
import { assemblyOf } from "../../plan3d/sheetCache";
import { useStore } from "../../store/store";
import { Reminder } from "../../terms/Reminder";
import styles from "./ReviewCard.module.css";

/**
 * The text doubles as the list key, so no two meanings in a legend may share it. The flag is left
 * out for filled marks.
 */
type Meaning = readonly [color: string, text: string, isOutline?: boolean];

const WALL: Meaning = [COLORS.wall, "τοίχος στο μοντέλο"];
/**
 * Only in the legend of walls read by Claude; a plan from layers does not list them.
 */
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
export function ReviewNotes({ sheet, onEmptyRooms }: { sheet: Plan3DSheet; onEmptyRooms(): void }) {
  // Used only to have the empty rooms counted again: emptyRooms gets just the floor's id, so a
  // change of the model would otherwise go unnoticed by the memo.
  const bim = useStore(({ project }) => project.bim);
  const { id, mode, labels, extraFurniture, cands, notes, src, toMeters } = sheet;
  // biome-ignore lint/correctness/useExhaustiveDependencies: they are the model's
  const empty = useMemo(() => emptyRooms(id).length, [bim, id]);
  const legend = [WALL, ...(mode === "claude" ? OF_READ_WALLS : []), ...OTHERS];
  // Objects labelled none or part are no pieces of their own. Labels of bed, none, part and chair
  // count as 2, while the sentence sets them against all the numbered objects.
  const named = Object.values(labels).filter((label) => label !== "none" && label !== "part").length;
  // Counted apart from the named ones, since added pieces are not among the numbered objects of
  // the drawing.
  const added = extraFurniture.length;
  return (
    <>
      {empty > 0 && (
        <div className={styles.claude}>
          <Button small title="Ποιοι χώροι δεν έχουν έπιπλα, και ποιος τους επιπλώνει" onClick={onEmptyRooms}>
            {counted(empty, "χώρος", "χώροι")} χωρίς έπιπλα: επίπλωση ↓
          </Button>
        </div>
      )}
      <ul className={styles.legend}>
        {legend.map(([color, text, isOutline]) => (
          <li key={text}>
            <i className={classes(isOutline && styles.outline)} style={{ color }} />
            {text}
          </li>
        ))}
      </ul>
      <p>
        {wallSource(sheet)} {counted(assemblyOf(sheet).walls.length, "κομμάτι", "κομμάτια")} τοίχου,{" "}
        {counted(named, "έπιπλο", "έπιπλα")} από {cands.length} αριθμημένα αντικείμενα
        {added > 0 && ` και ${counted(added, "που προστέθηκε", "που προστέθηκαν")}`}.
      </p>
      <div className={styles.claude}>
        <AiButton
          small
          title="Το Claude βλέπει το μοντέλο πάνω στο σχέδιο και διορθώνει τοίχους, πόρτες, παράθυρα και σκάλες που δεν συμφωνούν"
          estimate={estimateCheck}
          action={() => recheckSheet(id)}
        >
          Έλεγχος με Claude
        </AiButton>
        {mode === "layers" && (
          <AiButton
            small
            title="Αν οι τοίχοι από τα layers δεν είναι σωστοί: το Claude διαβάζει την κάτοψη με το μάτι και μπορείς μετά να βάζεις και να βγάζεις τοίχους με κλικ"
            estimate={() => estimateRead([{ dxf: src, toMeters }], { forceClaude: true })}
            action={() => rereadWithClaude(id)}
          >
            Ανάγνωση τοίχων με Claude
          </AiButton>
        )}
      </div>
      <AccountNote />
      {notes.length > 0 && (
        <details className={styles.notes}>
          <summary>Τι διαβάστηκε</summary>
          {notes.map((note) => (
            <p key={note}>{note}</p>
          ))}
        </details>
      )}
      {isFromClaude(sheet) && <Reminder kind="ai" />}
    </>
  );
}

/**
 * Decides whether the AI reminder is due. One sign is enough: walls read by Claude, at least one
 * step of a fix, a label other than the one its block name gives, or an added piece marked as from
 * Claude.
 */
function isFromClaude({ mode, fix, labels, cands, extraFurniture }: Plan3DSheet): boolean {
  // What the names alone would say is the baseline. If they give bed for object 3 and the sheet
  // holds sofa, the labels differ and the reminder shows; an object whose name gives no label
  // differs as well. Entries yields its keys as text, hence the Number.
  const named = labelsOfNames(cands);
  return (
    mode === "claude" ||
    (fix?.steps.length ?? 0) > 0 ||
    Object.entries(labels).some(([n, label]) => label !== named[Number(n)]) ||
    extraFurniture.some(({ from }) => from === "claude")
  );
}

function wallSource({ mode, weakLayers }: Plan3DSheet): string {
  // Mode goes first: weakLayers matters only for walls that Claude did not read, where it turns
  // the sentence into a request to check them.
  if (mode === "claude") return "Τοίχοι με ανάγνωση από το Claude, κουμπωμένοι στις γραμμές του σχεδίου.";
  return weakLayers ? "Τοίχοι όπως βρέθηκαν στο σχέδιο, έλεγξέ τους." : "Τοίχοι από τα layers του σχεδίου.";
}

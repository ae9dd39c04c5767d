/*
 * Draws the card of one found drawing, where the user names it and says whether it is a plan, of
 * which storey and in which unit. The card holds no state of its own: what it shows comes from the
 * item it is given, and edits go out through setSheet or setUnit under the sheet's id. The storey
 * and unit choices appear only while the plan is in use.
 */
import { storeyLabel } from "../../../shared/bim/storeyLabel";
import { type DrawingUnit, UNIT_TO_METERS } from "../../../shared/dxf/units";
import { storeyFromText } from "../../../shared/reading/sheets/sheetWords";
import { classes } from "../../components/classes";
import { Select, TextField } from "../../components/controls";
import { setSheet, setUnit } from "../../drawings/folderImport";
import { isPlanInUse } from "../../plan3d/choosePlans";
import type { DrawnItem } from "../../plan3d/readSheet";
import styles from "./SheetCard.module.css";

export const KINDS = [
  ["plan", "Κάτοψη ορόφου"],
  ["other", "Άλλο σχέδιο"],
] as const;

/**
 * Select works with string values, so each storey goes in as text and is turned back with Number
 * when chosen: "-1" becomes -1.
 */
const STOREYS = [-2, -1, 0, 1, 2, 3, 4, 5, 6].map((storey) => [String(storey), storeyLabel(storey)] as const);

const UNITS: readonly DrawingUnit[] = ["mm", "cm", "m", "in", "ft"];

/** The unit that was taken; a drawing at an odd scale has none of them. */
function UnitSelect({ id, toMeters }: { id: string; toMeters: number }) {
  // The units are compared by ratio, so the tolerance is one part in a million for small and large
  // units alike. A scale of 0.002 is twice a millimetre and matches none.
  const taken = UNITS.find((unit) => Math.abs(UNIT_TO_METERS[unit] / toMeters - 1) < 1e-6) ?? "unknown";
  // The dash is offered only while no unit fits; once one does, it can't be chosen again.
  const offered = taken === "unknown" ? [taken, ...UNITS] : UNITS;
  return (
    <Select
      value={taken}
      options={offered.map((unit) => [unit, unit === "unknown" ? "—" : unit])}
      aria-label="Μονάδα"
      title="Η μονάδα του σχεδίου. Αν οι διαστάσεις δεν είναι σωστές, διάλεξε άλλη."
      onChange={(unit) => setUnit(id, unit)}
    />
  );
}

/** One drawing among those that were found: what it is called, what it is, and of which storey. */
export function SheetCard({ it }: { it: DrawnItem }) {
  const { sheet, dxf, thumb, toMeters } = it;
  const { id, title, kind, storey, sizeM, entities = dxf.entities.length, note } = sheet;
  const isPlan = isPlanInUse(it);
  // Choosing a plan reads the storey from the title again, replacing one picked by hand. Choosing
  // the other way only takes a sheet out of use if its kind wasn't "plan" to begin with, so a more
  // exact kind isn't lost.
  const choose = (choice: "plan" | "other") =>
    setSheet(
      id,
      choice === "plan"
        ? { kind: "plan", use: true, storey: storeyFromText(title) }
        : { kind: kind === "plan" ? "other" : kind, use: false },
    );
  const size = sizeM && `${sizeM.map((side) => side.toFixed(1)).join(" × ")} m`;
  return (
    <article className={classes(styles.sheet, isPlan && styles.plan)} title={isPlan ? undefined : note}>
      {thumb ? <img src={thumb} alt="" /> : <span className={styles.blank} />}
      <TextField
        className={styles.name}
        value={title}
        aria-label="Τίτλος"
        onChange={(event) => setSheet(id, { title: event.target.value, isNamed: true })}
      />
      <div>
        <Select value={isPlan ? "plan" : "other"} options={KINDS} aria-label="Είδος" onChange={choose} />
        {isPlan && (
          <Select
            value={String(storey ?? 0)}
            options={STOREYS}
            aria-label="Όροφος"
            onChange={(choice) => setSheet(id, { storey: Number(choice) })}
          />
        )}
      </div>
      <small>
        {[size, `${entities} οντότητες`].filter(Boolean).join(" · ")}
        {isPlan && <UnitSelect id={id} toMeters={toMeters} />}
      </small>
      {kind === "plan" && !isPlan && note && <small>{note}</small>}
    </article>
  );
}

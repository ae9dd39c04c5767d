/*
 * Turns a model's statistics into labelled lines of text and lists its rooms storey by storey as
 * buttons. factsOf prepares the figures as plain strings, and the component splits each at " · "
 * so that every piece gets its own span. A room button and the rest of the screen share one
 * selection, so a room chosen elsewhere shows as pressed here.
 */
import { Fragment, memo } from "react";
import type { BimModel, Space } from "../../../shared/bim/model";
import { hasImportedRoof } from "../../../shared/bim/roof/importedRoof";
import { Card } from "../../components/Card";
import styles from "./Summary.module.css";
import type { Selection } from "./useSelection";

interface SummaryProps {
  bim: BimModel;
  /** On a plan, where it can be corrected. */
  isDrawn: boolean;
  selection: Selection;
}

/** The building in figures, and its rooms. */
export const Summary = memo(({ bim, isDrawn, selection }: SummaryProps) => (
  <>
    <Card title="Σύνοψη" className={styles.card}>
      <dl className={styles.facts}>
        {factsOf(bim).map(([label, value]) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd>
              {value.split(" · ").map((piece, i) => (
                <Fragment key={piece}>
                  {i > 0 && " · "}
                  <span>{piece}</span>
                </Fragment>
              ))}
            </dd>
          </div>
        ))}
      </dl>
    </Card>
    <Card title="Χώροι ανά όροφο" className={styles.card}>
      {bim.spaces.length === 0 ? (
        <p className={styles.muted}>Δεν βρέθηκαν κλειστοί χώροι.</p>
      ) : (
        bim.storeys.map(({ index, name }) => (
          <Rooms
            key={index}
            storey={name}
            spaces={bim.spaces.filter((space) => space.storey === index)}
            selection={selection}
          />
        ))
      )}
    </Card>
    {isFromPlans(bim) && (
      <p className={styles.muted}>
        Ακρίβεια: αν ένα δωμάτιο λείπει, συνήθως υπάρχει κενό &gt; 3 cm στις γωνίες ή τοίχος σε λάθος layer.
        {isDrawn && " Αν ένα παράθυρο λείπει, πρόσθεσέ το από τη «Διόρθωση» ή ζήτα «Έλεγχο BIM από Claude»."}
      </p>
    )}
  </>
));

/**
 * A storey without rooms still gets its heading. Clicking a pressed room selects it again; it
 * doesn't clear the selection.
 */
function Rooms({ storey, spaces, selection }: { storey: string; spaces: readonly Space[]; selection: Selection }) {
  return (
    <section className={styles.rooms}>
      <h3>{storey}</h3>
      {spaces.map(({ id, name, area }) => (
        <button key={id} type="button" aria-pressed={selection.body?.id === id} onClick={() => selection.select(id)}>
          <span>{name}</span>
          <span>{area.toFixed(2)} m²</span>
        </button>
      ))}
    </section>
  );
}

/** Imported models have no lines that walls were found in. */
const isFromPlans = ({ stats }: BimModel): boolean => stats.plans !== 0;

/** Imported models know fewer of the figures. */
export function factsOf(bim: BimModel): [label: string, value: string][] {
  const { storeys, stats } = bim;
  // Left undefined for an imported model, even if its statistics hold a number, so that its line
  // shows a dash.
  const pairCoverage = isFromPlans(bim) ? stats.pairCoverage : undefined;
  // A missing count reads as 0, while measure below shows a dash for a missing area and "0 m²" for
  // a real zero.
  const count = (name: string) => stats[name] ?? 0;
  const measure = (name: string) => (stats[name] === undefined ? "—" : `${stats[name]} m²`);
  // The labels serve as React keys in Summary, so no two may be equal. Without a number of plans
  // the model counts as one plan; a stated 0, the mark of an imported model, stays 0.
  return [
    ["Όροφοι / κατόψεις", `${storeys.length} / ${stats.plans ?? 1}`],
    ["Τοίχοι", `${count("walls")}`],
    ["Πόρτες / Παράθυρα", `${count("doors")} / ${count("windows")}`],
    ["Χώροι", `${count("spaces")}`],
    ["Κλίμακες / Εξώστες", `${count("stairs")} / ${count("balconies")}`],
    ["Υποστυλώματα", `${count("columns")}`],
    ["Εμβαδόν αποτυπώματος", measure("footprintArea")],
    ["Καθαρό εμβαδόν χώρων", measure("totalArea")],
    ["Κάλυψη ζευγών γραμμών", pairCoverage === undefined ? "—" : `${Math.round(pairCoverage * 100)}%`],
    ["Πάχη τοίχων", thicknessesOf(stats)],
    ["Στέγη", roofText(bim)],
  ];
}

function thicknessesOf(stats: BimModel["stats"]): string {
  // Up to four numbered thicknesses, kept in that order. A missing one is dropped by the empty
  // array; a missing share reads as 0. So 0.25 with a share of 0.62 becomes "0.25 m (62%)".
  const modes = [1, 2, 3, 4].flatMap((k) => {
    const thickness = stats[`wallThickness${k}`];
    const share = stats[`wallThickness${k}Share`] ?? 0;
    return thickness === undefined ? [] : `${thickness.toFixed(2)} m (${Math.round(share * 100)}%)`;
  });
  // The separator must stay the one that Summary splits at. With no thickness the joined text is
  // empty and the dash takes its place.
  return modes.join(" · ") || "—";
}

function roofText(bim: BimModel): string {
  const { roof } = bim;
  // Without a roof of its own, the model may still have one from its file, which has no type or
  // pitch to show.
  if (!roof) return hasImportedRoof(bim) ? "όπως στο αρχείο" : "—";
  if (roof.type === "flat") return "δώμα";
  return `${roof.type === "hip" ? "τετράριχτη" : "δίρριχτη"} ${roof.pitchDeg}°`;
}

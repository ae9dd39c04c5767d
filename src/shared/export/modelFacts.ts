/*
 * Turns a model and its statistics into pairs of a Greek label and ready text. A count that is
 * absent becomes 0, but an absent area becomes a dash, so that what is unknown doesn't read as
 * nothing. Thicknesses and roof are put into words by helpers, which fall back to the same dash.
 */
import type { BimModel } from "../bim/model";
import { hasImportedRoof } from "../bim/roof/importedRoof";

/** Imported models have no lines that walls were found in. */
export const isFromPlans = ({ stats }: BimModel): boolean => stats.plans !== 0;

/** The building in figures. Imported models know fewer of them. */
export function modelFacts(bim: BimModel): [label: string, value: string][] {
  const { storeys, stats } = bim;
  // Dropped when the model has 0 plans, even if the figure is there. Without a plans entry a model
  // still passes as drawn, and its plans show as 1.
  const pairCoverage = isFromPlans(bim) ? stats.pairCoverage : undefined;
  const count = (name: string) => stats[name] ?? 0;
  const measure = (name: string) => (stats[name] === undefined ? "—" : `${stats[name]} m²`);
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
  // Gaps are skipped and don't end the list. A thickness of 0.25 with a share of 0.6 gives "0.25 m
  // (60%)".
  const modes = [1, 2, 3, 4].flatMap((k) => {
    const thickness = stats[`wallThickness${k}`];
    const share = stats[`wallThickness${k}Share`] ?? 0;
    return thickness === undefined ? [] : `${thickness.toFixed(2)} m (${Math.round(share * 100)}%)`;
  });
  // Joining an empty list gives "", which "??" would let through.
  return modes.join(" · ") || "—";
}

function roofText(bim: BimModel): string {
  const { roof } = bim;
  if (!roof) return hasImportedRoof(bim) ? "όπως στο αρχείο" : "—";
  if (roof.type === "flat") return "δώμα";
  return `${roof.type === "hip" ? "τετράριχτη" : "δίρριχτη"} ${roof.pitchDeg}°`;
}

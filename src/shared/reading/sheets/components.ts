import type { DxfModel } from "../../dxf/model";
import { type EntityGroup, Footprints } from "./footprints";
import { openSheets } from "./sheetBorders";
import type { Sheet } from "./takeApart";

/** Metres between things that don't hang together. */
export const GAP = 1.2;
const MOST_CELLS = 3_000_000;

/**
 * The groups of a drawing that stand apart, those on framed sheets each for itself; `cell`, the gap in drawing units,
 * is the measure of their `cells`.
 */
export function components(
  dxf: DxfModel,
  toMeters: number,
  gapM: number,
  notes: string[],
): { comps: EntityGroup[]; cell: number; sheet?: Sheet } {
  const metre = 1 / (toMeters || 1);
  const cell = gapM * metre;
  const { entities, blocks, bbox } = dxf;
  if (entities.length === 0 || !bbox) return { comps: [], cell };
  const prints = new Footprints(entities, blocks, bbox, cell, { total: MOST_CELLS, each: Number.POSITIVE_INFINITY });
  if (prints.isCut) {
    notes.push("Πολύ μεγάλο σχέδιο: ο χωρισμός σε επιμέρους σχέδια έγινε με μέρος της γεωμετρίας.");
  }
  const sheet: Sheet = { dxf, prints, cell, metre, extent: bbox, opened: 0 };
  const comps = prints.groups([...entities.keys()]).flatMap((group) => openSheets(sheet, group));
  if (sheet.opened === 1) {
    notes.push("1 φύλλο με πλαίσιο ανοίχτηκε: τα σχέδια μέσα τους αντιμετωπίζονται χωριστά.");
  } else if (sheet.opened > 1) {
    notes.push(`${sheet.opened} φύλλα με πλαίσιο ανοίχτηκαν: τα σχέδια μέσα τους αντιμετωπίζονται χωριστά.`);
  }
  return { comps, cell, sheet };
}

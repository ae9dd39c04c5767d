import type { DxfModel } from "../../dxf/model";
import { perRecord } from "../../perRecord";
import { counted } from "../../text/counted";
import { type EntityGroup, Footprints } from "./footprints";
import { openSheets } from "./sheetBorders";
import type { Sheet } from "./takeApart";

/** Metres between things that don't hang together. */
export const GAP = 1.2;
const MOST_CELLS = 3_000_000;

interface Components {
  comps: EntityGroup[];
  cell: number;
  sheet?: Sheet;
}

/**
 * The groups of a drawing that stand apart, those on framed sheets each for itself; `cell`, the gap in drawing units,
 * is the measure of their `cells`.
 */
export function components(dxf: DxfModel, toMeters: number, gapM: number, notes: string[]): Components {
  const { told, ...found } = groupsOf(dxf, `${toMeters || 1} ${gapM}`);
  notes.push(...told);
  return found;
}

/** Once for both ways to use them: most of the work of taking a sheet apart is here. */
const groupsOf = perRecord((dxf: DxfModel, measure: string): Components & { told: string[] } => {
  const [toMeters, gapM] = measure.split(" ").map(Number);
  const metre = 1 / toMeters;
  const cell = gapM * metre;
  const told: string[] = [];
  const { entities, bbox } = dxf;
  if (entities.length === 0 || !bbox) return { comps: [], cell, told };
  const prints = new Footprints(entities, dxf, bbox, cell, { total: MOST_CELLS, each: Number.POSITIVE_INFINITY });
  if (prints.isCut) {
    told.push("Πολύ μεγάλο σχέδιο: ο χωρισμός σε επιμέρους σχέδια έγινε με μέρος της γεωμετρίας.");
  }
  const sheet: Sheet = { dxf, prints, cell, metre, extent: bbox, opened: 0, parting: [] };
  const comps = prints.groups([...entities.keys()]).flatMap((group) => openSheets(sheet, group));
  if (sheet.opened > 0) {
    const sheets = counted(sheet.opened, "φύλλο με πλαίσιο ανοίχτηκε", "φύλλα με πλαίσιο ανοίχτηκαν");
    told.push(`${sheets}: τα σχέδια μέσα ${sheet.opened === 1 ? "του" : "τους"} αντιμετωπίζονται χωριστά.`);
  }
  // Where everything is hidden, nothing tells its drawings apart.
  return { comps: comps.some(({ drawn }) => drawn > 0) ? comps : [], cell, sheet, told };
});

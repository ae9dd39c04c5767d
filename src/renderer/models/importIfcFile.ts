import type { BimModel, Storey } from "../../shared/bim/model";
import type { BuildParams } from "../../shared/bim/params";
import { type IfcImportReport, importIfc } from "../../shared/ifc/import/importIfc";
import { rederiveImportedModel } from "../../shared/meshes/rederive";
import { withDerivedRooms } from "../../shared/meshes/sectionRooms";
import { counted } from "../../shared/text/counted";
import { csgBoolean } from "./meshBooleans";
import { NO_GEOMETRY, usualHeight } from "./meshesToBim";
import type { ModelImportOptions, ModelImportResult } from "./modelImport";

/** The building in an IFC text, with rooms and storeys also where the file has none. */
export function importIfcFile(
  text: string,
  name: string,
  params: Pick<BuildParams, "storeyHeight">,
  { csg = true, last, onProgress }: ModelImportOptions,
): ModelImportResult {
  const found = importIfc(text, name, params, { csg: csg ? csgBoolean : undefined, last, onProgress });
  const { walls, slabs, spaces, columns, imported = [] } = found.bim;
  if ([walls, slabs, spaces, columns, imported].every(({ length }) => length === 0)) throw new Error(NO_GEOMETRY);
  const { bim, added, warnings } = haveOneHeight(found.bim.storeys)
    ? withStoreysRead(found.bim, params.storeyHeight)
    : withDerivedRooms(found.bim);
  const rooms = ` ${added} χώροι εντοπίστηκαν από την τομή του μοντέλου (χωρίς IfcSpace) — μετονόμασέ τους στην καρτέλα Στοιχεία ή από το Claude.`;
  const ownHeight = bim.storeys === found.bim.storeys ? {} : usualHeight(bim.storeys[0].height);
  return {
    bim,
    params: { ...found.params, storeys: bim.storeys.length, ...ownHeight },
    source: "ifc",
    summary: summaryOf({ ...found.info, storeys: bim.storeys }) + (added > 0 ? rooms : ""),
    warnings: [...found.warnings, ...warnings],
  };
}

/** Some programs write all storeys at one height, so that they would lie in each other. */
const haveOneHeight = (storeys: readonly Storey[]): boolean =>
  storeys.length > 1 && storeys.every(({ elevation }) => Math.abs(elevation - storeys[0].elevation) < 0.5);

function withStoreysRead(model: BimModel, storeyHeight: number) {
  const { bim, notes } = rederiveImportedModel(model, storeyHeight);
  return { bim, added: bim.stats.derivedRooms ?? 0, warnings: [`Όροφοι: ${notes.join(" · ").replace(/\.$/, "")}.`] };
}

function summaryOf({
  schema,
  application,
  storeys,
  converted,
  booleans,
}: Omit<IfcImportReport, "storeys"> & { storeys: readonly unknown[] }): string {
  const { walls, wallsAsMesh, openings, slabs, spaces, columns, meshes } = converted;
  const { total, solved, failed, skipped } = booleans;
  const counts = [
    counted(storeys.length, "όροφος", "όροφοι"),
    `${counted(walls, "τοίχος", "τοίχοι")} (${counted(openings, "άνοιγμα", "ανοίγματα")})`,
    counted(slabs, "πλάκα", "πλάκες"),
    counted(spaces, "χώρος", "χώροι"),
    counted(columns, "υποστύλωμα", "υποστυλώματα"),
    `${meshes} στοιχεία ως γεωμετρία${wallsAsMesh > 0 ? ` (${wallsAsMesh} τοίχοι μη ορθογωνικοί)` : ""}.`,
  ];
  const cuts = [
    `${solved}/${total} με CSG`,
    ...(failed > 0 ? [`${failed} απέτυχαν`] : []),
    ...(skipped > 0 ? [`${skipped} παραλείφθηκαν`] : []),
  ];
  const source = `IFC ${schema} (${application || "άγνωστη εφαρμογή"})`;
  return `${source}: ${counts.join(", ")}${total > 0 ? ` Boolean αποκοπές: ${cuts.join(", ")}.` : ""}`;
}

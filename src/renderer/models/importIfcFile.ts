import type { BimModel } from "../../shared/bim/model";
import type { BuildParams } from "../../shared/bim/params";
import { netArea } from "../../shared/bim/spaces";
import { type IfcImportReport, type IfcImportResult, importIfc } from "../../shared/ifc/import/importIfc";
import { withEnclosedStoreys } from "../../shared/meshes/enclosedStoreys";
import { withoutHelperLevels } from "../../shared/meshes/helperLevels";
import { withFlatRoofs } from "../../shared/meshes/realRooms";
import { withStoreysRead } from "../../shared/meshes/rederive";
import { isOpen, withDerivedRooms } from "../../shared/meshes/sectionRooms";
import { counted } from "../../shared/text/counted";
import { csgBoolean } from "./meshBooleans";
import { NO_GEOMETRY, usualHeight } from "./meshesToBim";
import type { ModelImportOptions, ModelImportResult } from "./modelImport";

/** The building in an IFC text, with rooms and storeys also where the file has none. */
export function importIfcFile(
  text: string,
  name: string,
  params: Pick<BuildParams, "storeyHeight">,
  { csg = true, last, lastRooms, onProgress }: ModelImportOptions,
): ModelImportResult {
  const found = importIfc(text, name, params, {
    csg: csg ? csgBoolean : undefined,
    ...{ last, lastRooms, onProgress },
  });
  const { walls, slabs, spaces, columns, imported = [] } = found.bim;
  if ([walls, slabs, spaces, columns, imported].every(({ length }) => length === 0)) throw new Error(NO_GEOMETRY);
  const roofed = withFlatRoofs(found.bim);
  const { bim: onStoreys, notes } = tellStoreys(found)
    ? withoutHelperLevels(roofed)
    : withStoreysRead(roofed, params.storeyHeight);
  const { bim: withRooms, added, warnings } = withDerivedRooms(withTerraces(onStoreys));
  const bim = withEnclosedStoreys(withRooms);
  const rooms = ` ${counted(added, "χώρος εντοπίστηκε", "χώροι εντοπίστηκαν")} από την τομή του μοντέλου (χωρίς IfcSpace) — μετονόμασέ τους στην καρτέλα Στοιχεία ή από το Claude.`;
  const ownHeight = onStoreys.storeys === found.bim.storeys ? {} : usualHeight(bim.storeys[0].height);
  return {
    bim,
    params: { ...found.params, storeys: bim.storeys.length, ...ownHeight },
    source: "ifc",
    summary: summaryOf({ ...found.info, storeys: bim.storeys }) + (added > 0 ? rooms : ""),
    warnings: [...found.warnings, ...notes.map((note) => `Όροφοι: ${note}.`), ...warnings],
  };
}

/** Some programs write no storeys, or all at one height, so that they would lie in each other. */
const tellStoreys = ({ info, bim: { storeys } }: IfcImportResult): boolean =>
  info.counts.IFCBUILDINGSTOREY === 1 ||
  storeys.some(({ elevation }) => Math.abs(elevation - storeys[0].elevation) >= 0.5);

/** Rooms of the file that lie on its roof have no ceiling, and don't count as floor area. */
function withTerraces(bim: BimModel): BimModel {
  const spaces = bim.spaces.map((room) => (isOpen(bim, room) ? { ...room, isOpen: true as const } : room));
  return { ...bim, spaces, stats: { ...bim.stats, totalArea: netArea({ spaces, slabs: bim.slabs }) } };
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
    `${counted(meshes, "στοιχείο", "στοιχεία")} ως γεωμετρία${wallsAsMesh > 0 ? ` (${counted(wallsAsMesh, "τοίχος μη ορθογωνικός", "τοίχοι μη ορθογωνικοί")})` : ""}.`,
  ];
  const cuts = [
    `${solved}/${total} με CSG`,
    ...(failed > 0 ? [`${failed} απέτυχαν`] : []),
    ...(skipped > 0 ? [`${skipped} παραλείφθηκαν`] : []),
  ];
  const source = `IFC ${schema} (${application || "άγνωστη εφαρμογή"})`;
  return `${source}: ${counts.join(", ")}${total > 0 ? ` Boolean αποκοπές: ${cuts.join(", ")}.` : ""}`;
}

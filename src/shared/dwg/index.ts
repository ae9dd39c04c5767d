import { counted } from "../text/counted";
import { messageOf } from "../text/messageOf";
import { DwgContainer } from "./container";
import type { DocumentStats, DwgDocument } from "./document";
import { readDocument } from "./objects";
import { DwgParseError } from "./parseError";
import { dwgToDxf } from "./toDxf";

/** Versions that are read here, by their code in the file's first bytes. */
export const NATIVE_DWG_VERSIONS: ReadonlyMap<string, string> = new Map([
  ["AC1015", "AutoCAD 2000"],
  ["AC1018", "AutoCAD 2004"],
  ["AC1021", "AutoCAD 2007"],
  ["AC1024", "AutoCAD 2010"],
  ["AC1027", "AutoCAD 2013"],
  ["AC1032", "AutoCAD 2018"],
]);

export const VERSION_NAMES: ReadonlyMap<string, string> = new Map([
  ...NATIVE_DWG_VERSIONS,
  ["AC1.50", "R2.05"],
  ["AC1002", "R2.5"],
  ["AC1004", "R9"],
  ["AC1006", "R10"],
  ["AC1009", "R11/12"],
  ["AC1012", "R13"],
  ["AC1014", "R14"],
]);

/** Says in a complete sentence why a file needs the external converter. */
export class DwgUnsupportedError extends Error {}

export interface DwgReadResult {
  /** The drawing as DXF text. */
  text: string;
  version: string;
  versionName: string;
  summary: string;
  warnings: string[];
  stats: {
    objects: number;
    entities: number;
    parsed: number;
    failed: number;
    crcBad: number;
    modelSpace: number;
    blocks: number;
    unknownTypes: Map<string, number>;
  };
}

/** Null for what is no DWG. */
export function dwgVersionOf(bytes: Uint8Array): { code: string; name: string } | null {
  const code = String.fromCharCode(...bytes.subarray(0, 6));
  return /^AC[\d.]{4}$/.test(code) ? { code, name: VERSION_NAMES.get(code) ?? code } : null;
}

/** Reads a DWG file of AutoCAD 2000 to 2018. Throws a `DwgUnsupportedError` for every file that it can't read well. */
export function readDwgNative(bytes: Uint8Array): DwgReadResult {
  const version = dwgVersionOf(bytes);
  if (!version) throw new DwgUnsupportedError("Το αρχείο δεν είναι DWG.");
  const { code, name } = version;
  if (!NATIVE_DWG_VERSIONS.has(code)) {
    throw new DwgUnsupportedError(`DWG ${name} (${code}): χωρίς εγγενή ανάγνωση.`);
  }
  try {
    const document = readDocument(new DwgContainer(bytes));
    refuseDamaged(document);
    return resultOf(document, name);
  } catch (error) {
    throw new DwgUnsupportedError(`Εγγενής ανάγνωση DWG: ${messageOf(error)}`);
  }
}

const LEAST_INTACT = 0.98;
const LEAST_ON_LAYERS = 0.98;
const MOST_FAILED = 0.05;

/** A drawing of which much is missing would be taken for the whole. */
function refuseDamaged({ layers, entities, stats }: DwgDocument): void {
  const { objects, crcBad, failed, layerResolved } = stats;
  if (layers.size === 0 || entities.length === 0) throw new DwgParseError("δεν βρέθηκαν οντότητες.");
  const intact = 1 - crcBad / objects;
  if (intact < LEAST_INTACT) {
    throw new DwgParseError(`έλεγχος ακεραιότητας (${percent(intact)} % σωστά αντικείμενα).`);
  }
  const onLayers = layerResolved / entities.length;
  if (onLayers < LEAST_ON_LAYERS) throw new DwgParseError(`τα layers δεν αντιστοιχίζονται (${percent(onLayers)} %).`);
  if (failed / stats.entities > MOST_FAILED) {
    throw new DwgParseError(`${failed} από ${stats.entities} οντότητες δεν διαβάστηκαν.`);
  }
}

const percent = (share: number): string => (share * 100).toFixed(1);

function resultOf(document: DwgDocument, versionName: string): DwgReadResult {
  const { version, layers, entities, stats } = document;
  const { text, stats: written } = dwgToDxf(document);
  const { modelSpace, blocks, skippedPaperSpace } = written;
  const { layerResolved: _, errors, ...counts } = stats;
  const read = `${entities.length.toLocaleString("el-GR")} οντότητες, ${layers.size} layers, ${blocks} blocks`;
  return {
    text,
    version,
    versionName,
    summary: `DWG ${versionName}: ${read} (εγγενής ανάγνωση, χωρίς ODA).`,
    warnings: warningsOf(stats, skippedPaperSpace),
    stats: { ...counts, modelSpace, blocks },
  };
}

/** Entities without a shape of their own, and those of sheets. */
const NOT_MISSED = /^(BLOCK|ENDBLK|SEQEND|VIEWPORT|VERTEX_MESH|VERTEX_PFACE.*)$/;

function warningsOf({ failed, errors, unknownTypes }: DocumentStats, skippedPaperSpace: number): string[] {
  const warnings: string[] = [];
  if (failed > 0) {
    const reasons = [...errors.keys()].slice(0, 3).join("; ");
    warnings.push(`${counted(failed, "οντότητα δεν διαβάστηκε", "οντότητες δεν διαβάστηκαν")} (${reasons}).`);
  }
  const missed = [...unknownTypes].filter(([type]) => !NOT_MISSED.test(type));
  if (missed.length > 0) {
    warnings.push(`Δεν μεταφέρθηκαν: ${missed.map(([type, count]) => `${type} ×${count}`).join(", ")}.`);
  }
  if (skippedPaperSpace > 0) {
    warnings.push(
      `${counted(skippedPaperSpace, "οντότητα του χώρου χαρτιού (layouts) αγνοήθηκε", "οντότητες του χώρου χαρτιού (layouts) αγνοήθηκαν")}.`,
    );
  }
  return warnings;
}

/*
 * Yields the text of a DXF drawing for a path that may hold either DXF or DWG. The name decides
 * first, then the opening bytes, and both ways to a DWG end in the converter. Plain text is
 * decoded only after both checks.
 */
import { basename } from "node:path";
import { KIND_OF, whereModelsOpen } from "../../shared/channels/folder";
import type { DrawingFile, Preferences } from "../../shared/channels/records";
import { decodeDxfBuffer } from "../../shared/text/decode";
import { convertDwgToDxf } from "../dwg/convertDwgToDxf";
import type { OpenRequest } from "../shell/shell";
import { extensionOf } from "./extensionOf";
import { ALL_FILES } from "./filters";
import { readPlain } from "./readPlain";

export const OPEN_DRAWING: OpenRequest = {
  title: "Άνοιγμα DXF / DWG",
  what: "file",
  filters: [
    { name: "Σχέδια CAD (DXF, DWG)", extensions: ["dxf", "dwg"] },
    { name: "DXF", extensions: ["dxf"] },
    { name: "DWG", extensions: ["dwg"] },
    ALL_FILES,
  ],
};

/** A DWG is known by its name or, under another name, by its first bytes. */
export async function readDxfPath(path: string, preferences: Preferences = {}): Promise<DrawingFile> {
  if (/\.dwg$/i.test(path)) return convertDwgToDxf(path, preferences);
  // Judged by name before any reading, so even a missing IFC gets this advice.
  if (KIND_OF.get(extensionOf(path)) === "model") throw new Error(whereModelsOpen(basename(path)));
  const bytes = await readPlain(path);
  // "AC1032" followed by more bytes counts as a DWG; "AC1", a line break and "0" doesn't, and
  // stays text.
  if (bytes.length > 6 && /^AC1\d{3}$/.test(bytes.toString("latin1", 0, 6))) return convertDwgToDxf(path, preferences);
  return { path, name: basename(path), text: decodeDxfBuffer(bytes) };
}

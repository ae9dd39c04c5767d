import { basename } from "node:path";
import type { DrawingFile, Preferences } from "../../shared/channels/records";
import { DwgUnsupportedError } from "../../shared/dwg/index";
import { messageOf } from "../../shared/text/messageOf";
import { readPlain } from "../files/readPlain";
import { convertWithOda, dxfNameOf } from "./odaConverter";
import { readInWorker } from "./readInWorker";

/**
 * A DWG drawing as DXF text; its `note` tells how it was read. The external converter reads what the application can't,
 * and everything where the user prefers it.
 */
export async function convertDwgToDxf(
  dwgPath: string,
  preferences: Preferences,
  readNative = readInWorker,
): Promise<DrawingFile> {
  const name = basename(dwgPath);
  let reason = "";
  if (preferences.dwgReader !== "oda") {
    const bytes = await readPlain(dwgPath);
    try {
      const { text, summary, warnings } = await readNative(bytes);
      const note = [`${name}: ${summary}`, ...warnings].join(" ");
      return { path: dwgPath, name: dxfNameOf(dwgPath), text, note };
    } catch (error) {
      reason = reasonOf(error);
    }
  }
  const drawing = await convertWithOda(dwgPath, preferences, reason);
  return { ...drawing, note: `${name}: ODA File Converter${reason && ` (${reason})`}.` };
}

function reasonOf(error: unknown): string {
  const message = messageOf(error);
  return error instanceof DwgUnsupportedError ? message : `Εγγενής ανάγνωση DWG: ${message}`;
}

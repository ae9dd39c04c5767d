import { readSheets, type SheetFile } from "../../shared/project/readSheets";
import { readInWorker } from "../lib/readInWorker";

/** Characters that are read within a blink; a longer text is read beside the page. */
const AT_ONCE = 300_000;

const BINARY = "AutoCAD Binary DXF";

/** Reads the text of a drawing while the window stays alive. A text without a drawing is refused. */
export async function readDrawing(text: string, fileName: string, signal?: AbortSignal): Promise<SheetFile> {
  if (text.startsWith(BINARY)) {
    throw new Error("Το αρχείο είναι δυαδικό DXF: αποθήκευσέ το από το CAD σου ως απλό DXF (ASCII) ή ως DWG.");
  }
  const file = text.length > AT_ONCE ? await readLarge(text, fileName, signal) : readSheets(text, fileName);
  if (file.dxf.stats.entityCount === 0) throw new Error("Το αρχείο δεν περιέχει σχέδιο DXF.");
  return file;
}

function readLarge(text: string, fileName: string, signal?: AbortSignal): Promise<SheetFile> {
  const worker = new Worker(new URL("./drawingWorker.ts", import.meta.url), { type: "module" });
  return readInWorker<SheetFile>(worker, [text, fileName], { signal });
}

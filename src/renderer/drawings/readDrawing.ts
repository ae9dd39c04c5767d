import { learnPlan } from "../../shared/bim/analysis/handOver";
import { readSheets, type SheetFile } from "../../shared/project/readSheets";
import { readInWorker } from "../lib/readInWorker";
import type { DrawingAnswer } from "./drawingWorker";

/** Characters that are read within a blink; a longer text is read beside the page. */
const AT_ONCE = 30_000;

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

/** A folder's drawings follow each other: the next one finds the worker still running, and its code quick by then. */
let resting: { worker: Worker; end: ReturnType<typeof setTimeout> } | null = null;
const RESTS_MS = 5000;

async function readLarge(text: string, fileName: string, signal?: AbortSignal): Promise<SheetFile> {
  const answer = readInWorker<DrawingAnswer>(takeWorker(), [text, fileName], { signal, onRest: rest });
  const { file, known } = await answer;
  const { dxf, interpretation: interp } = file;
  if (interp && known) learnPlan({ id: "", dxf, interp }, known);
  return file;
}

function takeWorker(): Worker {
  if (!resting) return new Worker(new URL("./drawingWorker.ts", import.meta.url), { type: "module" });
  const { worker, end } = resting;
  resting = null;
  clearTimeout(end);
  return worker;
}

function rest(worker: Worker): void {
  if (resting) worker.terminate();
  else resting = { worker, end: setTimeout(endRest, RESTS_MS) };
}

function endRest(): void {
  resting?.worker.terminate();
  resting = null;
}

import { type FloorDrawing, readFloor } from "../../shared/project/readFloor";
import { readInWorker } from "../lib/readInWorker";

/** Characters that are read within a blink; a longer text is read beside the page. */
const AT_ONCE = 1_000_000;

/** Reads the text of a drawing while the window stays alive. A text without a drawing is refused. */
export async function readDrawing(text: string, fileName: string): Promise<FloorDrawing> {
  const drawing = text.length > AT_ONCE ? await readLarge(text, fileName) : readFloor(text, fileName);
  if (drawing.dxf.stats.entityCount === 0) throw new Error("Το αρχείο δεν περιέχει σχέδιο DXF.");
  return drawing;
}

async function readLarge(text: string, fileName: string): Promise<FloorDrawing> {
  const worker = new Worker(new URL("./drawingWorker.ts", import.meta.url), { type: "module" });
  return { ...(await readInWorker<FloorDrawing>(worker, [text, fileName])), dxfText: text };
}

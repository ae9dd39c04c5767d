import { type FloorDrawing, readFloor } from "../../shared/project/readFloor";
import { type DrawingMessage, putTogether } from "./drawingPieces";

/** Characters that are read within a blink; a longer text is read beside the page. */
const AT_ONCE = 1_000_000;

/** Reads the text of a drawing while the window stays alive. A text without a drawing is refused. */
export async function readDrawing(text: string, fileName: string): Promise<FloorDrawing> {
  const drawing = text.length > AT_ONCE ? await readInWorker(text, fileName) : readFloor(text, fileName);
  if (drawing.dxf.stats.entityCount === 0) throw new Error("Το αρχείο δεν περιέχει σχέδιο DXF.");
  return drawing;
}

function readInWorker(text: string, fileName: string): Promise<FloorDrawing> {
  const worker = new Worker(new URL("./drawingWorker.ts", import.meta.url), { type: "module" });
  const take = putTogether();
  return new Promise<FloorDrawing>((resolve, reject) => {
    worker.onmessage = ({ data }: MessageEvent<DrawingMessage>) => {
      const drawing = take(data);
      if (drawing) resolve({ ...drawing, dxfText: text });
    };
    worker.onerror = ({ message }) => reject(new Error(`Η ανάγνωση του σχεδίου διακόπηκε (${message}).`));
    worker.postMessage([text, fileName]);
  }).finally(() => worker.terminate());
}

import { type KnownPlan, knownOf } from "../../shared/bim/analysis/handOver";
import { readSheets, type SheetFile } from "../../shared/project/readSheets";
import { answerFromWorker } from "../lib/answerFromWorker";

export interface DrawingAnswer {
  file: SheetFile;
  /** Of a drawing that is a single plan: what its layers mean was asked of its rooms. */
  known: KnownPlan | null;
}

answerFromWorker(([text, fileName]: [string, string]): DrawingAnswer => {
  const file = readSheets(text, fileName);
  const { dxf, interpretation: interp } = file;
  return { file, known: interp ? knownOf({ id: "", dxf, interp }) : null };
});

import type { DxfModel } from "../dxf/model";
import { parseDxf } from "../dxf/parse";
import { heuristicSiteInterpretation } from "./siteLayers";
import type { SiteInterpretation } from "./types";

export interface ReadSurvey {
  dxf: DxfModel;
  interpretation: SiteInterpretation;
}

/** A survey's drawing and what its layers seem to hold. A text without a drawing is refused. */
export function readSurvey(text: string, fileName: string): ReadSurvey {
  const dxf = parseDxf(text, fileName);
  if (dxf.stats.entityCount === 0) throw new Error("Το αρχείο δεν περιέχει σχέδιο DXF.");
  return { dxf, interpretation: heuristicSiteInterpretation(dxf) };
}

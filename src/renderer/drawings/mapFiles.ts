import type { MappedDrawing, MapSheetsRequest, SheetMap } from "../../shared/ai/planReading";
import type { FolderFile } from "../../shared/channels/folder";
import type { DxfModel } from "../../shared/dxf/model";
import { bboxSize } from "../../shared/geometry/box";
import { sheetOfPart, unitOf } from "../../shared/project/readSheets";
import { type DrawingPiece, drawingPieces, groupPieces } from "../../shared/reading/sheets/drawingPieces";
import type { DrawingRegion } from "../../shared/reading/sheets/splitDrawing";
import { subDxf } from "../../shared/reading/sheets/subDxf";
import { heuristicStudy } from "../../shared/reading/study/heuristicStudy";
import type { FolderSheet } from "../../shared/reading/study/records";
import { counted } from "../../shared/text/counted";
import { messageOf } from "../../shared/text/messageOf";
import { type CostEstimate, estimateAction, scaleEstimate } from "../account/estimates";
import { runAiAction } from "../account/runAiAction";
import { visionDim } from "../account/visionDim";
import { base64Of } from "../lib/dataUrl";
import { painted } from "../lib/painted";
import { rasterSheet } from "../plan2d/aiSheet/rasterSheet";
import { itemsOfDrawing } from "./fileItems";
import { currentReading, rebuild, useFolder } from "./folderImport";

export const estimateMap = (): CostEstimate =>
  scaleEstimate(estimateAction("mapSheets"), Math.max(1, currentReading().parsed.size));

/**
 * Has the assistant say which drawings lie on each CAD file. What fails is told by the folder's `error`; who stops it
 * keeps the files that were seen until then.
 */
export async function mapCadFiles(): Promise<void> {
  if (useFolder.getState().status !== "ready") return;
  const reading = currentReading();
  const { files, hints } = useFolder.getState();
  const failures: string[] = [];
  const first = "Το Claude ανοίγει τα αρχεία CAD…";
  useFolder.setState({ status: "studying", progress: first, error: null });
  await runAiAction(
    first,
    async (ai) => {
      const places = [...reading.parsed.keys()];
      for (const [k, fileIndex] of places.entries()) {
        if (ai.isStopped() || !reading.isWanted) break;
        const { name } = files[fileIndex];
        const progress = `Το Claude βλέπει το «${name}» και χωρίζει τα σχέδιά του (${k + 1}/${places.length})…`;
        useFolder.setState({ progress });
        ai.tell(progress);
        await mapFile(fileIndex, files[fileIndex], hints.trim() || undefined).catch((error) =>
          failures.push(`«${name}»: ${messageOf(error)}`),
        );
      }
    },
    { isLong: true },
  );
  if (!reading.isWanted) return;
  const { items: old, split } = useFolder.getState();
  const { items, fileNotes } = rebuild(
    files,
    split,
    old.filter(({ sheet }) => sheet.source === "user"),
  );
  useFolder.setState({
    status: "ready",
    progress: "",
    items,
    fileNotes,
    study: heuristicStudy(items, files),
    error: failures.length > 0 ? `Ο χωρισμός με το Claude δεν έγινε: ${failures.join(" · ")}` : null,
  });
}

/** The answer belongs to the files that were read, whatever project is open by then. */
export async function mapFile(fileIndex: number, file: FolderFile, hints?: string): Promise<void> {
  const reading = currentReading();
  const dxf = reading.parsed.get(fileIndex)?.dxf;
  if (!dxf?.bbox) return;
  await painted();
  const units = unitOf(dxf);
  const { toMeters } = units;
  const { pieces, loose } = drawingPieces(dxf, { toMeters });
  if (pieces.length === 0) return;
  const maxDim = await visionDim();
  if (!reading.isWanted) return;
  const { dataUrl } = rasterSheet(dxf, { maxDim, boxes: pieces });
  // Titles and room names stand free, and are told with the piece that they stand by.
  const alone = pieces.map(({ n }) => [n]);
  const surroundings = groupPieces(pieces, loose, alone, toMeters);
  const answer = await window.tirva.claude.mapSheets({
    file: file.name,
    imageBase64: base64Of(dataUrl),
    extentUnits: bboxSize(dxf.bbox),
    unitGuess: `${units.unit} (×${toMeters} → m, from ${units.source})`,
    pieces: pieces.map((piece, i) => inWords(dxf, piece, surroundings[i])),
    ...(hints && { hints }),
  });
  if (!reading.isWanted) return;

  const drawings = answer.drawings.filter((drawing) => drawing.pieces.some((n) => n >= 1 && n <= pieces.length));
  const regions = groupPieces(
    pieces,
    loose,
    drawings.map((drawing) => drawing.pieces),
    toMeters,
  );
  const sheets = regions.map((region, i) => {
    const name = drawings.length > 1 ? `${file.name} · ${drawings[i].title}` : file.name;
    return sheetOfPart(dxf, region, units, name, drawings[i].metersPerUnit);
  });
  const items = itemsOfDrawing(fileIndex, dxf, sheets, (_, i) => ({ id: `m${fileIndex}_${i + 1}`, file: file.rel }));
  reading.mapped.set(fileIndex, {
    items: items.map(({ why: _, ...item }, i) => ({ ...item, sheet: { ...item.sheet, ...asMapped(drawings[i]) } })),
    notes: notesOf(answer, items.length),
  });
}

const MOST_TEXTS = 14;
const MOST_DIMENSIONS = 4;

function inWords(
  dxf: DxfModel,
  { n, bbox, entityIds }: DrawingPiece,
  { entityIds: around }: DrawingRegion,
): MapSheetsRequest["pieces"][number] {
  const { texts, dimensions } = subDxf(dxf, around, dxf.fileName);
  const words = new Set(texts.map(({ text }) => text.trim()).filter(({ length }) => length > 1 && length < 40));
  const measured = dimensions
    .filter(({ text }) => text && /\d/.test(text))
    .slice(0, MOST_DIMENSIONS)
    .map(({ text, length }) => `«${text}» ≙ ${length.toFixed(1)} units`);
  return {
    n,
    sizeUnits: bboxSize(bbox),
    entities: entityIds.length,
    texts: [...words].slice(0, MOST_TEXTS),
    ...(measured.length > 0 && { dimensions: measured.join(", ") }),
  };
}

function asMapped(drawing: MappedDrawing): Partial<FolderSheet> {
  const { title, kind, storey, facing, use, confidence, note, scaleNote } = drawing;
  return {
    ...{ title, kind, facing, use, confidence },
    storey: kind === "plan" ? storey : null,
    source: "claude",
    note: [note, scaleNote].filter(Boolean).join(" · ") || undefined,
  };
}

function notesOf({ ignored, notes }: SheetMap, count: number): string[] {
  const found = counted(count, "σχέδιο", "σχέδια");
  const left =
    ignored.length > 0
      ? `, ${counted(ignored.length, "κομμάτι", "κομμάτια")} εκτός (πλαίσιο, πινακίδα, πίνακες, υπόμνημα)`
      : "";
  return [`Ανάγνωση με Claude: ${found}${left}.`, ...(notes ? [notes] : [])];
}

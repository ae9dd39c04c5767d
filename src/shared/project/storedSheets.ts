import type { DxfModel } from "../dxf/model";
import { isRecord } from "../isRecord";
import type { Plan3DSheet } from "../plan3d/types";
import type { Floor } from "./project";

const LISTS = ["extraWalls", "cands", "extraFurniture", "notes"] as const;
const MAPS = ["wallChoice", "labels"] as const;
const OPTIONAL_LISTS = ["roomNames"] as const;
const OPTIONAL_RECORDS = ["reading", "review", "fix", "pieces", "userOpenings"] as const;

/** The sheets of a project file. What is damaged in one is as if it had never been said; one without a drawing goes. */
export function completeSheets(stored: readonly unknown[]): Plan3DSheet[] {
  return stored.filter(isSheetLike).map((sheet): Plan3DSheet => {
    const complete: Record<string, unknown> = { title: "", file: "", notes: [], ...sheet };
    for (const field of LISTS) if (!isListOfValues(sheet[field])) complete[field] = [];
    for (const field of MAPS) if (!isRecord(sheet[field])) complete[field] = {};
    for (const field of OPTIONAL_LISTS) if (!isListOfValues(sheet[field])) delete complete[field];
    for (const field of OPTIONAL_RECORDS) if (!isRecord(sheet[field])) delete complete[field];
    complete.toMeters = Number(sheet.toMeters) > 0 ? sheet.toMeters : 1;
    complete.storey = Number.isInteger(sheet.storey) ? sheet.storey : null;
    complete.mode = sheet.mode === "claude" && complete.reading ? "claude" : "layers";
    return complete as unknown as Plan3DSheet;
  });
}

const isListOfValues = (value: unknown): boolean => Array.isArray(value) && value.every((item) => item != null);

const isSheetLike = (value: unknown): value is Record<string, unknown> =>
  isRecord(value) && typeof value.id === "string" && isRecord(value.src) && Array.isArray(value.src.entities);

/**
 * A file holds a drawing once for its sheet and once for its floor. As one record it takes half the memory, and what was
 * found in it is found once.
 */
export const sharingDrawings = (floors: readonly Floor[], sheets: readonly Plan3DSheet[]): Floor[] =>
  floors.map((floor) => {
    const sheet = sheets.find(({ id, mode }) => id === floor.id && mode === "layers");
    return sheet && isSameDrawing(sheet.src, floor.dxf) ? { ...floor, dxf: sheet.src } : floor;
  });

const isSameDrawing = (a: DxfModel, b: DxfModel): boolean =>
  a.fileName === b.fileName &&
  a.entities.length === b.entities.length &&
  JSON.stringify([a.bbox, a.entities.at(-1)]) === JSON.stringify([b.bbox, b.entities.at(-1)]);

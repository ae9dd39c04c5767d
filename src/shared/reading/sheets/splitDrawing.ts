import type { DxfModel } from "../../dxf/model";
import { guessUnits, type UnitGuess } from "../../dxf/units";
import type { BBox } from "../../geometry/box";
import { bboxArea, holdsCenter } from "./boxes";
import { components, GAP } from "./components";
import { LooseGroups } from "./looseGroups";
import { subDxf } from "./subDxf";

/** One drawing of a sheet. */
export interface DrawingRegion {
  /** Its place in its list. */
  index: number;
  bbox: BBox;
  entityIds: number[];
}

/** A frame with the regions on it. */
export interface SheetBox {
  bbox: BBox;
  regions: number[];
}

export interface SplitResult {
  regions: DrawingRegion[];
  toMeters: number;
  /** Entities that belong to no region. */
  dropped: number;
  notes: string[];
  sheets?: SheetBox[];
}

export interface SplitOptions {
  toMeters?: number;
  /** Metres between two drawings. */
  gapM?: number;
}

/** Takes a sheet apart into its drawings, in reading order; frames and legends stay out. */
export function splitDrawing(dxf: DxfModel, { toMeters, gapM = GAP }: SplitOptions = {}): SplitResult {
  const scale = toMeters ?? guessUnits(dxf).toMeters;
  const notes: string[] = [];
  const { comps, cell, sheet } = components(dxf, scale, gapM, notes);
  if (!sheet || comps.length === 0) return { regions: [], toMeters: scale, dropped: 0, notes };
  const groups = new LooseGroups(dxf, sheet, comps, cell, 1 / (scale || 1), notes);
  groups.dropFrameLines();
  groups.dropFrames();
  const regions = groups.drawings().map(({ bbox, ids }, index) => ({
    index,
    bbox,
    entityIds: ids.map((i) => dxf.entities[i].id),
  }));
  return { regions, toMeters: scale, dropped: groups.dropped, notes, sheets: sheetsOf(regions, groups.sheets) };
}

/** The sheets that hold a region, each region on the smallest one that it lies on. */
function sheetsOf(regions: readonly DrawingRegion[], boxes: readonly BBox[]): SheetBox[] {
  const smallestFirst = boxes.toSorted((a, b) => bboxArea(a) - bboxArea(b));
  const sheets = new Map<BBox, SheetBox>();
  for (const { index, bbox } of regions) {
    const box = smallestFirst.find((sheet) => holdsCenter(sheet, bbox));
    if (!box) continue;
    const sheet = sheets.get(box);
    if (sheet) sheet.regions.push(index);
    else sheets.set(box, { bbox: box, regions: [index] });
  }
  return [...sheets.values()];
}

/** Factors between two units that are no mere matter of taste: inches and centimetres are nearer. */
const OTHER_UNIT = 0.9;

/** Splits a sheet, and once more when its largest drawing alone shows another unit than the whole sheet. */
export function splitDrawingAuto(
  dxf: DxfModel,
  units: UnitGuess = guessUnits(dxf),
  unitOf: (part: DxfModel) => UnitGuess = guessUnits,
): SplitResult {
  const first = splitDrawing(dxf, units);
  if (first.regions.length === 0) return first;
  const largest = first.regions.reduce((a, b) => (b.entityIds.length > a.entityIds.length ? b : a));
  if (largest.entityIds.length === dxf.entities.length) return first;
  const { unit, toMeters } = unitOf(subDxf(dxf, largest.entityIds, dxf.fileName));
  if (!toMeters || Math.abs(Math.log10(toMeters / first.toMeters)) < OTHER_UNIT) return first;
  const second = splitDrawing(dxf, { toMeters });
  second.notes.push(`Μονάδες σχεδίου: ${unit} (από το μεγαλύτερο επιμέρους σχέδιο).`);
  return second;
}

import type { DxfModel } from "../../shared/dxf/model";
import { type BBox, bboxOfPoints, bboxSize } from "../../shared/geometry/box";
import type { Point } from "../../shared/geometry/vector";
import { perRecord } from "../../shared/perRecord";
import {
  assembleSheet,
  type KnownParts,
  type SheetAssembly,
  type SheetStructure,
  structureOf,
} from "../../shared/plan3d/assembleSheet";
import { layerBase } from "../../shared/plan3d/layerPlan";
import type { Plan3DSheet } from "../../shared/plan3d/types";
import { type CadGeometry, cadGeometry } from "../../shared/reading/plan/cadGeometry";
import { type WallNetwork, wallNetwork } from "../../shared/reading/plan/wallNetwork";

/** What was made of a drawing; it lives as long as the drawing's record does. */
interface SheetCache extends KnownParts {
  geo: CadGeometry;
  /** The reading that the network belongs to: numbers of walls mean nothing in another one's. */
  reading?: Plan3DSheet["reading"];
  /** The sheets that structure and assembly were last made for. */
  structureOf?: Plan3DSheet;
  assembly?: SheetAssembly;
  assemblyOf?: Plan3DSheet;
}

const caches = new WeakMap<DxfModel, SheetCache>();

/** The linework alone. */
export const lineworkOf = perRecord(cadGeometry);

/** The linework of the sheet, with the network of its walls or the plan of its layers, as its mode needs. */
export function baseOf(sheet: Plan3DSheet): SheetCache {
  const { src, mode, reading } = sheet;
  const toMeters = sheet.toMeters || 1;
  let cache = caches.get(src);
  if (!cache || cache.geo.toMeters !== toMeters || cache.reading !== reading) {
    cache = { geo: lineworkOf(src, toMeters), reading };
    caches.set(src, cache);
  }
  if (mode === "claude" && reading) cache.net ??= wallNetwork(cache.geo, reading);
  else cache.layerBase ??= layerBase(src, toMeters, cache.geo);
  return cache;
}

export const geometryOf = (sheet: Plan3DSheet): CadGeometry => baseOf(sheet).geo;
export const networkOf = (sheet: Plan3DSheet): WallNetwork | null => baseOf(sheet).net ?? null;

/** Sheets are replaced and never changed: what two of them share is the same record. */
const isAlike = (a: Plan3DSheet | undefined, b: Plan3DSheet, fields: readonly (keyof Plan3DSheet)[]): boolean =>
  a !== undefined && fields.every((field) => a[field] === b[field]);

/** What walls, openings and stairs depend on. */
const STRUCTURE = ["mode", "title", "wallChoice", "extraWalls", "review", "fix", "userOpenings"] as const;
const FURNISHING = ["id", "cands", "labels", "extraFurniture", "pieces", "roomNames", "notes"] as const;

/** The sheet's floor, made anew only when something on the sheet has changed. */
export function assemblyOf(sheet: Plan3DSheet): SheetAssembly {
  const cache = baseOf(sheet);
  const isSameStructure = isAlike(cache.structureOf, sheet, STRUCTURE);
  if (cache.assembly && isSameStructure && isAlike(cache.assemblyOf, sheet, FURNISHING)) return cache.assembly;
  const structure: SheetStructure = (isSameStructure && cache.structure) || structureOf(sheet, cache);
  cache.structure = structure;
  cache.structureOf = sheet;
  cache.assembly = assembleSheet(sheet, cache);
  cache.assemblyOf = sheet;
  return cache.assembly;
}

/** The part of a drawing around some of its points, with a metre of air, in drawing units. The points are local metres. */
export function viewBox({ bbox }: DxfModel, toMeters: number, points: readonly Point[]): BBox | null {
  const around = bboxOfPoints(points);
  if (!bbox || !around) return null;
  const k = toMeters || 1;
  const [width, height] = bboxSize(bbox);
  return {
    minX: bbox.minX + Math.max(0, Math.floor(around.minX - 1)) / k,
    minY: bbox.minY + Math.max(0, Math.floor(around.minY - 1)) / k,
    maxX: bbox.minX + Math.min(width * k, Math.ceil(around.maxX + 1)) / k,
    maxY: bbox.minY + Math.min(height * k, Math.ceil(around.maxY + 1)) / k,
  };
}

import { type BBox, bboxOfPoints, bboxSize } from "../geometry/box";
import { dist, type Point } from "../geometry/vector";
import { entityPoints, transformBlockCorners } from "./blocks";
import { aciToHex } from "./colors";
import { dimensionLength } from "./dimension";
import { explode, reducedTo } from "./explode";
import {
  type Blocks,
  blockOf,
  type DimensionRecord,
  type DxfEntity,
  type DxfModel,
  type InsertEntity,
  type LayerInfo,
  type TextEntity,
  type TextRecord,
} from "./model";

const SAMPLE_TEXTS = 12;
/** Texts of blocks join the drawing's own up to this number in all. */
const MOST_TEXTS = 5000;

/** Extent of what a drawing shows, its texts and dimensions, and the use of its layers, which it counts into `table`. */
export function measureDrawing(
  entities: readonly DxfEntity[],
  blocks: Blocks,
  table: Map<string, LayerInfo>,
): Pick<DxfModel, "layers" | "bbox" | "texts" | "dimensions"> {
  const texts: TextRecord[] = [];
  const dimensions: DimensionRecord[] = [];
  let bbox: BBox | null = null;
  let hidden: BBox | null = null;
  for (const entity of entities) {
    if (entity.kind === "dimension") {
      const length = dimensionLength(entity);
      if (length > 0) dimensions.push(dimensionRecord(length, entity.layer, entity.textOverride));
      continue;
    }
    const points = countEntity(table, entity, blocks);
    if (table.get(entity.layer)?.frozen) hidden = widened(hidden, points);
    else bbox = widened(bbox, points);
    if (entity.kind === "text") texts.push(textRecord(entity));
  }
  bbox ??= hidden;
  const inserts = entities.filter((entity) => entity.kind === "insert");
  const side = bbox ? Math.max(...bboxSize(bbox)) : 0;
  measureInserts(inserts, blocks, side, table, texts);
  const layers = [...table.values()].sort((a, b) => b.total - a.total);
  return { layers, bbox, texts, dimensions };
}

/**
 * Adds the texts of all insertions, and counts the contents of the big ones on their layers: a block that makes up a
 * good part of the drawing is the plan itself and not a symbol in it.
 */
function measureInserts(
  inserts: readonly InsertEntity[],
  blocks: Blocks,
  side: number,
  table: Map<string, LayerInfo>,
  texts: TextRecord[],
): void {
  const lettering = reducedTo(blocks, ({ kind }) => kind === "text");
  for (const insert of inserts) {
    const isBig = isBigInsert(insert, blocks, side);
    if (!isBig && texts.length >= MOST_TEXTS) continue;
    for (const entity of explode(insert, isBig ? blocks : lettering)) {
      if (entity.kind === "text" && texts.length < MOST_TEXTS) texts.push(textRecord(entity));
      if (isBig) countEntity(table, entity, blocks);
    }
  }
}

function isBigInsert(insert: InsertEntity, blocks: Blocks, side: number): boolean {
  const def = blockOf(blocks, insert.name);
  if (!def || def.entities.length < 30) return false;
  const box = bboxOfPoints(transformBlockCorners(insert, def));
  return box !== null && Math.max(...bboxSize(box)) >= side / 4;
}

/** Counts an entity on its layer and returns the points of its extent. */
function countEntity(table: Map<string, LayerInfo>, entity: DxfEntity, blocks: Blocks): readonly Point[] {
  let layer = table.get(entity.layer);
  if (!layer) {
    layer = layerInfo(entity.layer);
    table.set(entity.layer, layer);
  }
  const points = entityPoints(entity, blocks);
  layer.counts[entity.kind] = (layer.counts[entity.kind] ?? 0) + 1;
  layer.total++;
  layer.bbox = widened(layer.bbox, points);
  if (entity.kind === "line") layer.length += dist(entity.a, entity.b);
  if (entity.kind === "polyline") layer.length += pathLength(points, entity.closed);
  if (entity.kind === "text") addSample(layer.sampleTexts, entity.text);
  return points;
}

/** The box, itself changed to hold the points as well: a new one for every entity would be most of the garbage. */
function widened(box: BBox | null, points: readonly Point[]): BBox | null {
  if (!box) return bboxOfPoints(points);
  for (const [x, y] of points) {
    if (x < box.minX) box.minX = x;
    if (x > box.maxX) box.maxX = x;
    if (y < box.minY) box.minY = y;
    if (y > box.maxY) box.maxY = y;
  }
  return box;
}

function pathLength(points: readonly Point[], closed: boolean): number {
  let length = 0;
  for (let i = 1; i < points.length; i++) length += dist(points[i - 1], points[i]);
  return closed && points.length > 2 ? length + dist(points[points.length - 1], points[0]) : length;
}

function addSample(samples: string[], text: string): void {
  if (samples.length < SAMPLE_TEXTS && !samples.includes(text)) samples.push(text);
}

export function layerInfo(name: string, colorIndex = 7, frozen = false): LayerInfo {
  const color = aciToHex(colorIndex);
  return { name, colorIndex, color, frozen, counts: {}, total: 0, length: 0, bbox: null, sampleTexts: [] };
}

const textRecord = ({ text, position, layer, height }: TextEntity): TextRecord => ({ text, position, layer, height });

const dimensionRecord = (length: number, layer: string, text?: string): DimensionRecord =>
  text === undefined ? { length, layer } : { length, text, layer };

import { type Check, isNumber, isPoint, isText, listOf, maybe, recordOf, sound } from "../checks";
import type { BBox } from "../geometry/box";
import { isRecord } from "../isRecord";
import type * as Model from "./model";

const isBox = recordOf<BBox>({ minX: isNumber, minY: isNumber, maxX: isNumber, maxY: isNumber });

const ENTITIES: Readonly<Record<Model.EntityKind, Check<Model.DxfEntity>>> = {
  line: recordOf<Model.LineEntity>({ a: isPoint, b: isPoint }),
  polyline: recordOf<Model.PolylineEntity>({
    points: listOf(isPoint),
    bulges: maybe(listOf(isNumber)),
    zs: maybe(listOf(isNumber)),
  }),
  arc: recordOf<Model.ArcEntity>({ center: isPoint, radius: isNumber, startAngle: isNumber, endAngle: isNumber }),
  circle: recordOf<Model.CircleEntity>({ center: isPoint, radius: isNumber }),
  text: recordOf<Model.TextEntity>({ text: isText, position: isPoint, height: isNumber, tag: maybe(isText) }),
  hatch: recordOf<Model.HatchEntity>({ loops: listOf(listOf(isPoint)) }),
  insert: recordOf<Model.InsertEntity>({
    name: isText,
    position: isPoint,
    scale: isPoint,
    attributes: maybe(listOf(recordOf<{ tag: string; text: string }>({ tag: isText, text: isText }))),
  }),
  point: recordOf<Model.PointEntity>({ position: isPoint }),
  dimension: recordOf<Model.DimensionEntity>({ p1: isPoint, p2: isPoint, line: isPoint }),
  other: recordOf<Model.OtherEntity>({}),
};

const isEntity = (value: unknown): value is Model.DxfEntity =>
  isRecord(value) &&
  isText(value.layer) &&
  isText(value.kind) &&
  Object.hasOwn(ENTITIES, value.kind) &&
  ENTITIES[value.kind as Model.EntityKind](value);

const isLayer = recordOf<Model.LayerInfo>({
  name: isText,
  total: isNumber,
  counts: isRecord,
  sampleTexts: listOf(isText),
  bbox: maybe(isBox),
});
const isBlock = recordOf<Model.BlockDef>({
  name: isText,
  basePoint: isPoint,
  entities: listOf(isRecord),
  layersUsed: listOf(isText),
  bbox: maybe(isBox),
});
const isWritten = recordOf<Model.TextRecord>({ text: isText, position: isPoint, layer: isText, height: isNumber });
const isDimension = recordOf<Model.DimensionRecord>({ length: isNumber, layer: isText });

/** A drawing as a project file has it, without what is damaged in it; null for what is none. */
export function storedDrawing(stored: unknown): Model.DxfModel | null {
  if (!isRecord(stored) || !Array.isArray(stored.entities)) return null;
  const { fileName, insUnits, bbox, blocks, stats } = stored;
  const entities = sound(stored.entities, isEntity);
  const layers = sound(stored.layers, isLayer);
  return {
    ...stored,
    fileName: isText(fileName) ? fileName : "",
    insUnits: isNumber(insUnits) ? insUnits : 0,
    entities,
    layers,
    blocks: isRecord(blocks) ? soundBlocks(blocks) : {},
    bbox: isBox(bbox) ? bbox : null,
    texts: sound(stored.texts, isWritten),
    dimensions: sound(stored.dimensions, isDimension),
    stats: isRecord(stats)
      ? (stats as Model.DxfModel["stats"])
      : { entityCount: entities.length, layerCount: layers.length, blockCount: 0 },
  };
}

const soundBlocks = (blocks: Record<string, unknown>): Model.DxfModel["blocks"] =>
  Object.fromEntries(
    Object.entries(blocks).flatMap(([name, block]) =>
      isBlock(block) ? [[name, { ...block, entities: sound(block.entities, isEntity) }]] : [],
    ),
  );

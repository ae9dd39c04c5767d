import { measureBlocks } from "./blocks";
import { type EntityContext, readEntity } from "./entities";
import { LineTypes } from "./lineTypes";
import type { BlockDef, DxfEntity, DxfModel, LayerInfo } from "./model";
import { DxfRecords } from "./records";
import { layerInfo, measureDrawing } from "./statistics";
import { decodeDxfName } from "./textCodes";

/**
 * Reads the text of an ASCII DXF drawing. Nothing in a text makes it throw: what cannot be read is skipped or takes
 * its default. The same text always gives the same record, ids included.
 */
export function parseDxf(text: string, fileName = "drawing.dxf"): DxfModel {
  const records = new DxfRecords(text);
  const drawing = new DrawingReader(records);
  while (records.next()) if (records.type === "SECTION") drawing.readSection();

  const { entities } = drawing;
  const blocks = Object.fromEntries(drawing.blocks);
  measureBlocks(blocks);
  for (const entity of entities) {
    const def = entity.kind === "insert" ? drawing.blocks.get(entity.name) : undefined;
    if (def) def.insertCount++;
  }
  const measures = measureDrawing(entities, blocks, drawing.layers);
  const stats = {
    entityCount: entities.length,
    layerCount: measures.layers.length,
    blockCount: drawing.blocks.size,
  };
  return { fileName, ...drawing.header, entities, blocks, ...measures, stats };
}

/** $LUNITS of engineers and of architects. */
const FEET_AND_INCHES: ReadonlySet<number> = new Set([3, 4]);

/** Gathers what the sections of a drawing hold; each of them ends with its ENDSEC or with the text. */
class DrawingReader {
  readonly header: Pick<DxfModel, "version" | "insUnits" | "inFeetAndInches"> = { insUnits: 0 };
  readonly entities: DxfEntity[] = [];
  readonly layers = new Map<string, LayerInfo>();
  readonly blocks = new Map<string, BlockDef>();
  private readonly lineTypes = new LineTypes();
  private readonly context: EntityContext = { nextId: 1, lineTypes: this.lineTypes };

  constructor(private readonly records: DxfRecords) {}

  readSection(): void {
    const { records } = this;
    const name = records.codeAt(0) === 2 ? records.textAt(0).trim().toUpperCase() : "";
    if (name === "HEADER") this.readHeader();
    while (records.next() && records.type !== "ENDSEC") {
      if (name === "HEADER") this.readHeader();
      else if (name === "ENTITIES") readEntity(records, this.context, this.entities);
      else if (name === "BLOCKS" && records.type === "BLOCK") this.readBlock();
      else if (name === "TABLES" && records.type === "LTYPE") this.lineTypes.readType(records);
      else if (name === "TABLES" && records.type === "LAYER") this.readLayer();
    }
  }

  /** A variable's name stands in front of its value. */
  private readHeader(): void {
    const { records } = this;
    for (let i = 0; i + 1 < records.length; i++) {
      if (records.codeAt(i) !== 9) continue;
      const variable = records.textAt(i).trim().toUpperCase();
      if (variable === "$INSUNITS") this.header.insUnits = records.wholeAt(i + 1);
      if (variable === "$LUNITS" && FEET_AND_INCHES.has(records.wholeAt(i + 1))) this.header.inFeetAndInches = true;
      if (variable === "$LTSCALE") this.lineTypes.scale = records.numberAt(i + 1);
      if (variable === "$ACADVER") this.header.version = records.textAt(i + 1).trim();
    }
  }

  private readLayer(): void {
    const { records } = this;
    const name = decodeDxfName(records.strings(2).at(-1) ?? "");
    if (!name) return;
    const color = Math.trunc(records.lastNumber(62, 7));
    const isFrozen = (records.lastNumber(70) & 1) !== 0;
    this.layers.set(name, layerInfo(name, Math.abs(color), isFrozen || color < 0));
    this.lineTypes.readLayer(name, records);
  }

  private readBlock(): void {
    const { records, context } = this;
    const name = records.name(2) ?? "";
    const def: BlockDef = {
      name,
      basePoint: [records.number(10), records.number(20)],
      entities: [],
      bbox: null,
      insertCount: 0,
      layersUsed: [],
    };
    context.blockName = name;
    while (records.next() && records.type !== "ENDBLK") readEntity(records, context, def.entities);
    context.blockName = undefined;
    // The drawing's own space and its sheets appear among the blocks, too.
    if (name && !/^\*(model|paper)_space/i.test(name)) this.blocks.set(name, def);
  }
}

export { entityPoints, transformBlockCorners, transformBlockPoint } from "./blocks";
export { ACI_COLORS, aciToHex } from "./colors";
export { dimensionLength } from "./dimension";
export { explodeInsert } from "./explode";
export { num } from "./groups";
export { parseEntity, parseHatchLoops, tokenize } from "./pairs";
export { cleanRoomName } from "./roomNames";
export { decodeDxfText } from "./textCodes";
export { guessUnits, unitsFromDimensions } from "./units";

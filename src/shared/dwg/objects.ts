import { messageOf } from "../text/messageOf";
import { DwgParseError } from "./bits";
import { type ClassRecord, parseClasses } from "./classes";
import { commonEntity } from "./commonData";
import { type DwgContainer, SUPPORTED_CONTAINER } from "./container";
import { contextOf, type ReadContext } from "./context";
import type { BlockRecord, DwgDocument } from "./document";
import { ENTITY_READERS } from "./entities/index";
import { parseHandleMap } from "./handleMap";
import { headerUnits } from "./headerUnits";
import { type ObjectStreams, openObject } from "./objectStreams";
import { readBlockHeader, readBlockTable, readLayer, readLineType } from "./tables";
import { FIXED_ENTITY, NAMES, TYPE_BLOCK_HEADER, TYPE_BLOCK_TABLE, TYPE_LAYER, TYPE_LINE_TYPE } from "./types";

export { parseClasses } from "./classes";
export { CODEPAGES, codepageDecoder } from "./codepages";
export { commonEntity, commonObject, entityHandles, skipEed } from "./commonData";
export { inlineStrings, str } from "./context";
export { splineData } from "./entities/curves";
export { mlineData } from "./entities/polylines";
export { finish } from "./entities/source";
export { textData } from "./entities/texts";
export { parseHandleMap } from "./handleMap";
export { bulgeSegment, hatchBody, hatchGradient, hatchLoops } from "./hatch";
export { FIXED_ENTITY, NAMES, TYPE_BLOCK_HEADER, TYPE_LAYER } from "./types";

type Sections = Pick<DwgContainer, "version" | "codepage" | "has" | "section">;

/** Reads every object of a file, in the order of their handles. A damaged object costs only itself. */
export function readDocument(container: Sections): DwgDocument {
  const { version } = container;
  if (!SUPPORTED_CONTAINER.includes(version)) {
    throw new DwgParseError(`έκδοση DWG ${version}: χωρίς εγγενή ανάγνωση αντικειμένων`);
  }
  const ctx = contextOf(version, container.codepage);
  const classes = container.has("AcDb:Classes") ? parseClasses(container.section("AcDb:Classes"), ctx) : new Map();
  const offsets = parseHandleMap(container.section("AcDb:Handles"));
  const walk = new ObjectWalk(version, container.section("AcDb:AcDbObjects"), ctx, classes);
  for (const handle of Float64Array.from(offsets.keys()).sort()) walk.read(offsets.get(handle)!);

  const { document } = walk;
  document.units = headerUnits(container, ctx);
  numberBlocks(document.blocks, walk.blockTable);
  for (const { layer } of document.entities) {
    // What names no layer lies on "0".
    if (layer === 0 || document.layers.has(layer)) document.stats.layerResolved++;
  }
  return document;
}

/** Files store only the kind of an anonymous block, such as "*U"; its full name ends with its place in the table. */
function numberBlocks(blocks: Map<number, BlockRecord>, table: readonly number[]): void {
  const places = new Map(table.map((handle, place) => [handle, place]));
  for (const block of blocks.values()) {
    if (block.anonymous && /\D$/.test(block.name)) block.name += places.get(block.h) ?? block.h;
  }
}

class ObjectWalk {
  readonly document: DwgDocument;
  blockTable: number[] = [];
  /** Objects don't overlap: a map that leads to more than there are bytes leads to the same ones again and again. */
  private bytesLeft: number;

  constructor(
    version: string,
    private readonly objects: Uint8Array,
    private readonly ctx: ReadContext,
    private readonly classes: ReadonlyMap<number, ClassRecord>,
  ) {
    this.bytesLeft = objects.length;
    this.document = {
      version,
      units: null,
      lineTypes: new Map(),
      layers: new Map(),
      blocks: new Map(),
      entities: [],
      stats: {
        objects: 0,
        crcBad: 0,
        entities: 0,
        parsed: 0,
        failed: 0,
        unknownTypes: new Map(),
        errors: new Map(),
        layerResolved: 0,
      },
    };
  }

  read(offset: number): void {
    const { objects, ctx, document } = this;
    if (offset < 0 || offset >= objects.length) return;
    document.stats.objects++;
    if (this.bytesLeft < 0) {
      document.stats.crcBad++;
      return;
    }
    const { isIntact, size, streams } = openObject(objects, offset, ctx);
    this.bytesLeft -= size;
    if (!isIntact) document.stats.crcBad++;
    if (streams) this.convert(streams);
  }

  private convert(object: ObjectStreams): void {
    const { stats, lineTypes, layers, blocks } = this.document;
    const name = this.entityName(object.type);
    if (name) stats.entities++;
    try {
      if (name) this.convertEntity(object, name);
      else if (object.type === TYPE_LAYER) keep(layers, readLayer(object, this.ctx));
      else if (object.type === TYPE_LINE_TYPE) keep(lineTypes, readLineType(object, this.ctx));
      else if (object.type === TYPE_BLOCK_HEADER) keep(blocks, readBlockHeader(object, this.ctx));
      else if (object.type === TYPE_BLOCK_TABLE) this.blockTable = readBlockTable(object, this.ctx);
    } catch (error) {
      stats.failed++;
      bump(stats.errors, `${name ?? object.type}: ${messageOf(error).slice(0, 60)}`);
    }
  }

  /** Null for what is no entity. */
  private entityName(type: number): string | null {
    if (FIXED_ENTITY.has(type)) return NAMES.get(type) ?? `${type}`;
    const definition = this.classes.get(type);
    return definition?.entity ? definition.dxf : null;
  }

  private convertEntity(object: ObjectStreams, name: string): void {
    const { stats, entities } = this.document;
    const read = ENTITY_READERS.get(object.type);
    if (!read) {
      bump(stats.unknownTypes, name);
      return;
    }
    const common = commonEntity(object.data, this.ctx);
    entities.push(read(Object.assign(object, { ctx: this.ctx, common })));
    stats.parsed++;
  }
}

function keep<Item extends { h: number }>(items: Map<number, Item>, item: Item): void {
  items.set(item.h, item);
}

/** Adds one to the count under a key. */
export function bump(counts: Map<string, number>, key: string): void {
  counts.set(key, (counts.get(key) ?? 0) + 1);
}

import type { BlockRecord, DwgDocument, DwgEntity } from "./document";
import { EntityWriter } from "./entityWriter";
import { W } from "./groupWriter";

export { deg, mirrored } from "./entityWriter";
export { clean, W } from "./groupWriter";
export { splinePoints } from "./splinePoints";

export interface DxfText {
  text: string;
  stats: {
    /** Entities handed to the writer, written or not. */
    modelSpace: number;
    blocks: number;
    skippedPaperSpace: number;
    skippedInvisible: number;
  };
}

const PAPER_SPACE = 1;
const MODEL_SPACE = 2;
/** How lengths are written, as $LUNITS. */
const DECIMAL = 2;

/** More than most need: memory that isn't written to costs nothing, growing does. */
const BYTES_PER_ENTITY = 256;

/** Writes a drawing as DXF text: its unit, layers and model space, and the blocks that model space inserts. */
export function dwgToDxf(doc: DwgDocument): DxfText {
  const { modelSpace, children, skippedPaperSpace } = sortedByPlace(doc);
  const blocks = usedBlocks(doc, modelSpace, children);
  const w = new W(doc.entities.length * BYTES_PER_ENTITY);
  const entities = new EntityWriter(w, doc, children);

  w.g(999, "Tirva — εγγενής ανάγνωση DWG");
  section(w, "HEADER", () => {
    w.g(9, "$ACADVER");
    w.g(1, doc.version);
    w.g(9, "$INSUNITS");
    w.g(70, modelUnits(doc));
    w.g(9, "$LUNITS");
    w.g(70, doc.units?.lengthFormat ?? DECIMAL);
    w.g(9, "$LTSCALE");
    w.g(40, doc.units?.lineTypeScale ?? 1);
  });
  section(w, "TABLES", () => {
    writeLineTypes(w, doc);
    writeLayers(w, doc);
  });
  section(w, "BLOCKS", () => {
    for (const block of blocks) {
      openBlock(w, block);
      for (const entity of children.get(block.h) ?? []) entities.write(entity);
      w.g(0, "ENDBLK");
      w.g(8, "0");
    }
  });
  section(w, "ENTITIES", () => {
    for (const entity of modelSpace) entities.write(entity);
  });
  w.g(0, "EOF");

  const { skippedInvisible } = entities;
  const stats = { modelSpace: modelSpace.length, blocks: blocks.length, skippedPaperSpace, skippedInvisible };
  return { text: w.text(), stats };
}

function section(w: W, name: string, write: () => void): void {
  w.g(0, "SECTION");
  w.g(2, name);
  write();
  w.g(0, "ENDSEC");
}

/** The entities of model space, and those of blocks, polylines and insertions by the handle of their owner. */
function sortedByPlace({ entities, blocks }: DwgDocument) {
  // Only the sheet that was open last counts as paper space: the others are blocks that own their entities.
  const sheets = new Set([...blocks.values()].filter(({ name }) => /^\*paper_space/i.test(name)).map(({ h }) => h));
  const modelSpace: DwgEntity[] = [];
  const children = new Map<number, DwgEntity[]>();
  let skippedPaperSpace = 0;
  for (const entity of entities) {
    if (entity.mode === MODEL_SPACE) modelSpace.push(entity);
    else if (entity.mode === PAPER_SPACE || sheets.has(entity.owner ?? 0)) skippedPaperSpace++;
    else if (entity.owner !== null) {
      const siblings = children.get(entity.owner);
      if (siblings) siblings.push(entity);
      else children.set(entity.owner, [entity]);
    }
  }
  return { modelSpace, children, skippedPaperSpace };
}

/** Insertions within insertions that are followed. */
const DEEPEST = 12;

/** The blocks that model space reaches through insertions, in the order in which it meets them. */
function usedBlocks(
  doc: DwgDocument,
  modelSpace: readonly DwgEntity[],
  children: ReadonlyMap<number, readonly DwgEntity[]>,
): BlockRecord[] {
  const used = new Set<BlockRecord>();
  const visit = (entities: readonly DwgEntity[], depth: number) => {
    if (depth > DEEPEST) return;
    for (const entity of entities) {
      const block = entity.t === "INSERT" ? doc.blocks.get(entity.block) : undefined;
      if (!block || block.xref || used.has(block)) continue;
      used.add(block);
      visit(children.get(block.h) ?? [], depth + 1);
    }
  };
  visit(modelSpace, 0);
  return [...used];
}

/** Model space has a unit of its own, too, but few programs set it. */
const modelUnits = ({ units, blocks }: DwgDocument): number =>
  units?.units || ([...blocks.values()].find(({ name }) => /^\*model_space$/i.test(name))?.units ?? 0);

function writeLineTypes(w: W, { lineTypes }: DwgDocument): void {
  w.g(0, "TABLE");
  w.g(2, "LTYPE");
  for (const { name, dashes } of lineTypes.values()) {
    w.g(0, "LTYPE");
    w.g(2, name);
    w.g(73, dashes.length);
    for (const length of dashes) w.g(49, length);
  }
  w.g(0, "ENDTAB");
}

function writeLayers(w: W, { layers, lineTypes }: DwgDocument): void {
  w.g(0, "TABLE");
  w.g(2, "LAYER");
  w.g(70, layers.size);
  for (const { name, frozen, off, color, lineType } of layers.values()) {
    const shown = Math.min(255, Math.max(1, color || 7));
    w.g(0, "LAYER");
    w.g(2, name || "0");
    w.g(70, frozen ? 1 : 0);
    w.g(62, off ? -shown : shown);
    w.g(6, lineTypes.get(lineType)?.name || "CONTINUOUS");
  }
  w.g(0, "ENDTAB");
}

function openBlock(w: W, { name, base, anonymous }: BlockRecord): void {
  w.g(0, "BLOCK");
  w.g(8, "0");
  w.g(2, name);
  w.g(70, anonymous ? 1 : 0);
  w.g(10, base[0]);
  w.g(20, base[1]);
  w.g(30, base[2]);
  w.g(3, name);
}

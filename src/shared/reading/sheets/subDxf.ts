import { type BlockDef, type Blocks, blockOf, type DxfEntity, type DxfModel, type LayerInfo } from "../../dxf/model";
import { layerInfo, measureDrawing } from "../../dxf/statistics";
import { perRecord } from "../../perRecord";

/** Blocks nested deeper are left out. */
const DEEPEST = 6;

/** A part of a drawing as a drawing of its own. */
export function subDxf(dxf: DxfModel, entityIds: Iterable<number>, fileName: string): DxfModel {
  const places = placesOf(dxf.entities);
  const members = Int32Array.from(new Set(entityIds), (id) => places.get(id) ?? -1).sort();
  const entities = Array.from(members.subarray(members.lastIndexOf(-1) + 1), (place) => dxf.entities[place]);
  const blocks = blocksOf(entities, dxf.blocks);
  const table = new Map(
    dxf.layers.map(({ name, colorIndex, color, frozen }): [string, LayerInfo] => [
      name,
      { ...layerInfo(name), colorIndex, color, frozen },
    ]),
  );
  const measured = measureDrawing(entities, blocks, table);
  // Parts of blocks may lie on a hidden layer that holds nothing else.
  const measures = { ...measured, layers: measured.layers.filter(({ total, frozen }) => total > 0 || frozen) };
  return {
    ...dxf,
    fileName,
    entities,
    blocks,
    ...measures,
    stats: {
      entityCount: entities.length,
      layerCount: measures.layers.length,
      blockCount: Object.keys(blocks).length,
    },
  };
}

/** One drawing of a file, cut out once: what was found in it is kept as long as its record is the same. */
export const cutOut = (file: DxfModel, entityIds: readonly number[], fileName: string): DxfModel =>
  cutsOf(file)(entityIds, fileName);

const cutsOf = perRecord((file: DxfModel) =>
  perRecord((entityIds: readonly number[], fileName: string) => subDxf(file, entityIds, fileName)),
);

/** A sheet of a hundred drawings is asked for each of them. */
const placesOf = perRecord(
  (entities: readonly DxfEntity[]): ReadonlyMap<number, number> =>
    new Map(entities.map(({ id }, place) => [id, place])),
);

function blocksOf(entities: readonly DxfEntity[], source: Blocks): DxfModel["blocks"] {
  const used = new Map<string, BlockDef>();
  let level = entities;
  for (let depth = 0; depth <= DEEPEST && level.length > 0; depth++) {
    const next: DxfEntity[] = [];
    for (const entity of level) {
      const def = entity.kind === "insert" && !used.has(entity.name) ? blockOf(source, entity.name) : undefined;
      if (!def) continue;
      used.set(def.name, { ...def, insertCount: 0 });
      for (const member of def.entities) if (member.kind === "insert") next.push(member);
    }
    level = next;
  }
  for (const entity of entities) {
    const def = entity.kind === "insert" ? used.get(entity.name) : undefined;
    if (def) def.insertCount++;
  }
  return Object.fromEntries(used);
}

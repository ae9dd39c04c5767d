import { placement } from "../../dxf/blocks";
import { placer } from "../../dxf/explode";
import type { BlockDef, DxfEntity, DxfModel, InsertEntity } from "../../dxf/model";
import { mul, type Point } from "../../geometry/vector";
import { subDxf } from "./subDxf";

/** A drawing that came into another one, and how its blocks are called there. */
export interface JoinedDrawing {
  dxf: DxfModel;
  blockName: (name: string) => string;
}

/** Two drawings as one: the second is `size` times as large there, with its origin at `position`. */
export function joinDrawings(first: DxfModel, second: DxfModel, size: number, position: Point): JoinedDrawing {
  const isOther = (name: string) =>
    Object.hasOwn(first.blocks, name) && first.blocks[name].entities !== second.blocks[name]?.entities;
  const blockName = (name: string) => (isOther(name) ? `${name} (2)` : name);
  const renamed = (entity: DxfEntity) =>
    entity.kind === "insert" ? { ...entity, name: blockName(entity.name) } : entity;
  const blocks = Object.entries(second.blocks).map(([name, def]): [string, BlockDef] => [
    blockName(name),
    isOther(name) ? { ...def, name: blockName(name), entities: def.entities.map(renamed) } : def,
  ]);
  const moved = moverOf(size, position);
  const next = first.entities.reduce((last, { id }) => Math.max(last, id), 0) + 1;
  const entities = [
    ...first.entities,
    ...second.entities.map((entity) => ({ ...moved(renamed(entity)), id: next + entity.id })),
  ];
  const whole = {
    ...first,
    entities,
    blocks: { ...first.blocks, ...Object.fromEntries(blocks) },
    layers: [...second.layers, ...first.layers],
  };
  const ids = entities.map(({ id }) => id);
  return { dxf: subDxf(whole, ids, first.fileName.replace(/ #\d+$/, "")), blockName };
}

/** Moves what a drawing holds as if the drawing were a block. */
function moverOf(size: number, position: Point): (entity: DxfEntity) => DxfEntity {
  const own = { id: 0, layer: "0", name: "" };
  const insert: InsertEntity = { ...own, kind: "insert", position, rotation: 0, scale: [size, size] };
  const def: BlockDef = { name: "", basePoint: [0, 0], entities: [], bbox: null, insertCount: 1, layersUsed: [] };
  const at = placement(insert, def);
  const place = placer(insert, def);
  return (entity) => {
    switch (entity.kind) {
      case "insert":
        return { ...entity, position: at(entity.position), scale: mul(entity.scale, size) };
      case "point":
        return { ...entity, position: at(entity.position) };
      case "dimension": {
        const { p1, p2, line, measurement } = entity;
        const length = measurement === undefined ? {} : { measurement: measurement * size };
        return { ...entity, p1: at(p1), p2: at(p2), line: at(line), ...length };
      }
      default:
        return place(entity) ?? entity;
    }
  };
}

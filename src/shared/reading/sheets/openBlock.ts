import { placement } from "../../dxf/blocks";
import { explode } from "../../dxf/explode";
import { type BlockDef, blockOf, type DxfEntity, type DxfModel, type InsertEntity } from "../../dxf/model";
import { countContents } from "./footprints";
import { subDxf } from "./subDxf";

/** The share of everything drawn that a block holds when it is the sheet itself. */
const WHOLE = 0.8;
/** Blocks within blocks. */
const DEEPEST = 4;

/**
 * A drawing whose whole sheet is one block, with the contents of that block in its place: only then can the sheet come
 * apart. Entities keep the ids that they have in the block.
 */
export function openBlock(dxf: DxfModel): DxfModel {
  let opened = dxf;
  for (let level = 0; level < DEEPEST; level++) {
    const insert = wholeSheet(opened);
    const def = insert && blockOf(opened.blocks, insert.name);
    if (!insert || !def) break;
    const entities = opened.entities.flatMap((entity) => (entity === insert ? contents(insert, def) : [entity]));
    const ids = new Set(entities.map(({ id }) => id));
    if (ids.size < entities.length) break;
    opened = subDxf({ ...opened, entities }, ids, dxf.fileName);
  }
  return opened;
}

/** The insertion that holds nearly everything, unless it stretches or mirrors what it holds. */
function wholeSheet({ entities, blocks }: DxfModel): InsertEntity | undefined {
  const counts = countContents(blocks);
  const drawn = (entity: DxfEntity) => (entity.kind === "insert" ? (counts.get(entity.name) ?? 1) : 1);
  const total = entities.reduce((sum, entity) => sum + drawn(entity), 0);
  return entities.find(
    (entity): entity is InsertEntity =>
      entity.kind === "insert" &&
      drawn(entity) >= WHOLE * total &&
      entity.scale[0] > 0 &&
      Math.abs(entity.scale[1] / entity.scale[0] - 1) < 1e-6,
  );
}

/** What an insertion draws, where it draws it; insertions within it stay such. */
export function contents(insert: InsertEntity, def: BlockDef): DxfEntity[] {
  const at = placement(insert, def);
  const [size] = insert.scale;
  return def.entities.flatMap((entity): readonly DxfEntity[] => {
    const { block: _, ...member } = entity;
    if (member.layer === "0") member.layer = insert.layer;
    switch (member.kind) {
      case "insert":
        return [
          {
            ...member,
            position: at(member.position),
            rotation: member.rotation + insert.rotation,
            scale: [member.scale[0] * size, member.scale[1] * size],
          },
        ];
      case "dimension":
        return [
          {
            ...member,
            p1: at(member.p1),
            p2: at(member.p2),
            line: at(member.line),
            angle: member.angle + insert.rotation,
            ...(member.measurement === undefined ? {} : { measurement: member.measurement * size }),
          },
        ];
      case "point":
        return [{ ...member, position: at(member.position) }];
      default:
        return explode(insert, { [insert.name]: { ...def, entities: [entity] } });
    }
  });
}

import { entityPoints, placement } from "../../dxf/blocks";
import { asInserted, explode } from "../../dxf/explode";
import { type BlockDef, type Blocks, blockOf, type DxfEntity, type DxfModel, type InsertEntity } from "../../dxf/model";
import { bboxCenter, bboxOfPoints, isInBox } from "../../geometry/box";
import { perRecord } from "../../perRecord";
import { borderSides, followsBox } from "./borderLines";
import { bboxArea, bboxSide } from "./boxes";
import { countContents } from "./footprints";
import { SMALLEST_SHEET } from "./sheetBorders";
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
    (entity): entity is InsertEntity => entity.kind === "insert" && drawn(entity) >= WHOLE * total && isUniform(entity),
  );
}

/** Things that a frame holds, at least. */
const FEWEST_HELD = 20;
/** A block with more in it is a drawing. */
const MOST_IN_FRAME = 300;

/**
 * A drawing with the contents of its frames in their place: title block and border are often one block, which would tie
 * all together that it surrounds.
 */
export function openFrames(dxf: DxfModel, toMeters: number): DxfModel {
  const { entities, blocks } = dxf;
  const inserts = entities.filter(
    (entity): entity is InsertEntity => entity.kind === "insert" && isUniform(entity) && isFrame(blocks, entity.name),
  );
  if (inserts.length === 0) return dxf;
  const middles = entities.flatMap((entity) => {
    const box = bboxOfPoints(entityPoints(entity, blocks));
    return box ? [bboxCenter(box)] : [];
  });
  const frames = new Set<DxfEntity>(
    inserts.filter((insert) => {
      const box = bboxOfPoints(entityPoints(insert, blocks));
      if (!box || bboxSide(box) * toMeters < SMALLEST_SHEET) return false;
      return middles.filter((middle) => isInBox(middle, box)).length > FEWEST_HELD;
    }),
  );
  if (frames.size === 0) return dxf;
  let id = entities.reduce((most, entity) => Math.max(most, entity.id), 0);
  const opened = entities.flatMap((entity) => {
    const def = entity.kind === "insert" && frames.has(entity) ? blockOf(blocks, entity.name) : undefined;
    return def ? contents(entity as InsertEntity, def).map((member) => ({ ...member, id: ++id })) : [entity];
  });
  return subDxf({ ...dxf, entities: opened }, new Set(opened.map((entity) => entity.id)), dxf.fileName);
}

/** The share of a sheet's area that its border takes within its crop marks, at least. */
const IN_MARKS = 0.2;

/** Whether a block draws a border, along its own edges or within crop marks. */
const isFrame = perRecord((blocks: Blocks, name: string): boolean => {
  const def = blockOf(blocks, name);
  if (!def?.bbox || def.entities.length > MOST_IN_FRAME) return false;
  const { bbox, entities } = def;
  const boxes = entities.map((entity) => bboxOfPoints(entityPoints(entity, blocks)));
  const sides = entities.flatMap((entity, i) => borderSides(entity, boxes[i], bbox));
  if (new Set(sides).size === 4) return true;
  return entities.some((entity, i) => {
    const box = boxes[i];
    return box !== null && bboxArea(box) >= IN_MARKS * bboxArea(bbox) && followsBox(entity, box);
  });
});

const isUniform = ({ scale: [x, y] }: InsertEntity): boolean => x > 0 && Math.abs(y / x - 1) < 1e-6;

/** What an insertion draws, where it draws it; insertions within it stay such, but for those of the block itself. */
export function contents(insert: InsertEntity, def: BlockDef): DxfEntity[] {
  const at = placement(insert, def);
  const [size] = insert.scale;
  return def.entities.flatMap((entity): readonly DxfEntity[] => {
    const member = asInserted(entity, insert);
    switch (member.kind) {
      case "insert":
        if (member.name === def.name) return [];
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

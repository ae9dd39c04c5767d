import { perRecord } from "../perRecord";
import { placement } from "./blocks";
import { DEEPEST, heaviestInsert, mostFromDeep, weightOf } from "./blockWeights";
import { type BlockDef, type Blocks, blockOf, type DxfEntity, type InsertEntity } from "./model";

/**
 * The block's entities where the insertion puts them, nested insertions included. The copies keep the ids of the
 * definition's entities. The list is remembered and shared: never change it.
 */
export function explodeInsert(insert: InsertEntity, blocks: Blocks): readonly DxfEntity[] {
  const memory = memoryOf(blocks);
  const known = memory.explosions.get(insert);
  if (known) return known;
  const exploded = explode(insert, blocks);
  remember(memory, insert, exploded);
  return exploded;
}

export function explode(insert: InsertEntity, blocks: Blocks): DxfEntity[] {
  const copies = Math.max(1, blockOf(blocks, insert.name)?.insertCount ?? 1);
  const allowance = { weight: heaviestInsert(blocks), deep: mostFromDeep(blocks) / copies };
  return explodeWithin(allowance, insert, blocks, 0);
}

/** What one insertion may still copy, its nested ones included. */
interface Allowance {
  weight: number;
  /** Of this, what lies within two other blocks. */
  deep: number;
}

const DEEP = 2;

function explodeWithin(allowance: Allowance, insert: InsertEntity, blocks: Blocks, depth: number): DxfEntity[] {
  const def = blockOf(blocks, insert.name);
  if (!def || depth > DEEPEST) return [];
  const place = placer(insert, def);
  const exploded: DxfEntity[] = [];
  const put = (entity: DxfEntity) => {
    allowance.weight -= weightOf(entity);
    const placed = place(entity);
    if (placed) exploded.push(placed);
  };
  for (const entity of def.entities) {
    if (allowance.weight <= 0 || (depth >= DEEP && allowance.deep <= 0)) break;
    if (depth >= DEEP && entity.kind !== "insert") allowance.deep -= weightOf(entity);
    if (entity.kind !== "insert") put(entity);
    else {
      allowance.weight -= weightOf(entity);
      // What a nested block holds is first put into this definition and then, with the rest of it, into the drawing:
      // one turned and one stretched insertion do not add up to a third.
      explodeWithin(allowance, entity, blocks, depth + 1).forEach(put);
    }
  }
  return exploded;
}

/**
 * The blocks reduced to what is wanted of them and to the insertions that lead to some: a drawing may place thousands of
 * chairs, and copying each of them would find no text.
 */
export function reducedTo(blocks: Blocks, isWanted: (entity: DxfEntity) => boolean): Blocks {
  const definitions = Object.entries(blocks);
  const holding = new Set<string>();
  const leadsThere = (entity: DxfEntity) => isWanted(entity) || (entity.kind === "insert" && holding.has(entity.name));
  for (let level = 0; level <= DEEPEST; level++) {
    for (const [name, def] of definitions) if (!holding.has(name) && def.entities.some(leadsThere)) holding.add(name);
  }
  return Object.fromEntries(
    definitions
      .filter(([name]) => holding.has(name))
      .map(([name, def]) => [name, { ...def, entities: def.entities.filter(leadsThere) }]),
  );
}

/** Copies one entity of a definition into the frame of the insertion. */
export function placer(insert: InsertEntity, def: BlockDef): (entity: DxfEntity) => DxfEntity | null {
  const [scaleX, scaleY] = insert.scale;
  const at = placement(insert, def);
  const size = Math.sqrt(Math.abs(scaleX * scaleY)) || 1;
  const mirrors = scaleX * scaleY < 0;
  const cos = Math.cos(insert.rotation);
  const sin = Math.sin(insert.rotation);
  const turned = (angle: number) => {
    const x = Math.cos(angle) * (scaleX < 0 ? -1 : 1);
    const y = Math.sin(angle) * (scaleY < 0 ? -1 : 1);
    return Math.atan2(x * sin + y * cos, x * cos - y * sin);
  };
  return (original) => {
    const entity = asInserted(original, insert);
    switch (entity.kind) {
      case "line":
        return { ...entity, a: at(entity.a), b: at(entity.b) };
      case "polyline": {
        const line = { ...entity, points: entity.points.map(at) };
        if (mirrors && line.bulges) line.bulges = line.bulges.map((bulge) => 0 - bulge);
        return line;
      }
      case "arc": {
        const start = turned(entity.startAngle);
        const end = turned(entity.endAngle);
        const [startAngle, endAngle] = mirrors ? [end, start] : [start, end];
        return { ...entity, center: at(entity.center), radius: entity.radius * size, startAngle, endAngle };
      }
      case "circle":
        return { ...entity, center: at(entity.center), radius: entity.radius * size };
      case "text": {
        const { tag, ...text } = entity;
        const said = tag === undefined ? text.text : insert.attributes?.find((own) => own.tag === tag)?.text;
        return said
          ? {
              ...{ ...text, text: said },
              position: at(text.position),
              height: text.height * size,
              rotation: turned(text.rotation),
            }
          : null;
      }
      case "hatch":
        return { ...entity, loops: entity.loops.map((loop) => loop.map(at)) };
      default:
        return null;
    }
  };
}

/** A copy with what an entity of a block takes from its insertion: layer "0" means the layer of that. */
export function asInserted(original: DxfEntity, insert: InsertEntity): DxfEntity {
  const { block: _, ...entity } = original;
  if (entity.dashed === "by block" || (entity.layer === "0" && insert.dashed)) entity.dashed = insert.dashed;
  if (entity.layer === "0") entity.layer = insert.layer;
  return entity;
}

/** The explosions of one drawing, oldest first. */
interface Memory {
  explosions: Map<InsertEntity, readonly DxfEntity[]>;
  weight: number;
}

const MOST_REMEMBERED = 2_000_000;

const memoryOf = perRecord((_: Blocks): Memory => ({ explosions: new Map(), weight: 0 }));

function remember(memory: Memory, insert: InsertEntity, exploded: readonly DxfEntity[]): void {
  const weight = weightOfAll(exploded);
  if (weight > MOST_REMEMBERED) return;
  memory.explosions.set(insert, exploded);
  memory.weight += weight;
  for (const [oldest, members] of memory.explosions) {
    if (memory.weight <= MOST_REMEMBERED) return;
    memory.explosions.delete(oldest);
    memory.weight -= weightOfAll(members);
  }
}

/** An empty explosion weighs something too. */
const weightOfAll = (entities: readonly DxfEntity[]): number =>
  entities.reduce((weight, entity) => weight + weightOf(entity), 1);

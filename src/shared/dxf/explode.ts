import { perRecord } from "../perRecord";
import { placement } from "./blocks";
import { type BlockDef, type Blocks, blockOf, type DxfEntity, type InsertEntity } from "./model";

/** Definitions nested deeper than this are left out, so a block that inserts itself comes to an end. */
export const DEEPEST = 4;
/** A block that inserts itself ten times still asks for ten thousand copies of everything in it. */
const MOST_COPIES = 1_000_000;

/** How many more entities may be copied; shared by everything that one reading explodes. */
export interface Allowance {
  copies: number;
}

/**
 * The block's entities where the insertion puts them, nested insertions included. The copies keep the ids of the
 * definition's entities. The list is remembered and shared: never change it.
 */
export function explodeInsert(insert: InsertEntity, blocks: Blocks, depth = 0): readonly DxfEntity[] {
  if (depth > 0) return explode(insert, blocks, { copies: MOST_COPIES }, depth);
  const memory = memoryOf(blocks);
  const known = memory.explosions.get(insert);
  if (known) return known;
  const exploded = explode(insert, blocks);
  remember(memory, insert, exploded);
  return exploded;
}

export function explode(
  insert: InsertEntity,
  blocks: Blocks,
  allowance: Allowance = { copies: MOST_COPIES },
  depth = 0,
): DxfEntity[] {
  const def = blockOf(blocks, insert.name);
  if (!def || depth > DEEPEST) return [];
  const place = placer(insert, def);
  const exploded: DxfEntity[] = [];
  for (const entity of def.entities) {
    if (allowance.copies <= 0) break;
    allowance.copies--;
    // What a nested block holds is first put into this definition and then, with the rest of it, into the drawing:
    // one turned and one stretched insertion do not add up to a third.
    const members = entity.kind === "insert" ? explode(entity, blocks, allowance, depth + 1) : [entity];
    for (const member of members) {
      const placed = place(member);
      if (placed) exploded.push(placed);
    }
  }
  return exploded;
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
    const { block: _, ...entity } = original;
    // Layer "0" of a block means the layer of its insertion.
    if (entity.layer === "0") entity.layer = insert.layer;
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
      case "text":
        return {
          ...entity,
          position: at(entity.position),
          height: entity.height * size,
          rotation: turned(entity.rotation),
        };
      case "hatch":
        return { ...entity, loops: entity.loops.map((loop) => loop.map(at)) };
      default:
        return null;
    }
  };
}

/** The explosions of one drawing, oldest first. */
interface Memory {
  explosions: Map<InsertEntity, readonly DxfEntity[]>;
  copies: number;
}

const MOST_REMEMBERED = 300_000;

const memoryOf = perRecord((_: Blocks): Memory => ({ explosions: new Map(), copies: 0 }));

function remember(memory: Memory, insert: InsertEntity, exploded: readonly DxfEntity[]): void {
  // An empty explosion weighs something too.
  const weight = exploded.length + 1;
  if (weight > MOST_REMEMBERED) return;
  memory.explosions.set(insert, exploded);
  memory.copies += weight;
  for (const [oldest, copies] of memory.explosions) {
    if (memory.copies <= MOST_REMEMBERED) return;
    memory.explosions.delete(oldest);
    memory.copies -= copies.length + 1;
  }
}

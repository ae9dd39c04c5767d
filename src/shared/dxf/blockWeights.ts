import { perRecord } from "../perRecord";
import type { Blocks, DxfEntity } from "./model";

/** Definitions nested deeper than this are left out, so a block that inserts itself comes to an end. */
export const DEEPEST = 4;

/**
 * What all insertions of one drawing may copy together, in points: some hundred megabytes. Blocks in blocks multiply,
 * and a drawing of a few kilobytes can ask for any number. Real ones copy about as much as they hold.
 */
const MOST_COPIED = 5_000_000;
const LEAST_COPIED = 1_000_000;
/**
 * What all insertions of one block may copy from blocks within blocks within blocks. Drawings are bound into one another, and then
 * hold some times as much as all definitions together; a few kilobytes that multiply hold millions of lines.
 */
const LEAST_DEEP = 50_000;
const COPIES_PER_POINT = 20;
/** An entity's own record, in points. */
const RECORD = 4;

/** What a copy of this entity takes, in points. */
export function weightOf(entity: DxfEntity): number {
  if (entity.kind === "polyline") return RECORD + entity.points.length;
  if (entity.kind === "hatch") return entity.loops.reduce((weight, loop) => weight + loop.length, RECORD);
  return RECORD;
}

/**
 * The most that a single insertion may copy, so that all of them keep within the drawing's allowance: the heavy ones
 * are cut, and doors and chairs stay whole. Infinite for nearly every drawing.
 */
export const heaviestInsert = perRecord((blocks: Blocks): number => {
  const inserted = insertedWeights(blocks);
  const records = inserted.reduce((sum, { count }) => sum + RECORD * count, 0);
  const allowed = LEAST_COPIED + COPIES_PER_POINT * (definedIn(blocks) + records);
  return shareOut(inserted, Math.min(MOST_COPIED, allowed));
});

export const mostFromDeep = (blocks: Blocks): number => LEAST_DEEP + COPIES_PER_POINT * definedIn(blocks);

const definedIn = perRecord((blocks: Blocks): number =>
  Object.values(blocks)
    .flatMap(({ entities }) => entities)
    .reduce((weight, entity) => weight + weightOf(entity), 0),
);

interface Inserted {
  weight: number;
  count: number;
}

function shareOut(inserted: readonly Inserted[], allowed: number): number {
  let left = allowed;
  let count = inserted.reduce((sum, block) => sum + block.count, 0);
  for (const block of [...inserted].sort((a, b) => a.weight - b.weight)) {
    if (block.weight * count > left) return left / count;
    left -= block.weight * block.count;
    count -= block.count;
  }
  return Number.POSITIVE_INFINITY;
}

/** Each block that the drawing inserts, with all that is nested in it. */
function insertedWeights(blocks: Blocks): Inserted[] {
  const definitions = Object.values(blocks).map((def) => {
    const nested = new Map<string, number>();
    let own = 0;
    for (const entity of def.entities) {
      own += weightOf(entity);
      if (entity.kind === "insert") nested.set(entity.name, (nested.get(entity.name) ?? 0) + 1);
    }
    return { def, own, nested: [...nested] };
  });
  // What an insertion leaves is copied once more by each insertion around it.
  let left = new Map<string, number>();
  let copied = new Map<string, number>();
  for (let depth = 0; depth <= DEEPEST; depth++) {
    const [innerLeft, innerCopied] = [left, copied];
    const sumOf = (inner: Map<string, number>, nested: [string, number][]) =>
      nested.reduce((sum, [name, count]) => sum + count * (inner.get(name) ?? 0), 0);
    left = new Map(definitions.map(({ def, own, nested }) => [def.name, own + sumOf(innerLeft, nested)]));
    copied = new Map(
      definitions.map(({ def, nested }) => [def.name, (left.get(def.name) ?? 0) + sumOf(innerCopied, nested)]),
    );
  }
  return definitions.map(({ def }) => ({ weight: copied.get(def.name) ?? 0, count: Math.max(1, def.insertCount) }));
}

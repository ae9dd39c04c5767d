/*
 * Measuring code gets the entity lists of a drawing from here, each with the factors and counts at
 * which it is drawn, and the straight lines within a list. Inserts are followed from the drawing
 * down through nested blocks, multiplying factors and counts on the way. Lines stay in a
 * definition's own units, so callers apply the factor themselves.
 */
import type { Segment } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";
import { blockOf, type DxfEntity, type DxfModel } from "../model";

export type Drawn = Pick<DxfModel, "entities" | "blocks">;

/** Entities that are drawn together, and how often they are drawn at each factor. */
export interface Placement {
  entities: readonly DxfEntity[];
  counts: ReadonlyMap<number, number>;
}

/**
 * The drawing's own inserts are at depth 0, so blocks count down to five levels; this also ends a
 * block that inserts itself at another scale.
 */
const DEEPEST = 4;

/**
 * The drawing itself, and each of its blocks once, however often it is placed: what is measured in a definition counts
 * for all its placements.
 */
export function placements({ entities, blocks }: Drawn): Placement[] {
  const found = new Map<string, Map<number, number>>();
  const visit = (members: readonly DxfEntity[], factor: number, times: number, depth: number) => {
    for (const { name, scale, count } of insertionsOf(members)) {
      const def = blockOf(blocks, name);
      if (!def || depth > DEEPEST) continue;
      const counts = found.get(name) ?? new Map<number, number>();
      found.set(name, counts);
      const total = Number((factor * scale).toPrecision(3));
      const isNew = !counts.has(total);
      // A block placed twice that holds another three times adds 6 for the inner one.
      counts.set(total, (counts.get(total) ?? 0) + count * times);
      if (isNew) visit(def.entities, factor * scale, count * times, depth + 1);
    }
  };
  visit(entities, 1, 1, 0);
  const inBlocks = [...found].map(([name, counts]) => ({ entities: blockOf(blocks, name)?.entities ?? [], counts }));
  return [{ entities, counts: new Map([[1, 1]]) }, ...inBlocks];
}

/** How often each block is inserted at each factor. */
function insertionsOf(entities: readonly DxfEntity[]): { name: string; scale: number; count: number }[] {
  const insertions = new Map<string, { name: string; scale: number; count: number }>();
  for (const entity of entities) {
    if (entity.kind !== "insert") continue;
    // Uneven scales become one factor of equal area: 2 by 8 gives 4, and a mirrored -1 by 1 gives
    // 1.
    const scale = Number(Math.sqrt(Math.abs(entity.scale[0] * entity.scale[1])).toPrecision(3));
    const key = `${scale} ${entity.name}`;
    const known = insertions.get(key);
    if (known) known.count++;
    else insertions.set(key, { name: entity.name, scale, count: 1 });
  }
  return [...insertions.values()];
}

export interface StraightLine extends Segment {
  length: number;
}

/**
 * Keyed by the array itself: a list must not change once its lines were asked for, and callers
 * share the result, so they must not sort it in place.
 */
const known = new WeakMap<readonly DxfEntity[], StraightLine[]>();

export function straightLines(entities: readonly DxfEntity[]): StraightLine[] {
  const lines = known.get(entities) ?? entities.flatMap(linesOf);
  known.set(entities, lines);
  return lines;
}

function linesOf(entity: DxfEntity): StraightLine[] {
  if (entity.kind === "line") return lineBetween(entity.a, entity.b);
  if (entity.kind !== "polyline") return [];
  const { points, bulges, closed } = entity;
  const ends = closed ? points : points.slice(0, -1);
  // The remainder leads a closed outline from its last point back to the first; a bulge of 0 is
  // straight.
  return ends.flatMap((p, i) => (bulges?.[i] ? [] : lineBetween(p, points[(i + 1) % points.length])));
}

function lineBetween(a: Point, b: Point): StraightLine[] {
  const length = dist(a, b);
  return length > 0 ? [{ a, b, length }] : [];
}

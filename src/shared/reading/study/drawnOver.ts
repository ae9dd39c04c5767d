import { entityPoints } from "../../dxf/blocks";
import type { DxfEntity, DxfModel } from "../../dxf/model";
import { type Point, round } from "../../geometry/vector";

/** What a drawing holds only once, by its shape, with its place in metres. */
export type Marks = ReadonlyMap<string, Point>;

const KINDS: ReadonlySet<DxfEntity["kind"]> = new Set(["line", "polyline", "arc", "circle"]);

export function marksOf({ entities }: DxfModel, toMeters: number): Marks {
  const marks = new Map<string, Point>();
  const repeated = new Set<string>();
  for (const entity of entities) {
    if (!KINDS.has(entity.kind)) continue;
    const [[x, y], ...rest] = entityPoints(entity);
    const shape = `${entity.layer} ${rest.map((p) => [p[0] - x, p[1] - y].map((by) => Math.round(by * toMeters * 1000)))}`;
    if (marks.has(shape)) repeated.add(shape);
    else marks.set(shape, [x * toMeters, y * toMeters]);
  }
  for (const shape of repeated) marks.delete(shape);
  return marks;
}

/** Shapes that two drawings have at one distance, at least: fewer may be chance. */
const FEWEST = 10;
/** How many more they are than at any other distance. */
const CLEARLY = 2;

/**
 * The shift in metres from one plan to another that was begun as its copy: an office draws the next storey over the last
 * one, and what stays of that, be it stairs, outer walls or the street, lies where it did. Null where too little stays.
 */
export function copiedBy(under: Marks, over: Marks): Point | null {
  const counts = new Map<string, { shift: Point; count: number }>();
  for (const [shape, [x, y]] of over) {
    const known = under.get(shape);
    if (!known) continue;
    const shift: Point = [round(known[0] - x, 3), round(known[1] - y, 3)];
    const key = shift.map((by) => Math.round(by * 100)).join();
    const same = counts.get(key);
    if (same) same.count++;
    else counts.set(key, { shift, count: 1 });
  }
  const [most, next] = [...counts.values()].sort((a, b) => b.count - a.count);
  return most?.count >= FEWEST && most.count > CLEARLY * (next?.count ?? 0) ? most.shift : null;
}

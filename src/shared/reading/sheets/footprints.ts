import { DisjointSets } from "../../bim/geometry/disjointSets";
import type { Blocks, DxfEntity } from "../../dxf/model";
import type { BBox } from "../../geometry/box";
import { Cells } from "./cells";
import { Sampler } from "./samplePoints";

/** Entities that hang together; `ids` are their places in the drawing's list. */
export interface EntityGroup {
  ids: number[];
  bbox: BBox;
  /** How many cells each member lies in, added up. */
  cells: number;
  /** How many things are drawn, those that insertions hold included. */
  drawn: number;
  /** Set on the borders of sheets, with the boxes of these sheets. */
  sheets?: BBox[];
}

interface Limits {
  /** Cells of all entities together. */
  total: number;
  /** Cells of one entity; the one that exceeds it still counts. */
  each: number;
}

/** Where the entities of a drawing lie: their boxes, and the cells of a grid that they pass through. */
export class Footprints {
  readonly boxes: (BBox | null)[] = [];
  /** Whether there were more cells than allowed. */
  isCut = false;
  private readonly cells: Cells;
  /** The cells of the entity at place i are `list[starts[i]]` up to `list[starts[i + 1]]`. */
  private list = new Int32Array(65_536);
  private readonly starts: Int32Array;
  private readonly drawn: number[];
  private around?: Int32Array;

  constructor(
    private readonly entities: readonly DxfEntity[],
    blocks: Blocks,
    extent: BBox,
    cell: number,
    limits: Limits,
  ) {
    this.cells = new Cells(extent, cell);
    const contents = countContents(blocks);
    this.drawn = entities.map((entity) => (entity.kind === "insert" ? (contents.get(entity.name) ?? 1) : 1));
    const sampler = new Sampler(blocks, 0.9 * cell);
    const { cells, boxes } = this;
    const starts = new Int32Array(entities.length + 1);
    this.starts = starts;
    let { list } = this;
    let length = 0;
    /** The last entity that each cell was met in. */
    const met: number[] = [];
    for (let i = 0; i < entities.length; i++) {
      sampler.sample(entities[i]);
      const { points, count } = sampler;
      let [minX, minY] = points;
      let [maxX, maxY] = points;
      let last = -1;
      for (let at = 0; at < 2 * count; at += 2) {
        const x = points[at];
        const y = points[at + 1];
        if (x < minX) minX = x;
        if (x > maxX) maxX = x;
        if (y < minY) minY = y;
        if (y > maxY) maxY = y;
        if (this.isCut || length - starts[i] > limits.each) continue;
        const number = cells.at(x, y);
        if (number === last || met[number] === i) continue;
        if (length === limits.total) {
          this.isCut = true;
          continue;
        }
        last = number;
        met[number] = i;
        if (length === list.length) {
          const longer = new Int32Array(2 * length);
          longer.set(list);
          list = longer;
        }
        list[length++] = number;
      }
      boxes.push(count > 0 ? { minX, minY, maxX, maxY } : null);
      starts[i + 1] = length;
    }
    this.list = list;
  }

  cellCount(i: number): number {
    return this.starts[i + 1] - this.starts[i];
  }

  /** The members by what lies in the same or in neighbouring cells. A text joins nothing. */
  linked(members: readonly number[]): number[][] {
    const { list, starts } = this;
    this.around ??= this.cells.neighbours();
    const sets = new DisjointSets(this.cells.count);
    const isFilled = new Uint8Array(this.cells.count);
    const drawn = members.filter((i) => this.entities[i].kind !== "text" && starts[i] < starts[i + 1]);
    for (const i of drawn) {
      for (let at = starts[i]; at < starts[i + 1]; at++) {
        isFilled[list[at]] = 1;
        if (at > starts[i]) sets.join(list[at - 1], list[at]);
      }
    }
    for (let cell = 0; cell < isFilled.length; cell++) {
      if (!isFilled[cell]) continue;
      for (let k = 8 * cell; k < 8 * cell + 8; k++) {
        const next = this.around[k];
        if (next > cell && isFilled[next]) sets.join(cell, next);
      }
    }
    const groups: number[][] = [];
    const groupOf = new Map<number, number[]>();
    for (const i of members) {
      const cell = starts[i] < starts[i + 1] && this.entities[i].kind !== "text" ? sets.lowest(list[starts[i]]) : -1;
      const known = groupOf.get(cell);
      if (cell >= 0 && known) known.push(i);
      else {
        const group = [i];
        groups.push(group);
        groupOf.set(cell, group);
      }
    }
    return groups;
  }

  /** The groups of these members, without those that lie nowhere. */
  groups(members: readonly number[]): EntityGroup[] {
    return this.linked(members).flatMap((ids) => this.group(ids) ?? []);
  }

  group(members: readonly number[]): EntityGroup | null {
    const ids: number[] = [];
    let [minX, minY, maxX, maxY] = [Infinity, Infinity, -Infinity, -Infinity];
    let cells = 0;
    let drawn = 0;
    for (const i of members) {
      const box = this.boxes[i];
      if (!box) continue;
      ids.push(i);
      if (box.minX < minX) minX = box.minX;
      if (box.minY < minY) minY = box.minY;
      if (box.maxX > maxX) maxX = box.maxX;
      if (box.maxY > maxY) maxY = box.maxY;
      cells += this.cellCount(i);
      drawn += this.drawn[i];
    }
    return ids.length > 0 ? { ids, bbox: { minX, minY, maxX, maxY }, cells, drawn } : null;
  }
}

/** Blocks nested deeper aren't drawn. */
const DEEPEST = 4;

/** How many things each block draws. */
export function countContents(blocks: Blocks): Map<string, number> {
  const counts = new Map<string, number>();
  for (let level = 0; level <= DEEPEST; level++) {
    const known = new Map(counts);
    for (const [name, { entities }] of Object.entries(blocks)) {
      let count = 0;
      for (const entity of entities) count += entity.kind === "insert" ? (known.get(entity.name) ?? 0) : 1;
      counts.set(name, Math.max(1, count));
    }
  }
  return counts;
}

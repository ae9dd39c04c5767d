import { DisjointSets } from "../../bim/geometry/disjointSets";
import type { Blocks, DxfEntity, DxfModel } from "../../dxf/model";
import type { BBox } from "../../geometry/box";
import { hiddenLayers, shownDrawing } from "../../interpretation/hiddenLayers";
import { perRecord } from "../../perRecord";
import { Cells } from "./cells";
import { Sampler } from "./samplePoints";

/** Entities that hang together; `ids` are their places in the drawing's list. */
export interface EntityGroup {
  ids: number[];
  bbox: BBox;
  /** How many cells each member lies in, added up. */
  cells: number;
  /** How many things are drawn, those that insertions hold included; none of them is hidden. */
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
  /** Whether there were more cells than allowed. */
  isCut = false;
  private readonly cells: Cells;
  /**
   * The box of each entity, four numbers one after the other, NaN where nothing is drawn. So many records would cost more
   * than all else here.
   */
  private readonly edges: Float64Array;
  /** The cells of the entity at place i are `list[starts[i]]` up to `list[starts[i + 1]]`. */
  private list = new Int32Array(65_536);
  private readonly starts: Int32Array;
  /** How many things each entity draws: what is hidden draws none. */
  private readonly drawn: number[];
  private around?: Int32Array;
  /** While things are linked, the place of each cell among those that they fill, counted from 1. */
  private places?: Int32Array;

  constructor(
    private readonly entities: readonly DxfEntity[],
    dxf: DxfModel,
    extent: BBox,
    cell: number,
    limits: Limits,
  ) {
    this.cells = new Cells(extent, cell);
    const { blocks } = shownDrawing(dxf);
    const contents = countContents(blocks);
    const hidden = hiddenLayers(dxf);
    this.drawn = entities.map((entity) => {
      if (hidden.has(entity.layer)) return 0;
      return entity.kind === "insert" ? (contents.get(entity.name) ?? 1) : 1;
    });
    const sampler = new Sampler(blocks, 0.9 * cell);
    const { cells } = this;
    const edges = new Float64Array(4 * entities.length);
    this.edges = edges;
    const starts = new Int32Array(entities.length + 1);
    this.starts = starts;
    let { list } = this;
    let length = 0;
    /** The last entity that each cell was met in. */
    const met: number[] = [];
    for (let i = 0; i < entities.length; i++) {
      sampler.sample(entities[i]);
      const { points, count } = sampler;
      let minX = count > 0 ? points[0] : Number.NaN;
      let minY = points[1];
      let maxX = minX;
      let maxY = minY;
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
      edges[4 * i] = minX;
      edges[4 * i + 1] = minY;
      edges[4 * i + 2] = maxX;
      edges[4 * i + 3] = maxY;
      starts[i + 1] = length;
    }
    this.list = list;
  }

  /** Round what is drawn of an entity; null when that is nothing. */
  box(i: number): BBox | null {
    const { edges } = this;
    const minX = edges[4 * i];
    if (Number.isNaN(minX)) return null;
    return { minX, minY: edges[4 * i + 1], maxX: edges[4 * i + 2], maxY: edges[4 * i + 3] };
  }

  cellCount(i: number): number {
    return this.starts[i + 1] - this.starts[i];
  }

  /** The members by what lies in the same or in neighbouring cells. A text joins nothing, nor does what is hidden. */
  linked(members: readonly number[]): number[][] {
    const { list, starts } = this;
    this.around ??= this.cells.neighbours();
    this.places ??= new Int32Array(this.cells.count);
    const { around, places } = this;
    const joins = (i: number) => this.entities[i].kind !== "text" && this.drawn[i] > 0 && starts[i] < starts[i + 1];
    const drawn = members.filter(joins);
    // A sheet of a hundred drawings asks for each of them: only the cells that it fills may cost anything.
    const filled: number[] = [];
    for (const i of drawn) {
      for (let at = starts[i]; at < starts[i + 1]; at++) {
        if (places[list[at]] === 0) places[list[at]] = filled.push(list[at]);
      }
    }
    const sets = new DisjointSets(filled.length);
    for (const i of drawn) {
      for (let at = starts[i] + 1; at < starts[i + 1]; at++) sets.join(places[list[at - 1]] - 1, places[list[at]] - 1);
    }
    for (const cell of filled) {
      for (let k = 4 * cell; k < 4 * cell + 4; k++) {
        const next = around[k];
        if (next >= 0 && places[next] > 0) sets.join(places[cell] - 1, places[next] - 1);
      }
    }
    const groups: number[][] = [];
    const groupOf = new Map<number, number[]>();
    for (const i of members) {
      const set = joins(i) ? sets.lowest(places[list[starts[i]]] - 1) : -1;
      const known = groupOf.get(set);
      if (set >= 0 && known) known.push(i);
      else {
        const group = [i];
        groups.push(group);
        groupOf.set(set, group);
      }
    }
    for (const cell of filled) places[cell] = 0;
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
      const box = this.box(i);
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
export const countContents = perRecord((blocks: Blocks): ReadonlyMap<string, number> => {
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
});

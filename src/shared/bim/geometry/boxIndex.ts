import type { BBox } from "../../geometry/box";
import type { Point } from "../../geometry/vector";
import { ascend } from "./ascend";

/**
 * A spatial hash: tells which of many boxes lie near a place. Cells that share a slot of the table only cost a box test.
 */
export class BoxIndex {
  private count = 0;
  /** Four numbers for each box, side by side in memory: most time goes into looking at them. */
  private boxes: Float64Array;
  private readonly cellSize: number;
  /** By slot, its last entry. */
  private readonly slots: Int32Array;
  /** Two numbers for each entry: its box, and the entry before it in the same slot. There is no entry 0. */
  private entries: Int32Array;
  private entryCount = 1;
  /** Boxes that would fill too many cells. */
  private readonly wide: number[] = [];
  /** The last query that met each box. */
  private met: Int32Array;
  private query = 0;
  /** The cells of the last box that was spread. */
  private firstColumn = 0;
  private firstRow = 0;
  private lastColumn = 0;
  private lastRow = 0;

  /** `reach`: how near, unless a query says otherwise. Metres. */
  constructor(
    boxes: readonly BBox[],
    private readonly reach: number,
  ) {
    this.cellSize = chooseCellSize(boxes, reach);
    this.slots = new Int32Array(2 ** Math.ceil(Math.log2(2 * boxes.length + 64)));
    this.boxes = new Float64Array(4 * boxes.length);
    this.met = new Int32Array(boxes.length);
    this.entries = new Int32Array(8 * boxes.length + 16);
    boxes.forEach((box, i) => {
      this.put(i, box);
    });
  }

  /** Moves a box, or adds the next one. */
  put(i: number, box: BBox): void {
    const isNew = i >= this.count;
    if (isNew) this.count = i + 1;
    if (this.count > this.met.length) {
      this.met = larger(this.met, Int32Array);
      this.boxes = larger(this.boxes, Float64Array);
    }
    this.boxes[4 * i] = box.minX;
    this.boxes[4 * i + 1] = box.minY;
    this.boxes[4 * i + 2] = box.maxX;
    this.boxes[4 * i + 3] = box.maxY;
    if (!this.spread(box, 0)) {
      this.wide.push(i);
      return;
    }
    const { firstColumn, firstRow, lastColumn, lastRow } = this;
    for (let column = firstColumn; column <= lastColumn; column++) {
      for (let row = firstRow; row <= lastRow; row++) {
        const slot = this.slotOf(column, row);
        if (!isNew && this.holds(slot, i)) continue;
        if (2 * this.entryCount >= this.entries.length) this.entries = larger(this.entries, Int32Array);
        this.entries[2 * this.entryCount] = i;
        this.entries[2 * this.entryCount + 1] = this.slots[slot];
        this.slots[slot] = this.entryCount++;
      }
    }
  }

  /** The boxes that come within reach of this one, in ascending order. */
  near(box: BBox, reach = this.reach): number[] {
    return ascend(this.around(box, reach));
  }

  /** The same in any order. */
  around(box: BBox, reach = this.reach): number[] {
    if (!this.spread(box, reach)) return this.amongAll(box, reach);
    const { firstColumn, firstRow, lastColumn, lastRow, entries } = this;
    const found: number[] = [];
    this.query++;
    for (const i of this.wide) this.meet(i, box, reach, found);
    for (let column = firstColumn; column <= lastColumn; column++) {
      for (let row = firstRow; row <= lastRow; row++) {
        let entry = this.slots[this.slotOf(column, row)];
        for (; entry > 0; entry = entries[2 * entry + 1]) this.meet(entries[2 * entry], box, reach, found);
      }
    }
    return found;
  }

  private amongAll(box: BBox, reach: number): number[] {
    const found: number[] = [];
    for (let i = 0; i < this.count; i++) if (this.isNear(i, box, reach)) found.push(i);
    return found;
  }

  /** Boxes that were moved may still be listed where they were. */
  private meet(i: number, box: BBox, reach: number, found: number[]): void {
    if (this.met[i] === this.query) return;
    this.met[i] = this.query;
    if (this.isNear(i, box, reach)) found.push(i);
  }

  private isNear(i: number, { minX, minY, maxX, maxY }: BBox, reach: number): boolean {
    const { boxes } = this;
    return (
      minX <= boxes[4 * i + 2] + reach &&
      maxX >= boxes[4 * i] - reach &&
      minY <= boxes[4 * i + 3] + reach &&
      maxY >= boxes[4 * i + 1] - reach
    );
  }

  private holds(slot: number, i: number): boolean {
    for (let entry = this.slots[slot]; entry > 0; entry = this.entries[2 * entry + 1]) {
      if (this.entries[2 * entry] === i) return true;
    }
    return false;
  }

  private slotOf(column: number, row: number): number {
    const key = Math.imul(column, 73856093) ^ Math.imul(row, 19349663);
    return (key ^ (key >>> 15)) & (this.slots.length - 1);
  }

  /**
   * Sets the columns and rows that a box fills. Answers false when looking at every box is quicker: a drawing may have
   * been read in a wrong unit.
   */
  private spread({ minX, minY, maxX, maxY }: BBox, grown: number): boolean {
    this.firstColumn = Math.floor((minX - grown) / this.cellSize);
    this.firstRow = Math.floor((minY - grown) / this.cellSize);
    this.lastColumn = Math.floor((maxX + grown) / this.cellSize);
    this.lastRow = Math.floor((maxY + grown) / this.cellSize);
    // Further out the next column's number is the same one: counting would never come to the last.
    const farthest = Math.max(-this.firstColumn, -this.firstRow, this.lastColumn, this.lastRow);
    const columns = this.lastColumn - this.firstColumn + 1;
    const rows = this.lastRow - this.firstRow + 1;
    return farthest <= Number.MAX_SAFE_INTEGER && columns * rows <= Math.max(1000, this.count);
  }
}

/** A copy with room for twice as much. */
function larger<List extends Int32Array | Float64Array>(list: List, Type: new (length: number) => List): List {
  const copy = new Type(2 * list.length + 16);
  copy.set(list);
  return copy;
}

/** Answers the things that come within `reach` metres of an area, by default into it, in the order of their list. */
export type Finder<Thing> = (area: BBox | null, reach?: number) => Thing[];

/** A search for things by their boxes. Those without one are never found. */
export function findByPlace<Thing>(things: readonly Thing[], boxOf: (thing: Thing) => BBox | null): Finder<Thing> {
  const placed = things.flatMap((thing) => {
    const box = boxOf(thing);
    return box ? [{ thing, box }] : [];
  });
  const index = new BoxIndex(
    placed.map(({ box }) => box),
    1,
  );
  return (area, reach = 0) => (area ? index.near(area, reach).map((place) => placed[place].thing) : []);
}

export const boxOfLine = (a: Readonly<Point>, b: Readonly<Point> = a): BBox => ({
  minX: Math.min(a[0], b[0]),
  minY: Math.min(a[1], b[1]),
  maxX: Math.max(a[0], b[0]),
  maxY: Math.max(a[1], b[1]),
});

/** Cells grow until the boxes fill few each. */
function chooseCellSize(boxes: readonly BBox[], reach: number): number {
  const filled = (size: number) =>
    boxes.reduce((sum, b) => sum + ((b.maxX - b.minX) / size + 1) * ((b.maxY - b.minY) / size + 1), 0);
  let size = reach;
  while (filled(size) > 4 * boxes.length) size *= 2;
  return size;
}

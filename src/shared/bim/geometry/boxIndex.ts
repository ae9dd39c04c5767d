import type { BBox } from "../../geometry/box";
import type { Segment } from "../../geometry/segment";
import type { Point } from "../../geometry/vector";
import { ascend } from "./ascend";

/**
 * A spatial hash: tells which of many boxes lie near a place. Cells that share a slot of the table only cost a box test.
 */
export class BoxIndex {
  private count: number;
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
  /** What the last query found: lists that grow one by one would cost more than the search. */
  private found: Int32Array;
  private foundCount = 0;
  /** The last box that was asked for. */
  private readonly asked = new Float64Array(4);
  /** The cells of the last box that was spread. */
  private firstColumn = 0;
  private firstRow = 0;
  private lastColumn = 0;
  private lastRow = 0;

  /**
   * `boxes`: as a list, or side by side as the index keeps them. `reach`: how near, unless a query says otherwise.
   * Metres.
   */
  constructor(
    boxes: readonly BBox[] | Float64Array,
    private readonly reach: number,
  ) {
    this.boxes = boxes instanceof Float64Array ? boxes : sideBySide(boxes);
    this.count = this.boxes.length / 4;
    this.cellSize = chooseCellSize(this.boxes, reach);
    this.slots = new Int32Array(2 ** Math.ceil(Math.log2(2 * this.count + 64)));
    this.met = new Int32Array(this.count);
    this.found = new Int32Array(this.count);
    this.entries = new Int32Array(8 * this.count + 16);
    // A slot is read from its last entry: this way queries meet the boxes nearly in ascending order.
    for (let i = this.count - 1; i >= 0; i--) this.enter(i, true);
  }

  /** Moves a box, or adds the next one. */
  put(i: number, box: BBox): void {
    const isNew = i >= this.count;
    if (isNew) this.count = i + 1;
    if (this.count > this.met.length) {
      this.met = larger(this.met, Int32Array);
      this.found = new Int32Array(this.met.length);
      this.boxes = larger(this.boxes, Float64Array);
    }
    setBox(this.boxes, i, box);
    this.enter(i, isNew);
  }

  /** The boxes that come within reach of this one, in ascending order. */
  near(box: BBox, reach = this.reach): number[] {
    setBox(this.asked, 0, box);
    return this.within(reach, this.asked, 0);
  }

  /** The boxes that come within reach of one of them, itself included, in ascending order. */
  around(i: number, reach = this.reach): number[] {
    return this.within(reach, this.boxes, i);
  }

  private enter(i: number, isNew: boolean): void {
    if (!this.spread(this.boxes, i, 0)) {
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

  private within(reach: number, list: Float64Array, place: number): number[] {
    this.foundCount = 0;
    if (this.spread(list, place, reach)) {
      const { firstColumn, firstRow, lastColumn, lastRow, entries, met } = this;
      const query = ++this.query;
      for (const i of this.wide) {
        if (met[i] !== query) this.meet(i, reach, list, place);
      }
      for (let column = firstColumn; column <= lastColumn; column++) {
        for (let row = firstRow; row <= lastRow; row++) {
          let entry = this.slots[this.slotOf(column, row)];
          for (; entry > 0; entry = entries[2 * entry + 1]) {
            if (met[entries[2 * entry]] !== query) this.meet(entries[2 * entry], reach, list, place);
          }
        }
      }
    } else for (let i = 0; i < this.count; i++) this.meet(i, reach, list, place);

    const { found, foundCount } = this;
    const isSorted = foundCount > FEW;
    if (isSorted) found.subarray(0, foundCount).sort();
    const ids = new Array<number>(foundCount);
    for (let i = 0; i < foundCount; i++) ids[i] = found[i];
    return isSorted ? ids : ascend(ids);
  }

  /** Notes a box that comes within reach of the one at a place of a list. One that was moved may be met elsewhere. */
  private meet(i: number, reach: number, list: Float64Array, place: number): void {
    const { boxes } = this;
    this.met[i] = this.query;
    if (
      list[4 * place] <= boxes[4 * i + 2] + reach &&
      list[4 * place + 2] >= boxes[4 * i] - reach &&
      list[4 * place + 1] <= boxes[4 * i + 3] + reach &&
      list[4 * place + 3] >= boxes[4 * i + 1] - reach
    ) {
      this.found[this.foundCount++] = i;
    }
  }

  private holds(slot: number, i: number): boolean {
    for (let entry = this.slots[slot]; entry > 0; entry = this.entries[2 * entry + 1]) {
      if (this.entries[2 * entry] === i) return true;
    }
    return false;
  }

  /** Cells of one column lie side by side in the table, as they are looked at. */
  private slotOf(column: number, row: number): number {
    return (Math.imul(column, 0x9e3779b1) + row) & (this.slots.length - 1);
  }

  /**
   * Sets the columns and rows that the box at a place of a list fills. Answers false when looking at every box is
   * quicker: a drawing may have been read in a wrong unit.
   */
  private spread(list: Float64Array, place: number, grown: number): boolean {
    this.firstColumn = Math.floor((list[4 * place] - grown) / this.cellSize);
    this.firstRow = Math.floor((list[4 * place + 1] - grown) / this.cellSize);
    this.lastColumn = Math.floor((list[4 * place + 2] + grown) / this.cellSize);
    this.lastRow = Math.floor((list[4 * place + 3] + grown) / this.cellSize);
    // Further out the next column's number is the same one: counting would never come to the last.
    const farthest = Math.max(-this.firstColumn, -this.firstRow, this.lastColumn, this.lastRow);
    const columns = this.lastColumn - this.firstColumn + 1;
    const rows = this.lastRow - this.firstRow + 1;
    return farthest <= Number.MAX_SAFE_INTEGER && columns * rows <= Math.max(1000, this.count);
  }
}

/** More are sorted faster where they were noted than in a list. */
const FEW = 16;

/** A copy with room for twice as much. */
function larger<List extends Int32Array | Float64Array>(list: List, Type: new (length: number) => List): List {
  const copy = new Type(2 * list.length + 16);
  copy.set(list);
  return copy;
}

function setBox(list: Float64Array, place: number, { minX, minY, maxX, maxY }: BBox): void {
  list[4 * place] = minX;
  list[4 * place + 1] = minY;
  list[4 * place + 2] = maxX;
  list[4 * place + 3] = maxY;
}

function sideBySide(boxes: readonly BBox[]): Float64Array {
  const list = new Float64Array(4 * boxes.length);
  boxes.forEach((box, i) => {
    setBox(list, i, box);
  });
  return list;
}

/** The boxes round many lines, as an index keeps them. */
export function boxesOfLines(lines: readonly Readonly<Segment>[]): Float64Array {
  const list = new Float64Array(4 * lines.length);
  for (let i = 0; i < lines.length; i++) {
    const { a, b } = lines[i];
    list[4 * i] = Math.min(a[0], b[0]);
    list[4 * i + 1] = Math.min(a[1], b[1]);
    list[4 * i + 2] = Math.max(a[0], b[0]);
    list[4 * i + 3] = Math.max(a[1], b[1]);
  }
  return list;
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
function chooseCellSize(boxes: Float64Array, reach: number): number {
  const filled = (size: number) => {
    let sum = 0;
    for (let i = 0; i < boxes.length; i += 4) {
      sum += ((boxes[i + 2] - boxes[i]) / size + 1) * ((boxes[i + 3] - boxes[i + 1]) / size + 1);
    }
    return sum;
  };
  let size = reach;
  while (filled(size) > boxes.length) size *= 2;
  return size;
}

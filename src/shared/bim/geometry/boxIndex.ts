import type { BBox } from "../../geometry/box";
import type { Point } from "../../geometry/vector";

/**
 * A spatial hash: tells which of many boxes lie near a place. Cells that share a slot of the table only cost a box test.
 */
export class BoxIndex {
  /** The boxes, side by side in memory: most time goes into looking at them. */
  private readonly minX: number[] = [];
  private readonly minY: number[] = [];
  private readonly maxX: number[] = [];
  private readonly maxY: number[] = [];
  private readonly cellSize: number;
  /** By slot, its last entry; entries are chained to the one before them. 0 is none. */
  private readonly slots: Int32Array;
  private readonly members = [-1];
  private readonly previous = [0];
  /** Boxes that would fill too many cells. */
  private readonly wide: number[] = [];
  /** The last query that met each box. */
  private readonly met: number[] = [];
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
    boxes.forEach((box, i) => {
      this.put(i, box);
    });
  }

  /** Moves a box, or adds the next one. */
  put(i: number, box: BBox): void {
    const isNew = i >= this.met.length;
    if (isNew) this.met.push(0);
    this.minX[i] = box.minX;
    this.minY[i] = box.minY;
    this.maxX[i] = box.maxX;
    this.maxY[i] = box.maxY;
    if (!this.spread(box, 0)) {
      this.wide.push(i);
      return;
    }
    const { firstColumn, firstRow, lastColumn, lastRow } = this;
    for (let column = firstColumn; column <= lastColumn; column++) {
      for (let row = firstRow; row <= lastRow; row++) {
        const slot = this.slotOf(column, row);
        if (!isNew && this.holds(slot, i)) continue;
        this.members.push(i);
        this.previous.push(this.slots[slot]);
        this.slots[slot] = this.members.length - 1;
      }
    }
  }

  /** The boxes that come within reach of this one, in ascending order. */
  near(box: BBox, reach = this.reach): number[] {
    if (!this.spread(box, reach)) return [...this.met.keys()].filter((i) => this.isNear(i, box, reach));
    const { firstColumn, firstRow, lastColumn, lastRow, members, previous } = this;
    const found: number[] = [];
    this.query++;
    for (const i of this.wide) this.meet(i, box, reach, found);
    for (let column = firstColumn; column <= lastColumn; column++) {
      for (let row = firstRow; row <= lastRow; row++) {
        let entry = this.slots[this.slotOf(column, row)];
        for (; entry > 0; entry = previous[entry]) this.meet(members[entry], box, reach, found);
      }
    }
    return found.length > 1 ? found.sort(ascending) : found;
  }

  /** Boxes that were moved may still be listed where they were. */
  private meet(i: number, box: BBox, reach: number, found: number[]): void {
    if (this.met[i] === this.query) return;
    this.met[i] = this.query;
    if (this.isNear(i, box, reach)) found.push(i);
  }

  private isNear(i: number, { minX, minY, maxX, maxY }: BBox, reach: number): boolean {
    return (
      minX <= this.maxX[i] + reach &&
      maxX >= this.minX[i] - reach &&
      minY <= this.maxY[i] + reach &&
      maxY >= this.minY[i] - reach
    );
  }

  private holds(slot: number, i: number): boolean {
    for (let entry = this.slots[slot]; entry > 0; entry = this.previous[entry]) {
      if (this.members[entry] === i) return true;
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
    return farthest <= Number.MAX_SAFE_INTEGER && columns * rows <= Math.max(1000, this.met.length);
  }
}

const ascending = (a: number, b: number) => a - b;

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

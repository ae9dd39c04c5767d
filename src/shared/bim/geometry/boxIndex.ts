import type { BBox } from "../../geometry/box";
import type { Point } from "../../geometry/vector";

/** A spatial hash: tells which of many boxes lie near a place. */
export class BoxIndex {
  private readonly boxes: BBox[] = [];
  private readonly cellSize: number;
  private readonly cells = new Map<number, number[]>();
  /** Boxes that would fill too many cells. */
  private readonly wide: number[] = [];
  /** The last query that met each box. */
  private readonly met: number[] = [];
  private query = 0;

  /** `reach`: how near, unless a query says otherwise. Metres. */
  constructor(
    boxes: readonly BBox[],
    private readonly reach: number,
  ) {
    this.cellSize = chooseCellSize(boxes, reach);
    boxes.forEach((box, i) => {
      this.put(i, box);
    });
  }

  /** Moves a box, or adds the next one. */
  put(i: number, box: BBox): void {
    const isNew = i >= this.boxes.length;
    if (isNew) this.met.push(0);
    this.boxes[i] = box;
    const cells = this.cellsOf(box, 0);
    if (!cells) {
      this.wide.push(i);
      return;
    }
    for (const key of cells) {
      const members = this.cells.get(key);
      if (!members) this.cells.set(key, [i]);
      else if (isNew || !members.includes(i)) members.push(i);
    }
  }

  /** The boxes that come within reach of this one, in ascending order. */
  near(box: BBox, reach = this.reach): number[] {
    const cells = this.cellsOf(box, reach);
    if (!cells) return [...this.boxes.keys()].filter((i) => !boxesApart(box, this.boxes[i], reach));
    const found: number[] = [];
    this.query++;
    this.collect(this.wide, box, reach, found);
    for (const key of cells) {
      const members = this.cells.get(key);
      if (members) this.collect(members, box, reach, found);
    }
    return found.sort((a, b) => a - b);
  }

  /** Boxes that were moved may still be listed where they were. */
  private collect(members: readonly number[], box: BBox, reach: number, found: number[]): void {
    for (const i of members) {
      if (this.met[i] === this.query) continue;
      this.met[i] = this.query;
      if (!boxesApart(box, this.boxes[i], reach)) found.push(i);
    }
  }

  /**
   * The keys of the cells that a box fills; null when looking at every box is quicker: a drawing may have been read in
   * a wrong unit. Two cells may share a key: that only costs a box test.
   */
  private cellsOf({ minX, minY, maxX, maxY }: BBox, grown: number): number[] | null {
    const firstColumn = Math.floor((minX - grown) / this.cellSize);
    const firstRow = Math.floor((minY - grown) / this.cellSize);
    const lastColumn = Math.floor((maxX + grown) / this.cellSize);
    const lastRow = Math.floor((maxY + grown) / this.cellSize);
    // Further out the next column's number is the same one: counting would never come to the last.
    if (![firstColumn, firstRow, lastColumn, lastRow].every(Number.isSafeInteger)) return null;
    if ((lastColumn - firstColumn + 1) * (lastRow - firstRow + 1) > Math.max(1000, this.boxes.length)) return null;
    const keys: number[] = [];
    for (let column = firstColumn; column <= lastColumn; column++) {
      for (let row = firstRow; row <= lastRow; row++) {
        keys.push(Math.imul(column, 73856093) ^ Math.imul(row, 19349663));
      }
    }
    return keys;
  }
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

const boxesApart = (a: BBox, b: BBox, gap: number): boolean =>
  a.minX > b.maxX + gap || b.minX > a.maxX + gap || a.minY > b.maxY + gap || b.minY > a.maxY + gap;

/** Cells grow until the boxes fill few each. */
function chooseCellSize(boxes: readonly BBox[], reach: number): number {
  const filled = (size: number) =>
    boxes.reduce((sum, b) => sum + ((b.maxX - b.minX) / size + 1) * ((b.maxY - b.minY) / size + 1), 0);
  let size = reach;
  while (filled(size) > 4 * boxes.length) size *= 2;
  return size;
}

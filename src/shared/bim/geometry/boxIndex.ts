import type { BBox } from "../../geometry/box";
import type { Point } from "../../geometry/vector";

/** Tells which of many boxes lie near a place. */
export class BoxIndex {
  private readonly boxes: BBox[] = [];
  private readonly cellSize: number;
  private readonly cells = new Map<number, number[]>();
  /** Boxes that would fill too many cells. */
  private readonly wide = new Set<number>();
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
    if (this.isWide(box, 0)) {
      this.wide.add(i);
      return;
    }
    this.visitCells(box, 0, (key) => {
      const members = this.cells.get(key);
      if (!members) this.cells.set(key, [i]);
      else if (isNew || !members.includes(i)) members.push(i);
    });
  }

  /** The boxes that come within reach of this one, in ascending order. */
  near(box: BBox, reach = this.reach): number[] {
    const found: number[] = [];
    const query = ++this.query;
    const meet = (i: number) => {
      if (this.met[i] === query) return;
      this.met[i] = query;
      // Boxes that were moved may still be listed where they were.
      if (!boxesApart(box, this.boxes[i], reach)) found.push(i);
    };
    if (this.isWide(box, reach)) {
      for (let i = 0; i < this.boxes.length; i++) meet(i);
      return found;
    }
    this.visitCells(box, reach, (key) => this.cells.get(key)?.forEach(meet));
    this.wide.forEach(meet);
    return found.sort((a, b) => a - b);
  }

  /** Whether looking at every box is quicker than at the cells: a drawing may have been read in a wrong unit. */
  private isWide({ minX, minY, maxX, maxY }: BBox, grown: number): boolean {
    const columns = (maxX - minX + 2 * grown) / this.cellSize + 1;
    const rows = (maxY - minY + 2 * grown) / this.cellSize + 1;
    return columns * rows > Math.max(1000, this.boxes.length);
  }

  /** Two cells may share a key: that only costs a box test. */
  private visitCells(box: BBox, grown: number, visit: (key: number) => void): void {
    const firstRow = Math.floor((box.minY - grown) / this.cellSize);
    const lastRow = Math.floor((box.maxY + grown) / this.cellSize);
    const lastColumn = Math.floor((box.maxX + grown) / this.cellSize);
    for (let column = Math.floor((box.minX - grown) / this.cellSize); column <= lastColumn; column++) {
      for (let row = firstRow; row <= lastRow; row++) {
        visit(Math.imul(column, 73856093) ^ Math.imul(row, 19349663));
      }
    }
  }
}

/**
 * A search for things by their boxes: it answers, in the order of their list, those that come within `reach` metres of
 * an area. Things without a box are never found.
 */
export function findByPlace<Thing>(
  things: readonly Thing[],
  boxOf: (thing: Thing) => BBox | null,
): (area: BBox | null, reach?: number) => Thing[] {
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

/** The box of a line, or of a point. */
export const boxOfLine = (a: Readonly<Point>, b: Readonly<Point> = a): BBox => ({
  minX: Math.min(a[0], b[0]),
  minY: Math.min(a[1], b[1]),
  maxX: Math.max(a[0], b[0]),
  maxY: Math.max(a[1], b[1]),
});

export const boxesApart = (a: BBox, b: BBox, gap: number): boolean =>
  a.minX > b.maxX + gap || b.minX > a.maxX + gap || a.minY > b.maxY + gap || b.minY > a.maxY + gap;

/** Cells grow until the boxes fill few each. */
function chooseCellSize(boxes: readonly BBox[], reach: number): number {
  const filled = (size: number) =>
    boxes.reduce((sum, b) => sum + ((b.maxX - b.minX) / size + 1) * ((b.maxY - b.minY) / size + 1), 0);
  let size = reach;
  while (filled(size) > 8 * boxes.length) size *= 2;
  return size;
}

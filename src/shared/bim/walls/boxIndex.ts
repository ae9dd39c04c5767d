import type { BBox } from "../../geometry/box";
import type { Segment } from "../../geometry/segment";

/** Tells which of many segments lie near each other, judged by their boxes. */
export class BoxIndex {
  private readonly boxes: BBox[];
  private readonly cellSize: number;
  private readonly cells = new Map<number, number[]>();
  /** The last query that met each box. */
  private readonly met: Int32Array;
  private query = 0;

  constructor(
    segments: readonly Readonly<Segment>[],
    private readonly reach: number,
  ) {
    this.boxes = segments.map(boxOf);
    this.cellSize = chooseCellSize(this.boxes, reach);
    this.met = new Int32Array(segments.length);
    this.boxes.forEach((box, i) => {
      this.visitCells(box, 0, (key) => {
        const members = this.cells.get(key);
        if (members) members.push(i);
        else this.cells.set(key, [i]);
      });
    });
  }

  /** Those whose boxes come within reach of this segment's box, in ascending order. */
  near(segment: Readonly<Segment>): number[] {
    const found: number[] = [];
    const box = boxOf(segment);
    const query = ++this.query;
    this.visitCells(box, this.reach, (key) => {
      for (const i of this.cells.get(key) ?? []) {
        if (this.met[i] === query) continue;
        this.met[i] = query;
        if (!boxesApart(box, this.boxes[i], this.reach)) found.push(i);
      }
    });
    return found.sort((a, b) => a - b);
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

const boxOf = ({ a, b }: Readonly<Segment>): BBox => ({
  minX: Math.min(a[0], b[0]),
  minY: Math.min(a[1], b[1]),
  maxX: Math.max(a[0], b[0]),
  maxY: Math.max(a[1], b[1]),
});

const boxesApart = (a: BBox, b: BBox, gap: number): boolean =>
  a.minX > b.maxX + gap || b.minX > a.maxX + gap || a.minY > b.maxY + gap || b.minY > a.maxY + gap;

/** Cells grow until the boxes fill few each, so that a drawing read in a wrong unit cannot fill the memory. */
function chooseCellSize(boxes: readonly BBox[], reach: number): number {
  const filled = (size: number) =>
    boxes.reduce((sum, b) => sum + ((b.maxX - b.minX) / size + 1) * ((b.maxY - b.minY) / size + 1), 0);
  let size = reach;
  while (filled(size) > 8 * boxes.length) size *= 2;
  return size;
}

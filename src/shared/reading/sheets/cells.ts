import type { BBox } from "../../geometry/box";

const MOST_COLUMNS = 4_194_304;
/** So many cells have a table of their own; a larger sheet is nearly empty. */
const MOST_IN_TABLE = 4_000_000;

/** The square cells of a drawing that something lies in, numbered from 0 as they are met. */
export class Cells {
  private readonly keys: number[] = [];
  private readonly rows: number;
  /** The number of each cell plus 1, by its key. */
  private readonly table: Int32Array | null;
  private readonly numbers = new Map<number, number>();

  constructor(
    private readonly extent: BBox,
    private readonly size: number,
  ) {
    const columns = this.index(extent.maxX - extent.minX) + 2;
    this.rows = this.index(extent.maxY - extent.minY) + 2;
    this.table = columns * this.rows <= MOST_IN_TABLE ? new Int32Array(columns * this.rows) : null;
  }

  get count(): number {
    return this.keys.length;
  }

  /** The number of the cell that holds a point. */
  at(x: number, y: number): number {
    const column = this.index(x - this.extent.minX);
    const key = column * this.rows + Math.min(this.rows - 1, this.index(y - this.extent.minY));
    const { table } = this;
    if (table && key < table.length) {
      if (table[key] === 0) table[key] = this.keys.push(key);
      return table[key] - 1;
    }
    let number = this.numbers.get(key);
    if (number === undefined) {
      number = this.keys.push(key) - 1;
      this.numbers.set(key, number);
    }
    return number;
  }

  /** The numbers of four of each cell's neighbours, -1 where nothing lies; it is one itself for the other four. */
  neighbours(): Int32Array {
    const { table, rows } = this;
    const offsets = [1, rows - 1, rows, rows + 1];
    const around = new Int32Array(4 * this.keys.length);
    this.keys.forEach((key, number) => {
      for (let i = 0; i < 4; i++) {
        const next = key + offsets[i];
        around[4 * number + i] = table && next < table.length ? table[next] - 1 : (this.numbers.get(next) ?? -1);
      }
    });
    return around;
  }

  /** Counted from 1, so that every cell has its neighbours. */
  private index(distance: number): number {
    return Math.min(MOST_COLUMNS - 2, Math.max(0, Math.floor(distance / this.size) + 1));
  }
}

import type { Shape } from "./shapes";

/** Neighbouring cells of one row; `to` is the first one after them. */
export interface Run {
  y: number;
  from: number;
  to: number;
}

/**
 * A raster whose cells are set or clear, for work on areas instead of lines. It keeps 32 cells in a word, so that a
 * plan of ten million cells is widened or narrowed in a few milliseconds.
 */
export class BitGrid {
  /** Words to a row; the bits after the last cell of a row stay clear. */
  private readonly stride: number;

  constructor(
    readonly width: number,
    readonly height: number,
    readonly words = new Int32Array(Math.ceil(width / 32) * height),
  ) {
    this.stride = Math.ceil(width / 32);
  }

  /** Beyond the rim everything is clear. */
  has(x: number, y: number): boolean {
    if (x < 0 || y < 0 || x >= this.width || y >= this.height) return false;
    return ((this.words[y * this.stride + (x >>> 5)] >>> (x & 31)) & 1) === 1;
  }

  /** The cell must lie in the grid. */
  set(x: number, y: number): void {
    this.words[y * this.stride + (x >>> 5)] |= 1 << (x & 31);
  }

  fill({ y, from, to }: Run): void {
    const row = y * this.stride;
    for (let k = from >>> 5; k * 32 < to; k++) this.words[row + k] |= bitsBetween(from - k * 32, to - k * 32);
  }

  /** How many cells of the run are set. */
  countIn({ y, from, to }: Run): number {
    const row = y * this.stride;
    let count = 0;
    for (let k = from >>> 5; k * 32 < to; k++) {
      count += countBits(this.words[row + k] & bitsBetween(from - k * 32, to - k * 32));
    }
    return count;
  }

  count(): number {
    let count = 0;
    for (const word of this.words) count += countBits(word);
    return count;
  }

  /** The runs of set cells, row by row. */
  runs(): Run[] {
    const runs: Run[] = [];
    for (let y = 0; y < this.height; y++) {
      for (let from = this.next(0, y, 0); from < this.width; ) {
        const to = this.next(from, y, -1);
        runs.push({ y, from, to });
        from = this.next(to, y, 0);
      }
    }
    return runs;
  }

  /** The first cell from x on that is set, or with `flip` -1 the first that is clear; the width when there is none. */
  private next(x: number, y: number, flip: 0 | -1): number {
    const row = y * this.stride;
    let k = x >>> 5;
    if (k >= this.stride) return this.width;
    let word = (this.words[row + k] ^ flip) & (-1 << (x & 31));
    while (word === 0) {
      if (++k === this.stride) return this.width;
      word = this.words[row + k] ^ flip;
    }
    return Math.min(this.width, k * 32 + 31 - Math.clz32(word & -word));
  }

  inverted(): BitGrid {
    return this.copy().invert();
  }

  /** Cells that are set in both grids, which must be of one size; so for `or`. */
  and({ words }: BitGrid): BitGrid {
    const result = this.blank();
    for (let i = 0; i < words.length; i++) result.words[i] = this.words[i] & words[i];
    return result;
  }

  or({ words }: BitGrid): BitGrid {
    const result = this.blank();
    for (let i = 0; i < words.length; i++) result.words[i] = this.words[i] | words[i];
    return result;
  }

  /** The set cells that have a clear one below them. */
  lowerRim(): BitGrid {
    const { stride, words } = this;
    const result = this.blank();
    for (let i = 0; i < words.length; i++) result.words[i] = words[i] & ~(i < stride ? 0 : words[i - stride]);
    return result;
  }

  /** Sets every cell on which the shape, laid round a set cell, comes to lie. */
  dilate(shape: Shape): BitGrid {
    return this.copy().spread(shape);
  }

  /** Clears every cell round which the shape would cover a clear one; beyond the rim all counts as set. */
  erode(shape: Shape): BitGrid {
    return this.inverted().spread(shape).invert();
  }

  /** Removes areas in which the shape finds no room. */
  open(shape: Shape): BitGrid {
    return this.erode(shape).dilate(shape);
  }

  private blank(): BitGrid {
    return new BitGrid(this.width, this.height);
  }

  private copy(): BitGrid {
    return new BitGrid(this.width, this.height, this.words.slice());
  }

  private invert(): this {
    const { words } = this;
    for (let i = 0; i < words.length; i++) words[i] = ~words[i];
    this.clearTails();
    return this;
  }

  /** The same as `dilate`, but uses this grid up. */
  private spread(shape: Shape): BitGrid {
    const { words, stride } = this;
    let reached = this.blank();
    const first = words.findIndex((word) => word !== 0);
    if (first < 0) return reached;
    const last = words.findLastIndex((word) => word !== 0);
    // Nothing comes to lie beyond these words, at the beginnings of their rows.
    const from = Math.max(0, Math.floor(first / stride) - shape.length + 1) * stride;
    const to = Math.min(this.height, Math.floor(last / stride) + shape.length) * stride;

    let next = this.blank();
    let half = 0;
    // From the shape's far rows to its middle one. What a far row reaches moves on with every step, and stays within the
    // shape on its way, as no row is wider than one nearer to the middle.
    for (let row = shape.length - 1; row >= 0; row--) {
      for (; half < shape[row]; half++) this.widen(from, to);
      next.join(this, reached, from, to);
      [reached, next] = [next, reached];
    }
    return reached;
  }

  /** Sets the cells beside the set ones. */
  private widen(from: number, to: number): void {
    const { words, stride } = this;
    const tail = this.width % 32 === 0 ? -1 : bitsBetween(0, this.width % 32);
    for (let row = from; row < to; row += stride) {
      let before = 0;
      const end = row + stride - 1;
      for (let i = row; i < end; i++) {
        const word = words[i];
        words[i] = word | (word << 1) | (word >>> 1) | (before >>> 31) | (words[i + 1] << 31);
        before = word;
      }
      const word = words[end];
      words[end] = (word | (word << 1) | (word >>> 1) | (before >>> 31)) & tail;
    }
  }

  /** Becomes one grid with the other one, which is moved a row up as well as a row down. */
  private join({ words: middle }: BitGrid, { words: others }: BitGrid, from: number, to: number): void {
    const { words, stride } = this;
    const start = Math.max(from, stride);
    const end = Math.min(to, words.length - stride);
    for (let i = from; i < start; i++) words[i] = middle[i] | (i + stride < words.length ? others[i + stride] : 0);
    for (let i = start; i < end; i++) words[i] = middle[i] | others[i - stride] | others[i + stride];
    for (let i = Math.max(start, end); i < to; i++) words[i] = middle[i] | others[i - stride];
  }

  private clearTails(): void {
    const { words, stride, width } = this;
    if (width % 32 === 0) return;
    const mask = bitsBetween(0, width % 32);
    for (let i = stride - 1; i < words.length; i += stride) words[i] &= mask;
  }
}

/** The bits of a word from `from` to before `to`, either of which may lie outside of it. */
function bitsBetween(from: number, to: number): number {
  const upTo = to >= 32 ? -1 : (1 << to) - 1;
  return from <= 0 ? upTo : upTo & (-1 << from);
}

function countBits(word: number): number {
  let sums = word - ((word >>> 1) & 0x55555555);
  sums = (sums & 0x33333333) + ((sums >>> 2) & 0x33333333);
  return Math.imul((sums + (sums >>> 4)) & 0x0f0f0f0f, 0x01010101) >>> 24;
}

import { spansAt } from "../../../../shared/geometry/boxInRing";
import type { Ring } from "../../../../shared/geometry/polygon";
import type { Point } from "../../../../shared/geometry/vector";

/** The middle of the free place of a size that is nearest to a point; all in pixels. */
export type FindPlace = (width: number, height: number, near: Readonly<Point>) => Point | null;

/** Pixels; finer steps change nothing that the eye sees. */
const CELL = 4;

/** The mean of a pixel's channels below which it is a line, a wall or an opening, and below which it has a tint. */
const [INK, TINT] = [150, 220];

/** What a drawn plan leaves free for words, room by room. */
export class FreeSpace {
  private readonly cols: number;
  private readonly rows: number;
  /** The mean of its darkest pixel. */
  private readonly light: Uint8Array;
  /** The number of the room in which a cell lies, from 1; 0 outside all. */
  private readonly roomAt: Uint16Array;

  /** `rooms`: in pixels, the larger ones first, for they may hold others. */
  constructor({ data, width, height }: ImageData, rooms: readonly Ring[]) {
    this.cols = Math.floor(width / CELL);
    this.rows = Math.floor(height / CELL);
    this.light = new Uint8Array(this.cols * this.rows).fill(255);
    this.roomAt = new Uint16Array(this.cols * this.rows);
    for (let y = 0; y < this.rows * CELL; y++) {
      for (let x = 0; x < this.cols * CELL; x++) {
        const i = 4 * (y * width + x);
        const cell = this.cellAt(x / CELL, y / CELL);
        this.light[cell] = Math.min(this.light[cell], (data[i] + data[i + 1] + data[i + 2]) / 3);
      }
    }
    for (const [i, ring] of rooms.entries()) this.fill(ring, i + 1);
  }

  private cellAt = (col: number, row: number): number => Math.floor(row) * this.cols + Math.floor(col);

  private fill(ring: Ring, room: number): void {
    for (let row = 0; row < this.rows; row++) {
      for (const [start, end] of spansAt(ring, (row + 0.5) * CELL)) {
        const [from, to] = [Math.max(0, Math.round(start / CELL)), Math.min(this.cols, Math.round(end / CELL))];
        if (from < to) this.roomAt.fill(room, this.cellAt(from, row), this.cellAt(from, row) + to - from);
      }
    }
  }

  /** In one room, or outside all of them for 0; on tinted ground, as balconies and stairs have, only if it is said. */
  within(room: number, alsoTinted = false): FindPlace {
    const { cols, rows, light, roomAt } = this;
    const darkest = alsoTinted ? INK : TINT;
    const wide = cols + 1;
    /** How many cells left of and above each corner aren't free. */
    const taken = new Uint32Array(wide * (rows + 1));
    let [left, right, top, bottom] = [cols, 0, rows, 0];
    for (let row = 0; row < rows; row++) {
      let sum = 0;
      for (let col = 0; col < cols; col++) {
        const cell = row * cols + col;
        if (roomAt[cell] === room && light[cell] >= darkest) {
          left = Math.min(left, col);
          right = Math.max(right, col + 1);
          top = Math.min(top, row);
          bottom = row + 1;
        } else sum++;
        taken[(row + 1) * wide + col + 1] = taken[row * wide + col + 1] + sum;
      }
    }
    return (width, height, [x, y]) => {
      const [w, h] = [Math.ceil(width / CELL), Math.ceil(height / CELL)];
      let best: Point | null = null;
      let nearest = Number.POSITIVE_INFINITY;
      for (let row = top; row + h <= bottom; row++) {
        const [above, below] = [row * wide, (row + h) * wide];
        for (let col = left; col + w <= right; col++) {
          if (taken[below + col + w] - taken[above + col + w] !== taken[below + col] - taken[above + col]) continue;
          const middle: Point = [(col + w / 2) * CELL, (row + h / 2) * CELL];
          const distance = Math.hypot(middle[0] - x, middle[1] - y);
          if (distance >= nearest) continue;
          nearest = distance;
          best = middle;
        }
      }
      return best;
    };
  }
}

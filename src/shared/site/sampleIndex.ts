import { type BBox, bboxOfPoints, bboxSize } from "../geometry/box";
import type { Point } from "../geometry/vector";
import type { HeightSample } from "./types";

/** Height samples in square cells, for estimates from the nearest ones. */
export class SampleIndex {
  private readonly cells = new Map<number, HeightSample[]>();
  /** The cells around all samples. */
  private readonly first: Cell;
  private readonly last: Cell;

  constructor(
    private readonly samples: readonly HeightSample[],
    private readonly cell: number,
  ) {
    const { minX, minY, maxX, maxY } = boxOf(samples);
    this.first = this.cellAt(minX, minY);
    this.last = this.cellAt(maxX, maxY);
    for (const sample of samples) {
      const key = keyOf(...this.cellAt(sample.x, sample.y));
      const members = this.cells.get(key);
      if (members) members.push(sample);
      else this.cells.set(key, [sample]);
    }
  }

  /** Cells that hold a few samples each. */
  static of(samples: readonly HeightSample[]): SampleIndex {
    const [width, depth] = bboxSize(boxOf(samples));
    return new SampleIndex(samples, Math.max(0.5, 2 * Math.sqrt((width * depth) / Math.max(1, samples.length))));
  }

  /** The mean of the nearest `count` samples, weighted by the inverse square of their distance; 0 without samples. */
  idw(x: number, y: number, count = 12): number {
    const wanted = Math.min(count, this.samples.length);
    if (wanted === 0) return 0;
    let sum = 0;
    let weights = 0;
    for (const { away2, z } of this.nearest(x, y, wanted)) {
      if (away2 < 1e-8) return z;
      sum += z / away2;
      weights += 1 / away2;
    }
    return sum / weights;
  }

  /** As many samples as wanted, nearest first. */
  nearest(x: number, y: number, wanted: number): Found[] {
    const found: Found[] = [];
    const [column, row] = this.cellAt(x, y);
    const add = (i: number, j: number) => {
      for (const sample of this.cells.get(keyOf(column + i, row + j)) ?? [])
        found.push({ away2: (sample.x - x) ** 2 + (sample.y - y) ** 2, z: sample.z });
    };
    // Ring by ring around the place, but only where there are samples: they may lie far beside it.
    const [left, down] = [this.first[0] - column, this.first[1] - row];
    const [right, up] = [this.last[0] - column, this.last[1] - row];
    const farthest = Math.max(-left, right, -down, up);
    for (let ring = Math.max(0, left, -right, down, -up); ring <= farthest; ring++) {
      for (let i = Math.max(-ring, left); i <= Math.min(ring, right); i++) {
        if (Math.abs(i) === ring) for (let j = Math.max(-ring, down); j <= Math.min(ring, up); j++) add(i, j);
        else {
          if (-ring >= down) add(i, -ring);
          if (ring <= up) add(i, ring);
        }
      }
      if (found.length < wanted) continue;
      found.sort(byDistance);
      if (found[wanted - 1].away2 <= (ring * this.cell) ** 2) break;
    }
    return found.sort(byDistance).slice(0, wanted);
  }

  private cellAt = (x: number, y: number): Cell => [cellOf(x / this.cell), cellOf(y / this.cell)];
}

/** Further out the next cell's number is the same one: counting would never come to the last. */
const FARTHEST = 2 ** 50;
const cellOf = (place: number) => Math.min(FARTHEST, Math.max(-FARTHEST, Math.floor(place)));

type Cell = [column: number, row: number];

const boxOf = (samples: readonly HeightSample[]): BBox =>
  bboxOfPoints(samples.map(({ x, y }): Point => [x, y])) ?? { minX: 0, minY: 0, maxX: 0, maxY: 0 };

/** Cells of a metre all over the earth have keys of their own. */
const keyOf = (column: number, row: number) => row * 2 ** 26 + column;

interface Found {
  /** The distance squared. */
  away2: number;
  z: number;
}

const byDistance = (a: Found, b: Found) => a.away2 - b.away2;

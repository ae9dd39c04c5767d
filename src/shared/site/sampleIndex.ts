import { bboxOfPoints, bboxSize } from "../geometry/box";
import type { Point } from "../geometry/vector";
import type { HeightSample } from "./types";

/** Rings of cells that are searched before every sample counts. */
const FARTHEST_RING = 64;

/** Height samples in square cells, for estimates from the nearest ones. */
export class SampleIndex {
  private readonly cells = new Map<number, HeightSample[]>();

  constructor(
    private readonly samples: readonly HeightSample[],
    private readonly cell: number,
  ) {
    for (const sample of samples) {
      const key = keyOf(Math.floor(sample.x / cell), Math.floor(sample.y / cell));
      const members = this.cells.get(key);
      if (members) members.push(sample);
      else this.cells.set(key, [sample]);
    }
  }

  /** Cells that hold a few samples each. */
  static of(samples: readonly HeightSample[]): SampleIndex {
    const box = bboxOfPoints(samples.map(({ x, y }): Point => [x, y]));
    const [width, depth] = box ? bboxSize(box) : [0, 0];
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
    const add = (samples: readonly HeightSample[] = []) => {
      for (const sample of samples) found.push({ away2: (sample.x - x) ** 2 + (sample.y - y) ** 2, z: sample.z });
    };
    const column = Math.floor(x / this.cell);
    const row = Math.floor(y / this.cell);
    for (let ring = 0; ring < FARTHEST_RING; ring++) {
      for (let i = -ring; i <= ring; i++) {
        // Between its first and last column a ring has only two cells.
        const step = Math.abs(i) === ring ? 1 : 2 * ring;
        for (let j = -ring; j <= ring; j += step) add(this.cells.get(keyOf(column + i, row + j)));
      }
      if (found.length < wanted) continue;
      found.sort(byDistance);
      const isComplete = found.length === this.samples.length || found[wanted - 1].away2 <= (ring * this.cell) ** 2;
      if (isComplete) return found.slice(0, wanted);
    }
    if (found.length === 0) add(this.samples);
    return found.sort(byDistance).slice(0, wanted);
  }
}

/** Cells of a metre all over the earth have keys of their own. */
const keyOf = (column: number, row: number) => row * 2 ** 26 + column;

interface Found {
  /** The distance squared. */
  away2: number;
  z: number;
}

const byDistance = (a: Found, b: Found) => a.away2 - b.away2;

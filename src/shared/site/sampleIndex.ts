import type { HeightSample } from "./types";

/** Height samples halved again and again, for estimates from the nearest ones however unevenly they lie. */
export class SampleIndex {
  /** The samples' places, so that each part's middle one parts it: what lies before it is on one side. */
  private readonly order: Uint32Array;
  /** By the place of a middle one: how its part is halved. */
  private readonly ways: Uint8Array;

  constructor(private readonly samples: readonly HeightSample[]) {
    this.order = Uint32Array.from(samples, (_, i) => i);
    this.ways = new Uint8Array(samples.length);
    this.halve(0, samples.length - 1);
  }

  /** The mean of the nearest `count` samples, weighted by the inverse square of their distance; 0 without samples. */
  idw(x: number, y: number, count = 12): number {
    if (this.samples.length === 0) return 0;
    let sum = 0;
    let weights = 0;
    for (const { away2, z } of this.nearest(x, y, count)) {
      if (away2 < 1e-8) return z;
      sum += z / away2;
      weights += 1 / away2;
    }
    return sum / weights;
  }

  /** As many samples as wanted, nearest first. */
  nearest(x: number, y: number, wanted: number): Found[] {
    const found: Found[] = [];
    this.search(0, this.samples.length - 1, { x, y, wanted, found });
    return found;
  }

  private halve(first: number, last: number): void {
    if (last - first < FEW) return;
    const { order, samples } = this;
    let { x: minX, y: minY } = samples[order[first]];
    let [maxX, maxY] = [minX, minY];
    for (let i = first + 1; i <= last; i++) {
      const { x, y } = samples[order[i]];
      if (x < minX) minX = x;
      if (x > maxX) maxX = x;
      if (y < minY) minY = y;
      if (y > maxY) maxY = y;
    }
    const middle = (first + last) >> 1;
    if (minX === maxX && minY === maxY) {
      this.ways[middle] = ONE_PLACE;
      return;
    }
    const isWide = maxX - minX >= maxY - minY;
    this.ways[middle] = isWide ? ACROSS : ALONG;
    this.part(first, last, middle, isWide ? "x" : "y");
    this.halve(first, middle - 1);
    this.halve(middle + 1, last);
  }

  /** Brings the sample that belongs to the middle there, and each other one to its side. */
  private part(first: number, last: number, middle: number, axis: "x" | "y"): void {
    const { order, samples } = this;
    while (first < last) {
      const pivot = samples[order[middle]][axis];
      let [i, j] = [first, last];
      while (i <= j) {
        while (samples[order[i]][axis] < pivot) i++;
        while (samples[order[j]][axis] > pivot) j--;
        if (i > j) break;
        const swapped = order[i];
        order[i++] = order[j];
        order[j--] = swapped;
      }
      if (middle > j) first = i;
      if (middle < i) last = j;
    }
  }

  private search(first: number, last: number, query: Query): void {
    const middle = (first + last) >> 1;
    const way = this.ways[middle];
    if (last - first < FEW || way === ONE_PLACE) {
      const end = way === ONE_PLACE ? Math.min(last, first + query.wanted - 1) : last;
      for (let i = first; i <= end; i++) this.meet(i, query);
      return;
    }
    const { x, y } = this.samples[this.order[middle]];
    const beyond = way === ACROSS ? query.x - x : query.y - y;
    this.meet(middle, query);
    if (beyond < 0) this.search(first, middle - 1, query);
    else this.search(middle + 1, last, query);
    if (beyond * beyond >= reachOf(query)) return;
    if (beyond < 0) this.search(middle + 1, last, query);
    else this.search(first, middle - 1, query);
  }

  private meet(place: number, query: Query): void {
    const { x, y, z } = this.samples[this.order[place]];
    const away2 = (x - query.x) ** 2 + (y - query.y) ** 2;
    const { found, wanted } = query;
    if (found.length === wanted && !(away2 < reachOf(query))) return;
    let i = found.length < wanted ? found.length : wanted - 1;
    for (; i > 0 && found[i - 1].away2 > away2; i--) found[i] = found[i - 1];
    found[i] = { away2, z };
  }
}

const [ACROSS, ALONG, ONE_PLACE] = [1, 2, 3];

/** Parts of so many samples are looked through one by one. */
const FEW = 8;

interface Query {
  x: number;
  y: number;
  wanted: number;
  /** Nearest first. */
  found: Found[];
}

interface Found {
  /** The distance squared. */
  away2: number;
  z: number;
}

/** Nothing beyond this distance squared is one of the nearest. */
const reachOf = ({ found, wanted }: Query): number =>
  found.length < wanted ? Number.POSITIVE_INFINITY : found[wanted - 1].away2;

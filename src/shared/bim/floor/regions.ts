import { type Area, areasOf } from "../geometry/areas";
import type { BitGrid, Run } from "../geometry/bitGrid";
import { octagon, square } from "../geometry/shapes";
import type { FloorRaster } from "./floorRaster";

/** Square metres. */
const SMALLEST_AREA = 0.01;
const SMALLEST_CORE = 0.02;
const SMALLEST_CORRIDOR = 1.5;

/** The free floor in pieces, numbered from 1, which lines and narrow passages part. */
export interface Regions {
  /** For each cell its region; 0 where nobody can stand. Good until the next floor is parted. */
  labels: Int32Array;
  /** By region, in cells. */
  sizes: number[];
  /** Whether there is room to walk; the others are pockets. */
  hasCore: boolean[];
  isOutside: boolean[];
  /** Narrow ones that lead from one region to others. */
  corridors: number[];
  /** Free areas with several regions. */
  shared: BitGrid;
}

/** Parts the free floor: each place that is wide enough to stand in grows back, all at one pace. */
export function regionsOf({ free, frame, passage }: FloorRaster): Regions {
  const { width, height, cell } = frame;
  const perCell = cell * cell;
  const labels = emptyCells(width * height);
  const regions: Regions = {
    labels,
    sizes: [0],
    hasCore: [false],
    isOutside: [true],
    corridors: [],
    shared: free.and(free.inverted()),
  };
  const { sizes, hasCore, isOutside, shared } = regions;
  const paint = ({ runs, size }: Area, core: boolean, outside: boolean): number => {
    const region = sizes.length;
    sizes.push(size);
    hasCore.push(core);
    isOutside.push(outside);
    for (const { y, from, to } of runs) labels.fill(region, y * width + from, y * width + to);
    return region;
  };
  const atRim = ({ runs }: Area, margin: number) =>
    runs.some(({ y, from, to }) => y <= margin || y >= height - 1 - margin || from <= margin || to >= width - margin);

  const reach = Math.max(1, Math.round(passage / 2 / cell) - 1);
  const wide = free.erode(octagon(reach));
  const areas = areasOf(free).filter(({ size }) => size * perCell > SMALLEST_AREA);
  const cores = coresOf(areas, wide, SMALLEST_CORE / perCell);
  areas.forEach((area, i) => {
    if (cores[i].length < 2) paint(area, cores[i].length > 0, atRim(area, 0));
    else {
      for (const run of area.runs) shared.fill(run);
      for (const core of cores[i]) paint(core, true, atRim(core, reach + 1));
    }
  });
  if (shared.count() === 0) return regions;

  const middles = wide.and(shared);
  const front: number[] = [];
  const begin = (runs: readonly Run[]) => {
    for (const { y, from, to } of runs) {
      for (let at = y * width + from; at < y * width + to; at++) if (labels[at] > 0) front.push(at);
    }
  };
  begin(middles.and(middles.erode(square(1)).inverted()).runs());
  const isWithin = new Uint8Array(labels.length);
  const steps = [-1, 1, -width, width];
  const grow = (within: BitGrid) => {
    for (const { y, from, to } of within.runs()) isWithin.fill(1, y * width + from, y * width + to);
    // The front grows while it is walked.
    for (const at of front) {
      for (const step of steps) {
        const next = at + step;
        if (labels[next] !== 0 || isWithin[next] === 0) continue;
        labels[next] = labels[at];
        sizes[labels[at]]++;
        front.push(next);
      }
    }
  };
  const opened = middles.dilate(octagon(reach + 1)).and(shared);
  grow(opened);
  // What is too narrow to have a core and leads from one room to others is a corridor.
  for (const area of areasOf(shared.and(opened.inverted()))) {
    if (area.size * perCell < SMALLEST_CORRIDOR || regionsBeside(area, labels, width).size < 2) continue;
    regions.corridors.push(paint(area, true, false));
    begin(area.runs);
  }
  grow(shared);
  return regions;
}

/** Cells of a large house. */
const MOST_KEPT = 2_000_000;
let kept = new Int32Array(0);

/** Fresh memory costs more than all that is written to it, so most floors use that of the last one again. */
function emptyCells(count: number): Int32Array {
  if (count > MOST_KEPT) return new Int32Array(count);
  if (count > kept.length) kept = new Int32Array(count);
  return kept.subarray(0, count).fill(0);
}

/** For each area the places in it that are wide enough. */
function coresOf(areas: readonly Area[], wide: BitGrid, smallest: number): Area[][] {
  const rows = Array.from({ length: wide.height }, (): { from: number; to: number; area: number }[] => []);
  areas.forEach(({ runs }, area) => {
    for (const { y, from, to } of runs) rows[y].push({ from, to, area });
  });
  const cores = areas.map((): Area[] => []);
  for (const core of areasOf(wide)) {
    const [{ y, from }] = core.runs;
    const around = rows[y].find((run) => run.from <= from && from < run.to);
    if (around && core.size >= smallest) cores[around.area].push(core);
  }
  return cores;
}

function regionsBeside({ runs }: Area, labels: Int32Array, width: number): Set<number> {
  const beside = new Set<number>();
  for (const { y, from, to } of runs) {
    beside.add(labels[y * width + from - 1]).add(labels[y * width + to]);
    for (let x = from; x < to; x++) beside.add(labels[(y - 1) * width + x]).add(labels[(y + 1) * width + x]);
  }
  beside.delete(0);
  return beside;
}

/** The runs of free cells that belong to one region each. */
export function regionRuns(free: BitGrid, labels: Int32Array): (Run & { region: number })[] {
  const { width } = free;
  const runs: (Run & { region: number })[] = [];
  for (const { y, from, to } of free.runs()) {
    for (let x = from; x < to; ) {
      const region = labels[y * width + x];
      let end = x + 1;
      while (end < to && labels[y * width + end] === region) end++;
      runs.push({ region, y, from: x, to: end });
      x = end;
    }
  }
  return runs;
}

import type { Point } from "../geometry/vector";
import { SampleIndex } from "./sampleIndex";
import type { SiteData } from "./types";

type Heights = Pick<SiteData, "contours" | "spots">;

/**
 * The survey's heights without those that don't belong to its ground: copies and legends drawn beside it, points without
 * a height, slips. `strays` counts what was left out.
 */
export function withoutStrays(found: Heights): Heights & { strays: number } {
  const { contours, spots } = withoutSpikes(inUsualRange(largestPlace(found)));
  const strays = found.contours.length + found.spots.length - contours.length - spots.length;
  return { contours, spots, strays };
}

/** Empty land as wide as this parts two drawings, metres. */
const EMPTY = 100;

/** What lies around the most heights without empty land between. */
function largestPlace({ contours, spots }: Heights): Heights {
  const cellOf = ([x, y]: Point) => `${Math.floor(x / EMPTY)} ${Math.floor(y / EMPTY)}`;
  const counts = new Map<string, number>();
  for (const p of [...contours.flatMap(({ points }) => points), ...spots.map(({ p }) => p)])
    counts.set(cellOf(p), (counts.get(cellOf(p)) ?? 0) + 1);
  let largest = new Set<string>();
  let most = 0;
  const free = new Set(counts.keys());
  for (const start of free) {
    const place = new Set([start]);
    let count = 0;
    for (const cell of place) {
      free.delete(cell);
      count += counts.get(cell) ?? 0;
      for (const next of neighboursOf(cell)) if (free.has(next)) place.add(next);
    }
    if (count <= most) continue;
    most = count;
    largest = place;
  }
  return {
    contours: contours.filter(({ points }) => largest.has(cellOf(points[0]))),
    spots: spots.filter(({ p }) => largest.has(cellOf(p))),
  };
}

function neighboursOf(cell: string): string[] {
  const [column, row] = cell.split(" ").map(Number);
  return [-1, 0, 1].flatMap((i) => [-1, 0, 1].map((j) => `${column + i} ${row + j}`));
}

/** Heights may lie so far apart in any survey, metres. */
const USUAL_STEP = 15;

/** The middle half of the heights, and what is reached from there without a gap wider than all that lies between. */
function inUsualRange({ contours, spots }: Heights): Heights {
  const sorted = [...contours, ...spots].map(({ z }) => z).sort((a, b) => a - b);
  let first = Math.floor(sorted.length / 4);
  let last = Math.ceil((3 * sorted.length) / 4) - 1;
  const reaches = (from: number, to: number) =>
    Math.abs(sorted[to] - sorted[from]) <= Math.max(USUAL_STEP, sorted[last] - sorted[first]);
  while (first > 0 && reaches(first, first - 1)) first--;
  while (last < sorted.length - 1 && reaches(last, last + 1)) last++;
  const isUsual = ({ z }: { z: number }) => z >= sorted[first] && z <= sorted[last];
  return { contours: contours.filter(isUsual), spots: spots.filter(isUsual) };
}

/** Retaining walls are lower than this, metres. */
const HIGHEST_WALL = 5;
/** Ground that rises by more is rock. */
const STEEPEST = 0.6;

/** Leaves out points that tower over nearly all around them, or lie far below: roofs, wells, heights of another datum. */
function withoutSpikes({ contours, spots }: Heights): Heights {
  if (spots.length === 0) return { contours, spots };
  const samples = [
    ...contours.flatMap(({ points, z }) => points.map(([x, y]) => ({ x, y, z }))),
    ...spots.map(({ p: [x, y], z }) => ({ x, y, z })),
  ];
  const index = new SampleIndex(samples);
  const isGround = ({ p: [x, y], z }: SiteData["spots"][number]) => {
    const [, ...around] = index.nearest(x, y, 9);
    const far = around.filter(
      (next) => Math.abs(next.z - z) > Math.max(HIGHEST_WALL, STEEPEST * Math.sqrt(next.away2)),
    );
    return far.length <= 0.7 * around.length;
  };
  return { contours, spots: spots.filter(isGround) };
}

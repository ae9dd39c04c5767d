import type { BitGrid, Run } from "./bitGrid";
import { DisjointSets } from "./disjointSets";

/** Set cells that hang together side by side. */
export interface Area {
  runs: Run[];
  /** In cells. */
  size: number;
}

/** Whether an area reaches the edge of its grid. */
export const touchesRim = ({ runs }: Area, { width, height }: Pick<BitGrid, "width" | "height">): boolean =>
  runs.some(({ y, from, to }) => y === 0 || y === height - 1 || from === 0 || to === width);

export function fillArea(grid: BitGrid, { runs }: Area): void {
  for (const run of runs) grid.fill(run);
}

/** The areas of a grid, in the order of their first cells. */
export function areasOf(grid: BitGrid): Area[] {
  const runs = grid.runs();
  const groups = new DisjointSets(runs.length);
  let below = 0;
  runs.forEach(({ y, from, to }, i) => {
    // Runs of the row below that end before this one begins touch no later run either.
    while (runs[below].y < y - 1 || (runs[below].y === y - 1 && runs[below].to <= from)) below++;
    for (let j = below; runs[j].y === y - 1 && runs[j].from < to; j++) groups.join(i, j);
  });
  const areas = new Map<number, Area>();
  runs.forEach((run, i) => {
    const first = groups.lowest(i);
    let area = areas.get(first);
    if (!area) {
      area = { runs: [], size: 0 };
      areas.set(first, area);
    }
    area.runs.push(run);
    area.size += run.to - run.from;
  });
  return [...areas.values()];
}

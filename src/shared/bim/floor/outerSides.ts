import type { Ring } from "../../geometry/polygon";
import type { Segment } from "../../geometry/segment";
import { dist } from "../../geometry/vector";
import { type Area, areasOf } from "../geometry/areas";
import { BitGrid } from "../geometry/bitGrid";
import type { GridFrame } from "../geometry/gridFrame";
import { drawLines, ringRuns } from "../geometry/rasterLines";
import { ringEdges } from "../geometry/ringEdges";
import { square } from "../geometry/shapes";
import { pointBetween } from "../walls/measures";

/** Metres. Rough cells do: nobody comes in through a crack. */
const CELL = 0.1;
/** The faces of two walls in line needn't lie in line: of two ways along them the outer one parts. */
const SIDE_BY_SIDE = 0.5;

/** What counts as a room behind an open side: smaller and narrower ones are niches, larger ones the garden. */
export interface RoomSizes {
  /** Square metres. */
  smallest: number;
  largest: number;
  /** Metres. */
  narrowest: number;
}

/** In metres, like all that is asked about them. */
export interface Obstacles {
  solids: readonly Ring[];
  lines: readonly Segment[];
}

/**
 * The stretches of some lines that part a room from the outside. Within the house, such a
 * line only leads on to another part of the same room.
 */
export function outerSides<Side extends Segment>(
  sides: readonly Side[],
  { solids, lines }: Obstacles,
  fine: GridFrame,
  { smallest, largest, narrowest }: RoomSizes,
): Side[] {
  if (sides.length === 0) return [];
  const scale = CELL / fine.cell;
  const [width, height] = [Math.ceil(fine.width / scale) + 1, Math.ceil(fine.height / scale) + 1];
  const frame: GridFrame = { x0: fine.x0, y0: fine.y0, cell: CELL, width, height };
  const shut = new BitGrid(width, height);
  for (const ring of solids) for (const run of ringRuns(ring, frame)) shut.fill(run);
  const besideSolids = shut.dilate(square(4));
  drawLines(shut, [...solids.flatMap(ringEdges), ...lines], frame);
  const isAtRim = ({ runs }: Area) =>
    runs.some(({ y, from, to }) => y === 0 || y === height - 1 || from === 0 || to === width);
  const freeAreas = () => areasOf(shut.dilate(square(1)).inverted());
  const open = new BitGrid(width, height);
  for (const area of freeAreas()) if (isAtRim(area)) for (const run of area.runs) open.fill(run);

  // What the outside reaches falls apart into itself and the rooms behind the lines.
  drawLines(shut, sides, frame);
  const outside = new BitGrid(width, height);
  const rooms = new BitGrid(width, height);
  for (const area of freeAreas()) {
    const [{ y, from }] = area.runs;
    if (!open.has(from, y)) continue;
    const size = area.size * CELL * CELL;
    const isOutside = isAtRim(area) || size > largest;
    // The border of a carpet stands free.
    const isRoom = size >= smallest && area.runs.some((run) => besideSolids.countIn(run) > 0);
    if (isOutside || isRoom) for (const run of area.runs) (isOutside ? outside : rooms).fill(run);
  }
  const wide = square(Math.round(narrowest / 2 / CELL) - 2);
  const parting = outside.dilate(square(3)).and(rooms.open(wide).dilate(square(3 + Math.round(SIDE_BY_SIDE / CELL))));
  return sides.flatMap((side) => stretchesIn(side, parting, frame));
}

/** The stretches of a line that run through set cells. */
function stretchesIn<Side extends Segment>(side: Side, grid: BitGrid, { x0, y0, cell }: GridFrame): Side[] {
  const { a, b } = side;
  const steps = Math.max(1, Math.ceil(dist(a, b) / cell));
  const stretches: Side[] = [];
  let from = -1;
  for (let i = 0; i <= steps; i++) {
    const [x, y] = pointBetween(a, b, i / steps);
    const isSet = grid.has(Math.round((x - x0) / cell), Math.round((y - y0) / cell));
    if (isSet && from < 0) from = i;
    if (from >= 0 && (!isSet || i === steps)) {
      stretches.push({ ...side, a: pointBetween(a, b, from / steps), b: pointBetween(a, b, i / steps) });
      from = -1;
    }
  }
  return stretches;
}

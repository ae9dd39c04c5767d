import type { Ring } from "../../geometry/polygon";
import type { Segment } from "../../geometry/segment";
import { dist } from "../../geometry/vector";
import { type Area, areasOf, fillArea, touchesRim } from "../geometry/areas";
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
  /** Share of its outline that may lie open to the outside: a drive from the garage to the street is none. */
  mostOpen: number;
}

/** In metres, like all that is asked about them. */
export interface Obstacles {
  solids: readonly Ring[];
  lines: readonly Segment[];
}

/**
 * The stretches of some lines that part a room from the outside. Within the house, such a line only leads on to another
 * part of the same room.
 */
export function outerSides<Side extends Segment>(
  sides: readonly Side[],
  { solids, lines }: Obstacles,
  fine: GridFrame,
  { smallest, largest, narrowest, mostOpen }: RoomSizes,
): Side[] {
  if (sides.length === 0) return [];
  const scale = CELL / fine.cell;
  const [width, height] = [Math.ceil(fine.width / scale) + 1, Math.ceil(fine.height / scale) + 1];
  const frame: GridFrame = { x0: fine.x0, y0: fine.y0, cell: CELL, width, height };
  const shut = new BitGrid(width, height);
  for (const ring of solids) for (const run of ringRuns(ring, frame)) shut.fill(run);
  const besideSolids = shut.dilate(square(4));
  drawLines(shut, [...solids.flatMap(ringEdges), ...lines], frame);
  const isAtRim = (area: Area) => touchesRim(area, frame);
  const freeAreas = () => areasOf(shut.dilate(square(1)).inverted());
  const open = gridOf(freeAreas().filter(isAtRim), frame);

  // What the outside reaches falls apart into itself and the rooms behind the lines.
  const standing = shut.dilate(square(1));
  drawLines(shut, sides, frame);
  const parts = freeAreas().filter(({ runs: [{ y, from }] }) => open.has(from, y));
  const isOutside = (part: Area) => isAtRim(part) || part.size * CELL * CELL > largest;
  const outside = gridOf(parts.filter(isOutside), frame);
  const ways = shut.and(standing.inverted()).and(outside.dilate(square(3)));
  const isRoom = (part: Area) => {
    // The border of a carpet stands free.
    const isWalled = part.runs.some((run) => besideSolids.countIn(run) > 0);
    if (isOutside(part) || part.size * CELL * CELL < smallest || !isWalled) return false;
    const room = gridOf([part], frame);
    const outline = room.dilate(square(2)).and(room.dilate(square(1)).inverted());
    return outline.and(ways).count() <= mostOpen * outline.count();
  };
  const rooms = gridOf(parts.filter(isRoom), frame);
  const wide = square(Math.round(narrowest / 2 / CELL) - 2);
  const parting = outside.dilate(square(3)).and(rooms.open(wide).dilate(square(3 + Math.round(SIDE_BY_SIDE / CELL))));
  return sides.flatMap((side) => stretchesIn(side, parting, frame));
}

function gridOf(areas: readonly Area[], { width, height }: GridFrame): BitGrid {
  const grid = new BitGrid(width, height);
  for (const area of areas) fillArea(grid, area);
  return grid;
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

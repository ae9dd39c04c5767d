import type { OrientedBox } from "../../geometry/hull";
import { polygonArea, type Ring } from "../../geometry/polygon";
import type { Run } from "../geometry/bitGrid";
import { ringRuns } from "../geometry/rasterLines";
import { type Barriers, type FloorRaster, floorRaster } from "./floorRaster";
import { joinRegions } from "./joinRegions";
import { regionRuns, regionsOf } from "./regions";
import { blockOf, outliner } from "./roomOutline";

export interface FloorArea {
  /** The clear outline. */
  ring: Ring;
  /** Square metres, without what stands inside. */
  size: number;
  /** Whether an open passage leads there. */
  isLinked: boolean;
  /** Of the grid on which it was found. */
  cells: number;
}

export interface FloorAreas {
  areas: FloorArea[];
  /** Chimneys and the like: closed shapes between rooms, or a room and the open. */
  masonry: OrientedBox[];
  /** What lies in a ring. */
  inRing: (ring: Ring) => RingContent;
}

export interface RingContent {
  /** The area that fills most of it, and the share of both that they have in common. */
  area?: FloorArea;
  common: number;
  /** Share that areas cover. */
  covered: number;
}

/** Square metres. */
const SMALLEST_ROOM = 1;

/** The latest areas that were found with these layers, and what parts them. */
const known = new WeakMap<object, { places: number[]; areas: FloorAreas }>();

/** The same as `floorAreas`; a correction of an opening or a name leaves walls and areas as they were. */
export function floorAreasOf(layers: object, barriers: Barriers): FloorAreas {
  const places = placesOf(barriers);
  const last = known.get(layers);
  if (last?.places.length === places.length && last.places.every((value, i) => value === places[i])) return last.areas;
  const areas = floorAreas(barriers);
  known.set(layers, { places, areas });
  return areas;
}

function placesOf({ walls, columns, closings, lines }: Barriers): number[] {
  const places = [walls.length, columns.length, closings.length];
  for (const { start, end, thickness, startExt, endExt } of walls) {
    places.push(start[0], start[1], end[0], end[1], thickness, startExt, endExt);
  }
  for (const column of columns) for (const [x, y] of column) places.push(x, y);
  for (const list of [closings, lines]) for (const { a, b } of list) places.push(a[0], a[1], b[0], b[1]);
  return places;
}

/** The rooms of a floor as the places where one can walk, whether or not the axes of the walls close round them. */
export function floorAreas(barriers: Barriers): FloorAreas {
  const raster = floorRaster(barriers);
  if (!raster) return { areas: [], masonry: [], inRing: () => ({ common: 0, covered: 0 }) };
  const { frame, free, toPlan } = raster;
  const perCell = frame.cell ** 2;
  const regions = regionsOf(raster);
  const { roomOf, linked, solid } = joinRegions(raster, regions, barriers.closings);

  const runsOf = Array.from(roomOf, (): Run[] => []);
  for (const run of regionRuns(free, regions.labels)) runsOf[roomOf[run.region]].push(run);
  const outline = outliner(raster);
  const masonry: OrientedBox[] = [];
  const areas: FloorArea[] = [];
  const rows = Array.from({ length: frame.height }, (): AreaRun[] => []);
  for (const [room, runs] of runsOf.entries()) {
    if (room === 0 || runs.length === 0) continue;
    const cells = runs.reduce((sum, { from, to }) => sum + to - from, 0);
    if (solid.has(room)) {
      const block = blockOf(runs, cells, frame);
      if (block) masonry.push({ ...block, corners: block.corners.map(toPlan) as OrientedBox["corners"] });
      continue;
    }
    const ring = cells * perCell < 0.9 * SMALLEST_ROOM ? null : outline(runs);
    const inRing = ring ? polygonArea(ring) : 0;
    if (!ring || inRing < SMALLEST_ROOM) continue;
    // The cells beside the walls aren't free.
    const size = Math.min(inRing, cells * perCell * 1.02 + 0.05 * Math.sqrt(inRing));
    const isLinked = roomOf.some((of, region) => of === room && linked.has(region));
    const area = { ring, size, isLinked, cells };
    areas.push(area);
    for (const { y, from, to } of runs) rows[y].push({ from, to, area });
  }
  return { areas, masonry, inRing: (ring) => contentOf(ring, raster, rows) };
}

/** Cells of one row that belong to an area. */
type AreaRun = Omit<Run, "y"> & { area: FloorArea };

function contentOf(
  ring: Ring,
  { frame, toGrid }: Pick<FloorRaster, "frame" | "toGrid">,
  rows: readonly AreaRun[][],
): RingContent {
  const counts = new Map<FloorArea, number>();
  let all = 0;
  let covered = 0;
  for (const { y, from, to } of ringRuns(ring.map(toGrid), frame)) {
    all += to - from;
    for (const run of rows[y]) {
      const count = Math.min(to, run.to) - Math.max(from, run.from);
      if (count <= 0) continue;
      counts.set(run.area, (counts.get(run.area) ?? 0) + count);
      covered += count;
    }
  }
  const [fullest] = [...counts].sort((p, q) => q[1] - p[1]);
  if (!fullest) return { common: 0, covered: 0 };
  const [area, most] = fullest;
  return { area, common: most / (all + area.cells - most), covered: covered / all };
}

import type { OrientedBox } from "../../geometry/hull";
import { polygonArea, type Ring } from "../../geometry/polygon";
import type { Run } from "../geometry/bitGrid";
import { type Barriers, type FloorRaster, floorRaster } from "./floorRaster";
import { joinRegions } from "./joinRegions";
import { ringRuns } from "./rasterLines";
import { type Regions, regionRuns, regionsOf } from "./regions";
import { blockOf, outliner } from "./roomOutline";

export interface FloorArea {
  /** The clear outline. */
  ring: Ring;
  /** Square metres, without what stands inside. */
  size: number;
  /** Whether an open passage leads there. */
  isLinked: boolean;
}

export interface FloorAreas {
  areas: FloorArea[];
  /** Chimneys and the like: closed shapes between rooms, or a room and the open. */
  masonry: OrientedBox[];
  /** Share of both that a ring and an area have in common. */
  match: (area: FloorArea, ring: Ring) => number;
  /** Share of a ring that areas cover. */
  covered: (ring: Ring) => number;
}

/** Square metres. */
const SMALLEST_ROOM = 1;

/** The rooms of a floor as the places where one can walk, whether or not the axes of the walls close round them. */
export function floorAreas(barriers: Barriers): FloorAreas {
  const raster = floorRaster(barriers);
  if (!raster) return { areas: [], masonry: [], match: () => 0, covered: () => 0 };
  const { frame, free, toPlan } = raster;
  const perCell = frame.cell ** 2;
  const regions = regionsOf(raster);
  const { roomOf, linked, solid } = joinRegions(raster, regions, barriers.closings);

  const runsOf = new Map<number, Run[]>(Array.from(roomOf, (room) => [room, []]));
  for (const { region, ...run } of regionRuns(free, regions.labels)) runsOf.get(roomOf[region])?.push(run);
  runsOf.delete(0);
  const outline = outliner(raster);
  const masonry: OrientedBox[] = [];
  const areas = new Map<number, FloorArea & { cells: number }>();
  for (const [room, runs] of runsOf) {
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
    areas.set(room, { ring, size, isLinked: roomOf.some((of, region) => of === room && linked.has(region)), cells });
  }

  const cellsIn = cellCounter(raster, regions, (region) => areas.get(roomOf[region]));
  return {
    areas: [...areas.values()],
    masonry,
    match: (area, ring) => {
      const { all, by } = cellsIn(ring);
      const common = by.get(area) ?? 0;
      return common / (all + (area as FloorArea & { cells: number }).cells - common);
    },
    covered: (ring) => {
      const { all, by } = cellsIn(ring);
      return [...by.values()].reduce((sum, count) => sum + count, 0) / Math.max(1, all);
    },
  };
}

/** Counts the cells in a ring, also by the area that they belong to. */
function cellCounter(
  { frame, toGrid }: FloorRaster,
  { labels }: Regions,
  areaOf: (region: number) => FloorArea | undefined,
): (ring: Ring) => { all: number; by: ReadonlyMap<FloorArea, number> } {
  const known = new Map<Ring, ReturnType<ReturnType<typeof cellCounter>>>();
  return (ring) => {
    const counted = known.get(ring);
    if (counted) return counted;
    const by = new Map<FloorArea, number>();
    let all = 0;
    for (const { y, from, to } of ringRuns(ring.map(toGrid), frame)) {
      all += to - from;
      for (let x = from; x < to; x++) {
        const area = areaOf(labels[y * frame.width + x]);
        if (area) by.set(area, (by.get(area) ?? 0) + 1);
      }
    }
    const count = { all, by };
    known.set(ring, count);
    return count;
  };
}

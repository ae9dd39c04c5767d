import type { DxfModel } from "../../dxf/model";
import type { OrientedBox } from "../../geometry/hull";
import { polygonArea, type Ring } from "../../geometry/polygon";
import { perRecord } from "../../perRecord";
import type { Run } from "../geometry/bitGrid";
import type { GridFrame } from "../geometry/gridFrame";
import { rot } from "../geometry/mainDirection";
import { ringRuns } from "../geometry/rasterLines";
import { PerPlaces } from "../plan/perPlaces";
import { type Barriers, floorRaster } from "./floorRaster";
import { joinRegions } from "./joinRegions";
import type { OpenSide } from "./openSides";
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

/** Plain data, which can come from a worker. */
export interface FloorAreas {
  areas: FloorArea[];
  /** Chimneys and the like: closed shapes between rooms, or a room and the open. */
  masonry: OrientedBox[];
  /** Where they lie open to the outside without any sign of an opening. */
  openSides: OpenSide[];
  /** Those between which all this lies. */
  walls: Barriers["walls"];
  /** Null where nothing could be seen. */
  cells: AreaCells | null;
}

/** The cells of the areas, on a grid that is turned by `angle`. */
interface AreaCells {
  frame: GridFrame;
  angle: number;
  /** Row, first cell, the one after the last, and the position of the area in its list, over and over. */
  runs: Int32Array;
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

/** A correction of an opening or a name leaves walls and areas as they were. */
export const knownAreas = new PerPlaces<FloorAreas>();

/** The same as `floorAreas`, found once for the same barriers in a drawing. */
export const floorAreasOf = (dxf: DxfModel, barriers: Barriers): FloorAreas =>
  knownAreas.find(dxf, placesOf(barriers), () => floorAreas(barriers));

function placesOf({
  walls,
  columns,
  doors,
  panes,
  lines,
  names,
  thinWalls,
  openSides,
  showsDoors,
}: Barriers): number[] {
  const places = [walls.length, columns.length, doors.length, panes.length, Number(showsDoors)];
  for (const { start, end, thickness, startExt, endExt } of walls) {
    places.push(start[0], start[1], end[0], end[1], thickness, startExt, endExt);
  }
  for (const column of columns) for (const [x, y] of column) places.push(x, y);
  for (const list of [doors, panes, lines, thinWalls, openSides.straight, openSides.corners])
    for (const { a, b } of list) places.push(a[0], a[1], b[0], b[1]);
  for (const { position } of names) places.push(...position);
  return places;
}

/** The rooms of a floor as the places where one can walk, whether or not the axes of the walls close round them. */
export function floorAreas(barriers: Barriers): FloorAreas {
  const raster = floorRaster(barriers);
  if (!raster) return { areas: [], masonry: [], openSides: [], walls: barriers.walls, cells: null };
  const { frame, angle, free, toPlan } = raster;
  const perCell = frame.cell ** 2;
  const regions = regionsOf(raster);
  const { roomOf, linked, solid } = joinRegions(raster, regions, barriers);

  const runsOf = Array.from(roomOf, (): Run[] => []);
  for (const run of regionRuns(free, regions.labels)) runsOf[roomOf[run.region]].push(run);
  const outline = outliner(raster);
  const masonry: OrientedBox[] = [];
  const areas: FloorArea[] = [];
  const found: number[] = [];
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
    for (const { y, from, to } of runs) found.push(y, from, to, areas.length);
    areas.push({ ring, size, isLinked, cells });
  }
  const { openSides } = raster;
  return { areas, masonry, openSides, walls: barriers.walls, cells: { frame, angle, runs: Int32Array.from(found) } };
}

/** Cells of one row that belong to an area. */
type AreaRun = Omit<Run, "y"> & { area: FloorArea };

const rowsOf = perRecord(({ areas, cells }: FloorAreas): AreaRun[][] => {
  const rows = Array.from({ length: cells?.frame.height ?? 0 }, (): AreaRun[] => []);
  const runs = cells?.runs ?? [];
  for (let i = 0; i < runs.length; i += 4) {
    rows[runs[i]].push({ from: runs[i + 1], to: runs[i + 2], area: areas[runs[i + 3]] });
  }
  return rows;
});

/** What lies in a ring. */
export function contentOf(floor: FloorAreas, ring: Ring): RingContent {
  if (!floor.cells) return { common: 0, covered: 0 };
  const { frame, angle } = floor.cells;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const rows = rowsOf(floor);
  const counts = new Map<FloorArea, number>();
  let all = 0;
  let covered = 0;
  const turned = ring.map((p) => rot(p, cos, -sin));
  for (const { y, from, to } of ringRuns(turned, frame)) {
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

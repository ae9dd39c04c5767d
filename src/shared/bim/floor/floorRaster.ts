import { bboxOfPoints } from "../../geometry/box";
import type { Ring } from "../../geometry/polygon";
import type { Segment } from "../../geometry/segment";
import type { Point } from "../../geometry/vector";
import { BitGrid } from "../geometry/bitGrid";
import { fitGrid, type GridFrame } from "../geometry/gridFrame";
import { dominantSegAngle, rot } from "../geometry/mainDirection";
import { drawLines, ringRuns } from "../geometry/rasterLines";
import { square } from "../geometry/shapes";
import { type WallAxis, wallPolygon } from "../walls/wallAxis";
import type { OpenSide, OpenSides } from "./openSides";
import { outerSides, type RoomSizes } from "./outerSides";

/** A room's name where it is written. */
export interface NamedPlace {
  name: string;
  position: Point;
}

/** What parts a floor into rooms, in model metres. */
export interface Barriers {
  walls: readonly WallAxis[];
  columns: readonly Ring[];
  /** Closed ones; they part rooms like walls, as panes do. */
  doors: readonly Segment[];
  /** Glazing, with all lines on its layers. */
  panes: readonly Segment[];
  /** All lines drawn as walls. Alone, such a line parts rooms only where it runs from wall to wall. */
  lines: readonly Segment[];
  /** The names of rooms. */
  names: readonly NamedPlace[];
  /** Outside the house they part like walls. */
  thinWalls: readonly OpenSide[];
  /** Where a wall is missing: only towards the outside it parts a room from anything. */
  openSides: OpenSides;
  /** Whether any door is drawn. */
  showsDoors: boolean;
}

/** A storey's floor on a grid that lies along the plan's main directions. */
export interface FloorRaster {
  frame: GridFrame;
  /** By which the grid is turned. */
  angle: number;
  toGrid: (p: Readonly<Point>) => Point;
  toPlan: (p: Readonly<Point>) => Point;
  /** Walls, columns, closed doors and glazing. */
  hard: BitGrid;
  /** All lines of walls. */
  soft: BitGrid;
  /** Where one can stand. */
  free: BitGrid;
  /** Metres. Narrower passages between walls part two rooms without any sign of a door. */
  passage: number;
  /** Where rooms lie open to the outside. */
  openSides: OpenSide[];
  /** In the grid's directions, still in metres. */
  solids: Ring[];
  lines: Segment[];
}

/** Metres. */
const PASSAGE = 1;
/** Where a plan shows no doors, each is no more than a gap. */
const BARE_DOOR = 1.3;
const CELL = 0.025;
const MAX_CELLS = 8_000_000;
/** On coarser cells partitions and doorways blur. */
const COARSEST = 0.055;
const MARGIN = 1.2;
/** Balconies and terraces lie beside the walls, but not the whole site. */
const BESIDE = 4;

const BEHIND_OPEN_SIDE: RoomSizes = { smallest: 2, largest: Number.POSITIVE_INFINITY, narrowest: 1.4, mostOpen: 0.5 };
const BEHIND_CORNER: RoomSizes = { ...BEHIND_OPEN_SIDE, smallest: 8 };
/** A balcony may be narrow. What is larger and has nothing but thin walls is the garden, or a roof. */
const BEHIND_THIN_WALL: RoomSizes = { smallest: 2, largest: 40, narrowest: 0.6, mostOpen: 1 };

/** Null for a plan without walls, and for one too large to be seen closely enough. */
export function floorRaster({
  walls,
  columns,
  doors,
  panes,
  lines,
  thinWalls,
  openSides,
  showsDoors,
}: Barriers): FloorRaster | null {
  const closings = [...doors, ...panes];
  const all = [...lines, ...closings];
  const angle = dominantSegAngle(all.length > 0 ? all : walls.map(({ start, end }) => ({ a: start, b: end })));
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const toGrid = (p: Readonly<Point>) => rot(p, cos, -sin);
  const turned = ({ a, b }: Readonly<Segment>): Segment => ({ a: toGrid(a), b: toGrid(b) });
  const standing = [...walls.map((wall): Ring => wallPolygon(wall)), ...columns].map((ring) => ring.map(toGrid));
  const shut = closings.map(turned);
  const drawn = lines.map(turned);

  const core = bboxOfPoints([...standing.flat(), ...shut.flatMap(({ a, b }) => [a, b])]);
  if (!core) return null;
  const isBeside = ([x, y]: Point) =>
    x > core.minX - BESIDE && x < core.maxX + BESIDE && y > core.minY - BESIDE && y < core.maxY + BESIDE;
  const beside = [...drawn, ...thinWalls.map(turned)]
    .filter(({ a, b }) => isBeside(a) && isBeside(b))
    .flatMap(({ a, b }) => [a, b]);
  const box = bboxOfPoints([[core.minX, core.minY], [core.maxX, core.maxY], ...beside]) ?? core;
  const frame = fitGrid(box, MARGIN, CELL, MAX_CELLS);
  if (frame.cell > COARSEST) return null;

  const outer: OpenSide[] = [];
  for (const { sides, sizes } of [
    { sides: thinWalls, sizes: BEHIND_THIN_WALL },
    { sides: openSides.straight, sizes: BEHIND_OPEN_SIDE },
    { sides: openSides.corners, sizes: BEHIND_CORNER },
  ]) {
    const ways = sides.map((side) => ({ ...side, ...turned(side) }));
    outer.push(...outerSides(ways, { solids: standing, lines: [...shut, ...drawn, ...outer] }, frame, sizes));
  }
  const solids = [...standing, ...outer.map(bodyOf)];
  const hard = new BitGrid(frame.width, frame.height);
  for (const ring of solids) for (const run of ringRuns(ring, frame)) hard.fill(run);
  drawLines(hard, shut, frame);
  const soft = new BitGrid(frame.width, frame.height);
  drawLines(soft, drawn, frame);
  // Breaks of up to 5 cm in a line are none.
  const free = hard.or(soft).dilate(square(1)).inverted();
  const toPlan = (p: Readonly<Point>) => rot(p, cos, sin);
  return {
    frame,
    angle,
    toGrid,
    toPlan,
    hard,
    soft,
    free,
    passage: showsDoors ? PASSAGE : BARE_DOOR,
    openSides: outer.map(({ a, b, thickness }) => ({ a: toPlan(a), b: toPlan(b), thickness })),
    solids,
    lines: drawn,
  };
}

const bodyOf = ({ a, b, thickness }: OpenSide): Ring =>
  wallPolygon({ start: a, end: b, thickness, startExt: 0, endExt: 0 });

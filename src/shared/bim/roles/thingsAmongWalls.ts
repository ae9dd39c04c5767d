import { type BBox, bboxOfPoints, bboxSize, isInBox } from "../../geometry/box";
import { distPointSeg } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";
import { areasOf, fillArea, touchesRim } from "../geometry/areas";
import { BitGrid } from "../geometry/bitGrid";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import { DisjointSets } from "../geometry/disjointSets";
import { fitGrid } from "../geometry/gridFrame";
import { drawLines } from "../geometry/rasterLines";
import { octagon, square } from "../geometry/shapes";
import type { PlanSegment } from "../plan/types";
import { isArrow } from "./arrows";
import { commonThicknesses, type Strip, THINNEST_WALL, wallStrips } from "./wallStrips";

/** Metres. */
const TOUCH = 0.01;
/** A car, or a table with its chairs; what is larger holds rooms. */
const LARGEST = 6;
/** No wall is as deep. */
const SHALLOWEST = 0.6;
/** The sides of a chair. The frames of windows are narrower, and walls with round corners longer. */
const CHAIR = { least: 0.4, most: 1 };
/** Lines. A plain shape may be a column or a shaft. */
const FEWEST_LINES = 7;
/** Metres of wall for each metre that a piece of wall is wide and high, at least: an angle has one. */
const WALLED = 0.45;
/** Of the raster on which a thing is seen. */
const CELL = 0.03;
const MOST_CELLS = 50_000;

/** Lines that hang together and touch no others. */
interface Group {
  lines: PlanSegment[];
  box: BBox;
  /** Metres along its longer side. */
  size: number;
}

/**
 * The lines without what is no wall though it is drawn on its layer: furniture, cars and symbols that stand free, arrows, and
 * the frame of the sheet or the border of the plot. `texts`: what has a name may be a room.
 */
export function withoutThings(lines: readonly PlanSegment[], texts: readonly Point[]): PlanSegment[] {
  const strips = wallStrips(lines);
  const isCommon = commonThicknesses(strips);
  const walls = strips.filter((strip) => isCommon(strip) && strip.length > 1.5 * strip.thickness);
  const groups = freeGroups(lines);
  const frames = framesAround(groups, walledTest(lines, strips));
  const arrows = groups.filter((group) => isArrow(group.lines));
  const marks = new Set([...frames, ...arrows].flatMap((group) => group.lines));
  const things = thingsAmong(groups, walledTest(lines, walls)).filter(({ box }) => !texts.some((p) => isInBox(p, box)));
  const near = findByPlace(things, ({ box }) => box);
  // What lies within it is a part of it: the seats of a car.
  const isPart = ({ a, b }: PlanSegment) => near(boxOfLine(a, b)).some(({ box }) => isInBox(a, box) && isInBox(b, box));
  return lines.filter((line) => !marks.has(line) && !isPart(line));
}

/** What stands free, is deeper than a wall or round like a chair, and has few faces of walls among its lines. */
function thingsAmong(groups: readonly Group[], isWalled: WalledTest): Group[] {
  const largest = Math.min(LARGEST, 0.9 * groups.reduce((most, { size }) => Math.max(most, size), 0));
  return groups.filter(
    (group) =>
      group.lines.length >= FEWEST_LINES &&
      group.size < largest &&
      !isWalled(group) &&
      (isChair(group) || (Math.min(...bboxSize(group.box)) > SHALLOWEST && isDeep(group))),
  );
}

/** Whether something is as large as a chair, and most of its lines are pieces of curves. */
const isChair = ({ lines, box, size }: Group): boolean =>
  size < CHAIR.most &&
  Math.min(...bboxSize(box)) > CHAIR.least &&
  2 * lines.filter(({ a, b }) => dist(a, b) < THINNEST_WALL).length > lines.length;

/** Shapes round a house that touch nothing of it; there may be a title block in them. */
function framesAround(groups: readonly Group[], isWalled: WalledTest): Group[] {
  const holds = (frame: Group, { lines, box, size }: Group) =>
    lines.length > frame.lines.length &&
    size > frame.size / 3 &&
    isInBox([box.minX, box.minY], frame.box) &&
    isInBox([box.maxX, box.maxY], frame.box);
  return groups.filter(
    (group) => group.size > LARGEST && !isWalled(group) && groups.some((other) => holds(group, other)),
  );
}

type WalledTest = (group: Group) => boolean;

/** Tells groups along which walls run: both faces of a wall, or one of those round a room. */
function walledTest(lines: readonly PlanSegment[], walls: readonly Strip[]): WalledTest {
  const along = new Map<PlanSegment, number>();
  for (const { faces, length } of walls)
    for (const i of faces) along.set(lines[i], (along.get(lines[i]) ?? 0) + length / 2);
  return ({ lines: own, box }) => {
    const [width, height] = bboxSize(box);
    return own.reduce((sum, line) => sum + (along.get(line) ?? 0), 0) >= WALLED * (width + height);
  };
}

/** Whether what the lines enclose is somewhere deeper than a wall; small gaps in them are closed. */
function isDeep({ lines, box }: Group): boolean {
  const frame = fitGrid(box, 2 * CELL, CELL, MOST_CELLS);
  const drawn = new BitGrid(frame.width, frame.height);
  drawLines(drawn, lines, frame);
  const solid = drawn.dilate(square(1));
  for (const area of areasOf(solid.inverted())) if (!touchesRim(area, frame)) fillArea(solid, area);
  return solid.erode(octagon(Math.round(SHALLOWEST / 2 / frame.cell) + 1)).count() > 0;
}

/** What crosses a line lies over it: only what ends at it belongs to it. */
function freeGroups(lines: readonly PlanSegment[]): Group[] {
  const places = new Map(lines.map((line, i) => [line, i]));
  const near = findByPlace(lines, ({ a, b }) => boxOfLine(a, b));
  const sets = new DisjointSets(lines.length);
  lines.forEach((line, i) => {
    for (const other of near(boxOfLine(line.a, line.b), TOUCH)) {
      const j = places.get(other) ?? i;
      if (j > i && sets.lowest(i) !== sets.lowest(j) && (endsAt(line, other) || endsAt(other, line))) sets.join(i, j);
    }
  });
  return sets.groups().flatMap((members) => {
    const own = members.map((i) => lines[i]);
    const box = bboxOfPoints(own.flatMap(({ a, b }) => [a, b]));
    return box ? [{ lines: own, box, size: Math.max(...bboxSize(box)) }] : [];
  });
}

const endsAt = (line: PlanSegment, other: PlanSegment): boolean =>
  [line.a, line.b].some((end) => distPointSeg(end, other.a, other.b) < TOUCH);

import { type BBox, bboxOfPoints } from "../../geometry/box";
import { angleDiff, closestPointOnSeg, distPointSeg, segAngle } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";
import type { Interpretation } from "../../interpretation/record";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { DoorArc, OpeningCluster, PlanSegment } from "../plan/types";
import { pointBetween } from "../walls/measures";
import {
  commonThicknesses,
  distToStrip,
  goesOn,
  networks,
  type Strip,
  stripsLength,
  THINNEST_WALL,
  WIDEST_OPENING,
  wallStrips,
} from "./wallStrips";

/** Layers that are walls only for want of a better name; what the user or a name says is taken whole. */
export const mixedLayers = ({ layers }: Interpretation): Set<string> =>
  new Set(layers.filter(({ role, confidence }) => role === "wall" && confidence <= 0.4).map(({ name }) => name));

/**
 * The lines of walls among all that lies on the same layer: furniture, wiring, frames. Walls have one of the plan's few
 * thicknesses and hang together, or hold a door; their ends, jambs and panes lie between their faces.
 */
export function wallsAmongClutter(
  lines: readonly PlanSegment[],
  mixed: ReadonlySet<string>,
  swings: readonly DoorArc[] = [],
): PlanSegment[] {
  const doubtful = lines.filter(({ layer }) => mixed.has(layer));
  if (doubtful.length === 0) return [...lines];
  const strips = wallStrips(lines);
  const around = fencesAndFrames(networks(strips.filter(({ thickness }) => thickness > 0.07)));
  if (around.length > 0) {
    const faces = new Set(around.flatMap((strip) => strip.faces).map((i) => lines[i]));
    return wallsAmongClutter(
      lines.filter((line) => !faces.has(line) || !mixed.has(line.layer)),
      mixed,
      swings,
    );
  }
  const isCommon = commonThicknesses(strips);
  const boards = new Set(walledByBoards(strips, strips.filter(isCommon)));
  const groups = networks(strips.filter((strip) => isCommon(strip) || isParapet(strip) || boards.has(strip)));
  const longest = Math.max(0, ...groups.map(stripsLength));
  const least = Math.min(LONGEST_FURNITURE, SMALLEST_SHARE * longest);
  const holdsDoor = doorTest(swings);
  const facesOf = (strips: readonly Strip[]) => new Set(strips.flatMap((strip) => strip.faces).map((i) => lines[i]));
  const large = groups.filter((group) => stripsLength(group.filter(isWallLong)) >= least);
  const sure = facesOf(large.flat());
  const all = lengthOf(doubtful);
  const found = lengthOf(doubtful.filter((line) => sure.has(line)));
  // Without walls of two faces nothing can be told; with little else there is nothing to clear away.
  if (found < LEAST) return [...lines];
  if (found > CLEAN * all) return withoutShelves(lines, strips, mixed);
  const walls = groups.filter((group) => large.includes(group) || group.some(holdsDoor)).flat();
  const faces = facesOf(walls);
  const near = findByPlace([...walls, ...openingsBetween(walls)], ({ a, b }) => boxOfLine(a, b));
  const isInside = (p: Point) =>
    near(boxOfLine(p), 0.35).some((strip: Strip) => distToStrip(p, strip) < strip.thickness / 2 + 0.03);
  const kept = lines.filter(
    (line) => !mixed.has(line.layer) || faces.has(line) || (isInside(line.a) && isInside(line.b)),
  );
  return withEnds(kept, lines);
}

/** Tells whether a door hangs at the end of a wall, or shuts against it. */
function doorTest(swings: readonly DoorArc[]): (strip: Strip) => boolean {
  const jambs = swings.flatMap(({ center, ends = [] }) => [center, ...ends]);
  const near = findByPlace(jambs, (p) => boxOfLine(p));
  return ({ a, b, thickness }) => {
    const reach = thickness / 2 + LINING;
    return [a, b].some((end) => near(boxOfLine(end), reach).some((p) => dist(p, end) < reach));
  };
}

/** Metres between a wall and its door. */
const LINING = 0.15;

/** A shelf, a counter or the side of a bath shows as one line before a wall that has both its faces behind it. */
function withoutShelves(
  lines: readonly PlanSegment[],
  strips: readonly Strip[],
  mixed: ReadonlySet<string>,
): PlanSegment[] {
  const faces = new Set(strips.flatMap((strip) => strip.faces).map((i) => lines[i]));
  const walls = strips.filter(commonThicknesses(strips));
  const near = findByPlace(walls, ({ a, b }) => boxOfLine(a, b));
  const isShelf = (line: PlanSegment) => {
    if (!mixed.has(line.layer) || faces.has(line) || !isShelfLong(dist(line.a, line.b))) return false;
    const middle = pointBetween(line.a, line.b, 0.5);
    return near(boxOfLine(middle), DEEPEST_SHELF + 0.25).some((wall) => {
      if (angleDiff(segAngle(wall), segAngle(line)) > 0.03) return false;
      const { t, point } = closestPointOnSeg(middle, wall.a, wall.b);
      const depth = dist(middle, point) - wall.thickness / 2;
      return t > 0 && t < 1 && depth > SHALLOWEST_SHELF && depth < DEEPEST_SHELF;
    });
  };
  return lines.filter((line) => !isShelf(line));
}

/** Metres. What is nearer may be the other face; what is longer is an edge of a roof or a floor. */
const SHALLOWEST_SHELF = 0.29;
const DEEPEST_SHELF = 0.5;
const isShelfLong = (length: number): boolean => length > 0.6 && length < 3;

/** Where a wall goes on in line behind an opening: the panes and the sills in it are the wall's. */
function openingsBetween(walls: readonly Strip[]): Strip[] {
  const near = findByPlace(walls, ({ a, b }) => boxOfLine(a, b));
  return walls.flatMap((wall) => {
    const [u, v] = [(wall.b[0] - wall.a[0]) / wall.length, (wall.b[1] - wall.a[1]) / wall.length];
    const ahead = ([x, y]: Point) => (x - wall.b[0]) * u + (y - wall.b[1]) * v;
    const ends = near(boxOfLine(wall.b), WIDEST_OPENING)
      .filter((other) => other !== wall && goesOn(wall, other))
      .map(({ a, b }) => (ahead(a) < ahead(b) ? a : b))
      .filter((end) => ahead(end) > 0 && ahead(end) < WIDEST_OPENING);
    if (ends.length === 0) return [];
    const next = ends.reduce((best, end) => (ahead(end) < ahead(best) ? end : best));
    return [{ ...wall, a: wall.b, b: next, length: ahead(next) }];
  });
}

/** Walls round a plot and frames round a sheet: few long strips that enclose others without touching them. */
function fencesAndFrames(groups: readonly Strip[][]): Strip[] {
  const placed = groups
    .filter((group) => stripsLength(group) >= LEAST)
    .map((group) => ({ group, box: bboxOfPoints(group.flatMap(({ a, b }) => [a, b])) }));
  const isInside = (inner: BBox | null, outer: BBox | null) =>
    inner &&
    outer &&
    inner.minX > outer.minX &&
    inner.minY > outer.minY &&
    inner.maxX < outer.maxX &&
    inner.maxY < outer.maxY;
  return placed
    .filter(({ group, box }) => {
      const inner = placed.filter((other) => isInside(other.box, box));
      return inner.some((other) => other.group.filter(isWallLong).length > group.filter(isWallLong).length);
    })
    .flatMap(({ group }) => group);
}

/** The chairs in a classroom have more strips than its walls, and hang together for longer, but in short pieces. */
const isWallLong = ({ length }: Strip): boolean => length > SHORTEST_OF_WALL;
const SHORTEST_OF_WALL = 0.5;

/** Adds the short lines that end walls: caps, jambs and columns. */
function withEnds(walls: readonly PlanSegment[], lines: readonly PlanSegment[]): PlanSegment[] {
  const kept = new Set(walls);
  let left = lines.filter((line) => !kept.has(line) && dist(line.a, line.b) <= LONGEST_END);
  for (let round = 0; round < 3 && left.length > 0; round++) {
    const near = findByPlace([...kept], ({ a, b }) => boxOfLine(a, b));
    const touches = (p: Point, line: PlanSegment) => distPointSeg(p, line.a, line.b) < TOUCH;
    const found = left.filter((line) => {
      const around = near(boxOfLine(line.a, line.b), TOUCH);
      return (
        [line.a, line.b].every((p) => around.some((other) => touches(p, other))) ||
        around.some(
          (other) => dist(other.a, other.b) > LONGEST_END && (touches(other.a, line) || touches(other.b, line)),
        )
      );
    });
    if (found.length === 0) break;
    for (const line of found) kept.add(line);
    left = left.filter((line) => !kept.has(line));
  }
  return lines.filter((line) => kept.has(line));
}

const LONGEST_END = 0.8;
const TOUCH = 0.02;

/** Thinner than a wall, but too long for furniture: a parapet or a glass front. */
const isParapet = ({ thickness, length }: Strip) => thickness < 0.1 && length > LONGEST_BOARD;
/** Metres. */
const LONGEST_BOARD = 1.8;

/** The walls of a house of logs or boards: short pieces in line between its openings, where few walls are thicker. */
function walledByBoards(strips: readonly Strip[], thick: readonly Strip[]): Strip[] {
  const thin = strips.filter(({ thickness, length }) => thickness < THINNEST_WALL && length > 0.6);
  const rows = networks(thin, goesOn).filter((row) => stripsLength(row) > LONGEST_BOARD);
  return stripsLength(rows.flat()) > stripsLength(thick) ? rows.flat() : [];
}

const LEAST = 8;
const CLEAN = 0.54;
const SMALLEST_SHARE = 0.15;
/** Metres; strips that hang together for longer are walls in any case. */
const LONGEST_FURNITURE = 4.5;

const lengthOf = (lines: readonly PlanSegment[]) => lines.reduce((sum, { a, b }) => sum + dist(a, b), 0);

/** Adds the columns on layers without a role at which walls end: without them the faces of a wall stay apart. */
export function withColumns(
  walls: readonly PlanSegment[],
  loose: readonly PlanSegment[],
  openings: readonly Pick<OpeningCluster, "points">[],
): PlanSegment[] {
  const near = findByPlace(walls, ({ a, b }) => boxOfLine(a, b));
  // The symbol of an opening closes a wall as well.
  const jambsNear = findByPlace(
    openings.flatMap(({ points }) => points),
    (p) => boxOfLine(p),
  );
  const ends = walls
    .filter(({ a, b }) => dist(a, b) > SHORTEST_WALL)
    .flatMap((line) => [line.a, line.b].map((p) => ({ p, line })));
  const open = ends.filter(
    ({ p, line }) =>
      jambsNear(boxOfLine(p), TOUCH).length === 0 &&
      !near(boxOfLine(p), TOUCH).some((other) => other !== line && distPointSeg(p, other.a, other.b) < TOUCH),
  );
  if (open.length < OPEN_SHARE * ends.length) return [...walls];
  const openNear = findByPlace(open, ({ p }) => boxOfLine(p));
  const short = loose.filter(({ a, b }) => dist(a, b) <= LONGEST_END);
  const closing = short.filter(({ a, b }) =>
    openNear(boxOfLine(a, b), TOUCH).some(({ p }) => distPointSeg(p, a, b) < TOUCH),
  );
  return closing.length > 0 ? withEnds([...walls, ...closing], [...walls, ...short]) : [...walls];
}

const SHORTEST_WALL = 0.3;
/** Of all ends of lines; walls that are drawn closed have hardly any. */
const OPEN_SHARE = 0.25;

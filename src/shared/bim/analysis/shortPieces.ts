import { bboxCenter, bboxOfPoints } from "../../geometry/box";
import { pointInPolygon } from "../../geometry/polygon";
import { angleDiff } from "../../geometry/segment";
import { dist, type Point, perp } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import { WIDEST_OPENING } from "../plan/openingWidths";
import type { OpeningCluster } from "../plan/types";
import type { WallGap } from "../walls/bridgeGaps";
import {
  type Axis,
  along,
  distToWall,
  isNear,
  isOfOneLine,
  onLineOf,
  stretchOn,
  wallAngle,
  wallDirection,
  wallLength,
  wallMiddle,
  widestOffset,
} from "../walls/measures";
import { grown, splitShortWalls, type WallAxis, wallPolygon } from "../walls/wallAxis";
import { touches } from "../walls/wallEnds";
import { WallIndex } from "../walls/wallIndex";

/**
 * Keeps short pieces that belong to a wall: those in line between two others, and those that touch one across. Of a pier
 * beside an opening both are kept, pier and stub: it may be all that is left of a wall.
 */
export function splitRegionWalls(
  walls: readonly WallAxis[],
  openings: readonly OpeningCluster[],
): { walls: WallAxis[]; piers: WallAxis[] } {
  const split = splitShortWalls(walls);
  const kept = new Set(split.walls);
  const index = new WallIndex(walls);
  for (const wall of walls) {
    if (kept.has(wall) || wallLength(wall) < 0.2) continue;
    const around = index.near(MAX_BREAK + index.thickest, wall.start, wall.end);
    if (isInLine(wall, around) || touchesCrossing(wall, around)) kept.add(wall);
  }
  const piers = split.piers.filter((pier) => !kept.has(pier));
  const longer = new WallIndex(walls.filter((wall) => kept.has(wall)));
  const stubs = piers.filter(besideOpening(openings)).flatMap((pier) => stubsOf(pier, longer));
  return { walls: [...longer.walls, ...stubs], piers };
}

/** Metres between the pieces of a broken wall. */
const MAX_BREAK = 3;

/** One wall of the same line before it and one after it. */
function isInLine(piece: WallAxis, walls: readonly WallAxis[]): boolean {
  const length = wallLength(piece);
  let before = false;
  let after = false;
  for (const wall of walls) {
    if (wall === piece || !isOfOneLine(piece, wall, { thickness: 0.035, angle: 0.03, axis: 0.03 })) continue;
    const [from, to] = stretchOn(piece, wall);
    before ||= to <= 0.02 && to >= -MAX_BREAK;
    after ||= from >= length - 0.02 && from <= length + MAX_BREAK;
  }
  return before && after;
}

const touchesCrossing = (piece: WallAxis, walls: readonly WallAxis[]): boolean =>
  walls.some((wall) => {
    const isCrossing = angleDiff(wallAngle(wall), wallAngle(piece)) >= Math.PI / 4;
    return isCrossing && wallLength(wall) >= 0.35 && touches(piece, wall, 0.2);
  });

function besideOpening(openings: readonly OpeningCluster[]): (pier: WallAxis) => boolean {
  const near = findByPlace(openings, ({ points }) => bboxOfPoints(points));
  return (pier) =>
    near(boxOfLine(pier.start, pier.end), pier.thickness).some(({ points }) =>
      points.some((p) => isNear(p, pier, pier.thickness / 2 + 0.05)),
    );
}

/** What a pier is to the walls in line with it, either way: a stub on the axis of the nearest. */
function stubsOf(pier: WallAxis, walls: WallIndex<WallAxis>): WallAxis[] {
  const { thickness } = pier;
  const length = wallLength(pier);
  const middle = wallMiddle(pier);
  const across = perp(wallDirection(pier));
  const turned = { start: along(middle, across, -thickness / 2), end: along(middle, across, thickness / 2) };
  return [
    stubOn(nearestInLine(pier, thickness, walls), pier, pier),
    stubOn(nearestInLine(turned, length, walls), turned, pier),
  ].flat();
}

/** The nearest wall along a line whose solid lies within `width`, half of it on either side. */
function nearestInLine(line: Axis, width: number, walls: WallIndex<WallAxis>): WallAxis | null {
  const length = wallLength(line);
  let nearest: WallAxis | null = null;
  let smallestGap = WIDEST_OPENING;
  for (const wall of walls.near(WIDEST_OPENING, line.start, line.end)) {
    if (angleDiff(wallAngle(wall), wallAngle(line)) > 0.035) continue;
    if (widestOffset(line, wall) + wall.thickness / 2 > width / 2 + 0.03) continue;
    const [from, to] = stretchOn(line, wall);
    const gap = Math.max(0, from - length, -to);
    if (gap >= smallestGap) continue;
    nearest = wall;
    smallestGap = gap;
  }
  return nearest;
}

function stubOn(wall: WallAxis | null, line: Axis, pier: WallAxis): WallAxis[] {
  if (!wall) return [];
  return [{ ...pier, start: onLineOf(wall, line.start), end: onLineOf(wall, line.end), thickness: wall.thickness }];
}

/** Once its gaps are bridged, a wall may hold pieces that stood alone before. */
export function withoutInnerPieces(
  walls: readonly WallAxis[],
  gaps: readonly WallGap[],
  openings: readonly OpeningCluster[] = [],
): WallsWithGaps {
  const index = new WallIndex(walls);
  const windows = openings.flatMap(({ kind, points }) => (kind === "window" && bboxOfPoints(points)) || []);
  const isOpen = (piece: WallAxis) => gaps.some(({ center }) => isNear(center, piece, piece.thickness / 2));
  const isSpare = (piece: WallAxis) =>
    isLayer(piece, index) ||
    isAlong(piece, index) ||
    (isFitted(piece, index) && !isOpen(piece)) ||
    windows.some((box) => isBefore(piece, bboxCenter(box), index)) ||
    (isShort(piece) && (isInLonger(piece, index) || isPier(piece, index)));
  const left = withoutWalls(walls, gaps, isSpare);
  const inWall = (place: number) => left.gaps.filter(({ wallIndex }) => wallIndex === place);
  return { ...left, walls: left.walls.map((wall, place) => beyondThicker(wall, inWall(place), index)) };
}

/** Metres; what is left of a wall is longer. */
const SHORTEST_REST = 0.3;

/** Where a thicker wall has been run on over the first stretch of a thinner one, this begins at its end. */
function beyondThicker(wall: WallAxis, gaps: readonly WallGap[], walls: WallIndex<WallAxis>): WallAxis {
  for (const end of ["start", "end"] as const) {
    const far = end === "start" ? wall.end : wall.start;
    const thicker = walls
      .near(walls.thickest / 2, wall[end])
      .find(
        (other) =>
          other.thickness > wall.thickness + 0.02 &&
          angleDiff(wallAngle(other), wallAngle(wall)) < 0.03 &&
          widestOffset(other, wall) < other.thickness / 2 &&
          isNear(wall[end], other, other.thickness / 2),
      );
    if (!thicker) continue;
    const last = dist(thicker.start, far) < dist(thicker.end, far) ? thicker.start : thicker.end;
    const rest = dist(onLineOf(wall, last), far);
    if (rest < SHORTEST_REST || rest > wallLength(wall) || gaps.some(({ center }) => dist(center, far) > rest))
      continue;
    return { ...wall, [end]: onLineOf(wall, last) };
  }
  return wall;
}

/** Metres between a curtain wall's axis and that of a piece of it. */
const BESIDE_FRONT = 0.15;

/** Where a curtain wall stands, what was read as a wall before is a stretch of it. */
export function withoutGlazing(
  walls: readonly WallAxis[],
  gaps: readonly WallGap[],
  fronts: readonly WallAxis[],
): WallsWithGaps {
  const index = new WallIndex(fronts);
  const isOfFront = (wall: WallAxis) =>
    index.near(BESIDE_FRONT, wallMiddle(wall)).some((front) => {
      if (angleDiff(wallAngle(front), wallAngle(wall)) > 0.03 || widestOffset(front, wall) > BESIDE_FRONT) return false;
      const [from, to] = stretchOn(front, wall);
      return Math.min(to, wallLength(front)) - Math.max(from, 0) > 0.8 * wallLength(wall);
    });
  return withoutWalls(walls, gaps, isOfFront);
}

interface WallsWithGaps {
  walls: WallAxis[];
  gaps: WallGap[];
}

function withoutWalls(
  walls: readonly WallAxis[],
  gaps: readonly WallGap[],
  isSpare: (wall: WallAxis) => boolean,
): WallsWithGaps {
  const kept = walls.filter((wall) => !isSpare(wall));
  const places = new Map(kept.map((wall, i) => [wall, i]));
  return {
    walls: kept,
    gaps: gaps.flatMap((gap) => {
      const wallIndex = places.get(walls[gap.wallIndex]);
      return wallIndex === undefined ? [] : [{ ...gap, wallIndex }];
    }),
  };
}

/** Whether a wall lies within the body of a thicker one, as its cladding does. */
function isLayer(piece: WallAxis, walls: WallIndex<WallAxis>): boolean {
  return walls.near(walls.thickest, wallMiddle(piece)).some((wall) => {
    if (wall.thickness < piece.thickness + 0.02) return false;
    const solid = wallPolygon(grown(wall, 0.03));
    return wallPolygon(piece).every((corner) => pointInPolygon(corner, solid));
  });
}

/**
 * Whether the axis of a piece runs in the body of a longer wall that is as thick: one that has grown over it, or whose
 * window has a sill drawn like a wall.
 */
function isAlong(piece: WallAxis, walls: WallIndex<WallAxis>): boolean {
  return walls.near(walls.thickest / 2, wallMiddle(piece)).some((wall) => {
    const length = wallLength(wall);
    if (length < wallLength(piece) + 1e-6 || wall.thickness < piece.thickness - 0.01) return false;
    if (angleDiff(wallAngle(wall), wallAngle(piece)) > 0.03) return false;
    const half = wall.thickness / 2;
    const [from, to] = stretchOn(wall, piece);
    return widestOffset(wall, piece) < half && from > -half && to < length + half;
  });
}

/** Metres: a counter or a switch board is deeper, and shorter. */
const SHALLOWEST_FITTED = 0.15;
const LONGEST_FITTED = 3;

/** Whether a piece is a stretch of a longer wall together with what stands or hangs before it. */
const isFitted = (piece: WallAxis, walls: WallIndex<WallAxis>): boolean =>
  wallLength(piece) < LONGEST_FITTED &&
  walls.near(walls.thickest / 2, wallMiddle(piece)).some((wall) => {
    const depth = piece.thickness - wall.thickness;
    if (depth < SHALLOWEST_FITTED || angleDiff(wallAngle(wall), wallAngle(piece)) > 0.03) return false;
    const [from, to] = stretchOn(wall, piece);
    const isWithin = from > -0.05 && to < wallLength(wall) + 0.05;
    return isWithin && Math.abs(widestOffset(wall, piece) - depth / 2) < 0.03;
  });

/** Whether a piece fills the window of a longer, thinner wall: a counter stands there, drawn like a wall. */
function isBefore(piece: WallAxis, window: Point, walls: WallIndex<WallAxis>): boolean {
  const isOver = (wall: WallAxis) => isNear(window, wall, wall.thickness / 2);
  if (!isOver(piece)) return false;
  return walls
    .near(walls.thickest / 2, window)
    .some(
      (wall) =>
        isOver(wall) &&
        wall.thickness < piece.thickness - 0.02 &&
        wallLength(wall) > 1.5 * wallLength(piece) &&
        angleDiff(wallAngle(wall), wallAngle(piece)) < 0.03,
    );
}

/** Two returns that face each other leave a short piece behind, in the body of their wall. */
export function withoutReturns(walls: readonly WallAxis[]): WallAxis[] {
  const index = new WallIndex(walls);
  return walls.filter((wall) => !isShort(wall) || !isInLonger(wall, index));
}

const isShort = (wall: WallAxis): boolean => wallLength(wall) < 1.5 * wall.thickness;

/** A short piece that no longer wall has reached. */
const isPier = (piece: WallAxis, walls: WallIndex<WallAxis>): boolean =>
  splitShortWalls([piece]).walls.length === 0 &&
  !walls
    .near(walls.thickest, piece.start, piece.end)
    .some((other) => !isShort(other) && (touches(piece, other, 0.05) || touches(other, piece, 0.05)));

/** Whether walls fill all that a pier covers. */
export function isInWalls(pier: WallAxis, walls: WallIndex<WallAxis>): boolean {
  const solids = walls.near(2 * walls.thickest, pier.start, pier.end).map((wall) => wallPolygon(grown(wall, 0.02)));
  return wallPolygon(pier).every((corner) => solids.some((solid) => pointInPolygon(corner, solid)));
}

/** Whether a piece stands in the body of a longer wall; of two equally long ones the later does. */
function isInLonger(piece: WallAxis, walls: WallIndex<WallAxis>): boolean {
  const middle = wallMiddle(piece);
  const around = walls.near(walls.thickest / 2, middle);
  return around.some((wall, i) => {
    const longer = wallLength(wall) - wallLength(piece);
    const comesFirst = longer > 1e-6 || (longer > -1e-6 && i < around.indexOf(piece));
    return comesFirst && distToWall(middle, wall) < wall.thickness / 2;
  });
}

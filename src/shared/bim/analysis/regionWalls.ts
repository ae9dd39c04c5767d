import { angleDiff, type Segment } from "../../geometry/segment";
import { dist, type Point, perp } from "../../geometry/vector";
import { dominantSegAngle } from "../geometry/mainDirection";
import type { PlanSegment } from "../plan/types";
import { commonThicknesses, networks, stripsLength, wallStrips } from "../roles/wallStrips";
import { closingLines } from "../walls/closeEnds";
import { fuseCollinearWalls } from "../walls/fuseWalls";
import { along, distToWall, pointBetween, stretchOn, wallAngle, wallDirection, wallLength } from "../walls/measures";
import { mergeCollinearSegments } from "../walls/mergeSegments";
import { mergeWalls } from "../walls/mergeWalls";
import { DEFAULT_WALL_OPTIONS, pairWalls } from "../walls/pairing";
import { type RegionFaces, regionWallFaces, type WallBodies } from "../walls/regionFaces";
import { joinSolidBreaks } from "../walls/solidBreaks";
import { squared } from "../walls/squared";
import { THICKEST_PARTITION, type WallAxis } from "../walls/wallAxis";
import { WallIndex } from "../walls/wallIndex";
import { withoutReturns } from "./shortPieces";
import { snapStubs, turnNibs } from "./stubs";

/** The walls of a plan as its filled areas show them: plain data, which can come from a worker. */
export interface RegionWalls {
  walls: WallAxis[];
  /** Before pieces were fused. */
  paired: number;
  pairCoverage: number;
  /** Share of the linework that the areas explain. */
  coverage: number;
  bodies: WallBodies;
}

/**
 * Walls from the areas between face lines, or null when these don't explain the drawing well enough. `paired` are the
 * walls that its lines give one by one.
 */
export function regionWalls(segments: readonly PlanSegment[], paired: readonly WallAxis[]): RegionWalls | null {
  if (segments.length < 8) return null;
  const isStone = typicalThickness(paired) > STONE.thinnest;
  const { faces, coverage, inBody, bodies } = regionWallFaces(closedFaces(segments), {
    maxHalf: isStone ? STONE.maxHalf : widestHalf(paired),
  });
  if (!bodies || faces.length < 8) return null;
  const isThin = ({ thickness }: WallAxis) => thickness < THINNEST_BODY * bodies.frame.cell;
  const thin = thinWalls(paired.filter(isThin), inBody);
  const explained = coverage + (2 * totalLength(thin)) / segments.reduce((sum, { a, b }) => sum + dist(a, b), 0);
  if (explained < 0.55) return null;
  const { walls, coverage: pairCoverage } = pairWalls(faces, false, {
    ...DEFAULT_WALL_OPTIONS,
    ...(isStone ? STONE.pairing : {}),
    minThickness: MIN_THICKNESS,
    accept: (start, end) => pointsInBody(start, end, inBody) >= 2,
  });
  // Each layer of a wall that is drawn with its insulation made a pair: these stand in one body.
  const missed = paired.filter(({ start, end }) => pointsInBody(start, end, inBody) === 0);
  const isPoor = totalLength([...walls, ...thin]) < 0.6 * totalLength(paired);
  if (pairCoverage < 0.6 || (isPoor && totalLength(missed) > 0.1 * totalLength(paired))) return null;

  const fused = joinSolidBreaks(turnNibs(fuseCollinearWalls(walls)), inBody);
  const whole = mendTorn([...mergeWalls(snapStubs(withoutReturns(fused))), ...thin], paired.filter(isThin));
  return {
    walls: squared(whole, dominantSegAngle(segments)).map((wall) => ({
      ...wall,
      partition: wall.thickness <= THICKEST_PARTITION,
    })),
    paired: walls.length,
    pairCoverage,
    coverage,
    bodies,
  };
}

/** Metres. An old stone house has thicker walls than others, and their two faces hardly ever run quite parallel. */
const STONE = {
  thinnest: 0.5,
  maxHalf: 0.42,
  pairing: { maxThickness: 0.9, angleTol: (7 * Math.PI) / 180 },
};

/** Metres: half of what a counter or a cupboard before a wall is deep, and a little less. */
const HALF_COUNTER = 0.26;
const WIDEST_HALF = 0.3;

/** Half the width of the widest wall. Only where a tenth of the walls are as thick as a counter is deep both count. */
const widestHalf = (paired: readonly WallAxis[]): number =>
  Math.min(WIDEST_HALF, Math.max(HALF_COUNTER, thickerThan(paired, 0.9) / 2 + 0.05));

/** Half of the walls, by their length, are at least so thick. */
const typicalThickness = (walls: readonly WallAxis[]): number => thickerThan(walls, 0.5);

/** The thickness that a share of the walls, by their length, doesn't reach. */
function thickerThan(walls: readonly WallAxis[], share: number): number {
  let rest = totalLength(walls) * (1 - share);
  for (const wall of walls.toSorted((a, b) => b.thickness - a.thickness)) {
    rest -= wallLength(wall);
    if (rest <= 0) return wall.thickness;
  }
  return 0;
}

/**
 * One hole is enough to make the inside of a wall part of a room: lines go on over breaks too narrow for an opening,
 * and get what closes a wall's ends.
 */
const closedFaces = (segments: readonly PlanSegment[]): Segment[] => [
  ...mergeCollinearSegments(segments, 0.005, 0.3),
  ...closingLines(segments),
  ...endsBetweenFaces(segments),
];

/** Metres of walls that hang together. Furniture is smaller. */
const SMALLEST_HOUSE = 3;

/** Where the faces of a wall no longer lie opposite each other: one may run on, or stop at a column. */
function endsBetweenFaces(segments: readonly PlanSegment[]): Segment[] {
  const strips = wallStrips(segments);
  const houses = networks(strips.filter(commonThicknesses(strips))).filter(
    (group) => stripsLength(group) > SMALLEST_HOUSE,
  );
  return houses.flat().flatMap(({ a, b, thickness }) => {
    const across = perp(wallDirection({ start: a, end: b }));
    return [a, b].map((end) => ({ a: along(end, across, -thickness / 2), b: along(end, across, thickness / 2) }));
  });
}

/** Metres. */
const MIN_THICKNESS = 0.06;
/** Cells of the raster on which the faces of a wall don't run together. */
const THINNEST_BODY = 4.5;

/** Walls of glass or board that the areas don't show. Lines beside a thicker wall are its lining, rows of them tiles. */
function thinWalls(paired: readonly WallAxis[], inBody: RegionFaces["inBody"]): WallAxis[] {
  const thin = paired.filter(
    (wall) =>
      wall.thickness > MIN_THICKNESS - 0.001 &&
      wallLength(wall) > 0.3 &&
      pointsInBody(wall.start, wall.end, inBody) === 0,
  );
  const index = new WallIndex(thin);
  const isInRow = (wall: WallAxis) =>
    index.near(0.3, wall.start, wall.end).some((other) => {
      if (other === wall || angleDiff(wallAngle(wall), wallAngle(other)) > 0.03) return false;
      const [from, to] = stretchOn(wall, other);
      return Math.min(to, wallLength(wall)) - Math.max(from, 0) > 0.1;
    });
  return thin.filter((wall) => !isInRow(wall));
}

const totalLength = (walls: readonly WallAxis[]): number => walls.reduce((sum, wall) => sum + wallLength(wall), 0);

/** On the raster a thin wall that runs askew shows in some stretches only: its lines give it whole. */
function mendTorn(walls: readonly WallAxis[], thin: readonly WallAxis[]): WallAxis[] {
  const torn = thin.filter((wall) => walls.some((piece) => isPieceOf(piece, wall)));
  return [...walls.filter((piece) => !torn.some((wall) => isPieceOf(piece, wall))), ...torn];
}

const isPieceOf = (piece: WallAxis, wall: WallAxis): boolean =>
  Math.abs(piece.thickness - wall.thickness) < 0.03 &&
  wallLength(piece) < 0.95 * wallLength(wall) &&
  angleDiff(wallAngle(piece), wallAngle(wall)) < 0.05 &&
  [piece.start, piece.end].every((end) => distToWall(end, wall) < 0.03);

/** How many of three points along a line lie in a wall body. */
const pointsInBody = (start: Point, end: Point, inBody: RegionFaces["inBody"]): number =>
  [0.25, 0.5, 0.75].filter((share) => inBody(pointBetween(start, end, share))).length;

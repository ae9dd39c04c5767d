import { bboxOfPoints, bboxSize } from "../../geometry/box";
import { angleDiff, distPointSeg, segAngle } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import { DisjointSets } from "../geometry/disjointSets";
import type { PlanSegment } from "../plan/types";
import { distToStrip, THICKEST, THINNEST_WALL, wallStrips } from "../roles/wallStrips";
import { pointBetween } from "./measures";

/** Metres. */
const TOUCH = 0.01;
/** Metres of the lines across the end of a wall. The pieces of a rounded tub are shorter. */
const SHORTEST_END = 0.04;
/** Along a line, as shares of its length. */
const PLACES = [0.1, 0.3, 0.5, 0.7, 0.9];
/** Metres of a face for each line that ends at it. */
const FARTHEST_ENDS = 5;
/** Metres that a footing or an eave stands out from its wall. */
const WIDEST = 0.35;
/** Metres of a row that runs round a house; a shorter one may be a step, a shelf or a layer of one wall. */
const LEAST = 20;

/**
 * The lines without the edges of footings and eaves, which run beside the walls all round the house. Partitions and
 * openings end at the faces of a wall and hold them together; nothing ends at an edge beside them.
 */
export function withoutFootings(lines: readonly PlanSegment[]): PlanSegment[] {
  const { held, free } = endToEnd(lines);
  const walls = wallStrips(held.flat()).filter(({ thickness }) => thickness >= THINNEST_WALL);
  const near = findByPlace(walls, ({ a, b }) => boxOfLine(a, b));
  const isBesideWall = (p: Point, angle: number) =>
    near(boxOfLine(p), WIDEST + THICKEST / 2).some((wall) => {
      const away = distToStrip(p, wall) - wall.thickness / 2;
      return angleDiff(segAngle(wall), angle) < 0.03 && away > 0.03 && away < WIDEST;
    });
  // Where there are openings in the wall, nothing may lie beside the line.
  const isEdge = (line: PlanSegment) =>
    PLACES.filter((share) => isBesideWall(pointBetween(line.a, line.b, share), segAngle(line))).length >
    PLACES.length / 2;
  const rows = free.filter((row) => lengthOf(row) > LEAST).map((row) => row.filter(isEdge));
  const edges = new Set(rows.filter(goesRound).flat());
  return lines.filter((line) => !edges.has(line));
}

/** Metres. What runs along one side only may be the frame of a list, or a window drawn large. */
const SHALLOWEST_HOUSE = 2;

function goesRound(row: readonly PlanSegment[]): boolean {
  const box = bboxOfPoints(row.flatMap(({ a, b }) => [a, b]));
  return box !== null && Math.min(...bboxSize(box)) > SHALLOWEST_HOUSE;
}

const lengthOf = (lines: readonly PlanSegment[]): number => lines.reduce((sum, { a, b }) => sum + dist(a, b), 0);

/** The rows of lines that go on in each other from end to end: those at which others end every few metres, and the rest. */
function endToEnd(lines: readonly PlanSegment[]): { held: PlanSegment[][]; free: PlanSegment[][] } {
  const long = lines.filter(({ a, b }) => dist(a, b) > SHORTEST_END);
  const places = new Map(long.map((line, i) => [line, i]));
  const near = findByPlace(long, ({ a, b }) => boxOfLine(a, b));
  const sets = new DisjointSets(long.length);
  const ends = new Array<number>(long.length).fill(0);
  long.forEach((line, i) => {
    for (const end of [line.a, line.b]) {
      for (const other of near(boxOfLine(end), TOUCH)) {
        const j = places.get(other) ?? i;
        const isAcross = angleDiff(segAngle(line), segAngle(other)) > Math.PI / 3;
        if (Math.min(dist(end, other.a), dist(end, other.b)) < TOUCH) sets.join(i, j);
        else if (isAcross && distPointSeg(end, other.a, other.b) < TOUCH) ends[j]++;
      }
    }
  });
  const held: PlanSegment[][] = [];
  const free: PlanSegment[][] = [];
  for (const members of sets.groups()) {
    const row = members.map((i) => long[i]);
    const isHeld = members.reduce((sum, i) => sum + ends[i], 0) * FARTHEST_ENDS > lengthOf(row);
    (isHeld ? held : free).push(row);
  }
  return { held, free };
}

import { pointInPolygon, polygonArea, type Ring } from "../../geometry/polygon";
import { angleDiff, segAngle } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";
import { polygonize } from "../geometry/planarFaces";
import { distToRing } from "../geometry/ringEdges";
import { clusterByBBox } from "./cluster";
import type { PlanPolygon, PlanSegment } from "./types";

/** Metres. */
const TOUCHING = 0.005;
/** Of one shape, with the marks in it; more are a hatch over many. */
const MOST_LINES = 200;

/** The shapes that loose lines close: old drawings and exploded ones have no outlines in one piece. */
export const lineOutlines = (lines: readonly PlanSegment[]): PlanPolygon[] =>
  touchingGroups(lines).flatMap((group) => outlineOf(group, group));

/** Square metres. */
const SMALLEST_BALCONY = 1;

/**
 * Balconies of loose lines. Most are drawn as three sides that end at the wall of the house; `edges` are those that run
 * round it.
 */
export function balconyOutlines(lines: readonly PlanSegment[]): { outlines: PlanPolygon[]; edges: Point[][] } {
  const groups = touchingGroups(lines).map((group) => ({
    group,
    outlines: outlineOf([...group, ...sideAtWall(group)], group),
  }));
  return {
    outlines: groups
      .flatMap(({ outlines }) => outlines)
      .filter(({ points }) => polygonArea(points) >= SMALLEST_BALCONY),
    edges: groups.flatMap(({ group, outlines }) => (outlines.length === 0 ? chainOf(group) : [])),
  };
}

/** Without what lies in another one. */
export const outermost = (polygons: readonly PlanPolygon[]): PlanPolygon[] =>
  polygons.filter(({ points }) => !polygons.some((other) => isInside(points, other.points)));

/** The points of lines that follow one another from one free end to the other. */
function chainOf(lines: readonly PlanSegment[]): Point[][] {
  const left = new Set(lines);
  const next = (p: Point) => [...left].filter(({ a, b }) => Math.min(dist(a, p), dist(b, p)) <= TOUCHING);
  const [start, , more] = freeEnds(lines);
  if (!start || more) return [];
  const chain = [start.p];
  for (let [line] = next(start.p); line; [line] = next(chain[chain.length - 1])) {
    left.delete(line);
    chain.push(dist(line.a, chain[chain.length - 1]) <= TOUCHING ? line.b : line.a);
  }
  return left.size === 0 ? [chain] : [];
}

function touchingGroups(lines: readonly PlanSegment[]): PlanSegment[][] {
  const ends = lines.map(({ a, b }) => [a, b]);
  const groups = clusterByBBox(ends, TOUCHING).filter((group) => group.length <= MOST_LINES);
  return groups.map((group) => group.map((i) => lines[i]));
}

function outlineOf(edges: readonly Pick<PlanSegment, "a" | "b">[], drawn: readonly PlanSegment[]): PlanPolygon[] {
  if (edges.length < 3) return [];
  const { outer } = polygonize(
    edges.map(({ a, b }) => ({ a, b, ref: 0 })),
    TOUCHING,
  );
  return outer ? [{ points: outer, ids: [...new Set(drawn.flatMap(({ ids }) => ids))] }] : [];
}

/** The missing side between two free ends. Round the corner of a house it would run through the house. */
function sideAtWall(lines: readonly PlanSegment[]): Pick<PlanSegment, "a" | "b">[] {
  const free = freeEnds(lines);
  if (free.length !== 2) return [];
  const side = { a: free[0].p, b: free[1].p };
  const runsAcross = free.every(({ line }) => angleDiff(segAngle(line), segAngle(side)) > Math.PI / 3);
  return runsAcross ? [side] : [];
}

function freeEnds(lines: readonly PlanSegment[]): { line: PlanSegment; p: Point }[] {
  const ends = lines.flatMap((line) => [
    { line, p: line.a },
    { line, p: line.b },
  ]);
  return ends.filter((end) => ends.every((other) => other === end || dist(other.p, end.p) > TOUCHING));
}

const isInside = (ring: Ring, other: Ring): boolean =>
  Math.abs(polygonArea(ring)) < Math.abs(polygonArea(other)) &&
  ring.every((p) => pointInPolygon(p, other) || distToRing(p, other) < TOUCHING);

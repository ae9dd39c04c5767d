import { pointInPolygon, polygonArea, polygonCentroid, type Ring } from "../../geometry/polygon";
import { angleDiff, segAngle } from "../../geometry/segment";
import { dist } from "../../geometry/vector";
import { polygonize } from "../geometry/planarFaces";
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

/** Balconies of loose lines. Most are drawn as three sides that end at the wall of the house. */
export function balconyOutlines(lines: readonly PlanSegment[]): PlanPolygon[] {
  const outlines = touchingGroups(lines)
    .flatMap((group) => outlineOf([...group, ...sideAtWall(group)], group))
    .filter(({ points }) => polygonArea(points) >= SMALLEST_BALCONY);
  // The inner line of a parapet makes no second one.
  return outlines.filter(({ points }) => !outlines.some((other) => isInside(points, other.points)));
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
  const ends = lines.flatMap((line) => [
    { line, p: line.a },
    { line, p: line.b },
  ]);
  const free = ends.filter((end) => ends.every((other) => other === end || dist(other.p, end.p) > TOUCHING));
  if (free.length !== 2) return [];
  const side = { a: free[0].p, b: free[1].p };
  const runsAcross = free.every(({ line }) => angleDiff(segAngle(line), segAngle(side)) > Math.PI / 3);
  return runsAcross ? [side] : [];
}

const isInside = (ring: Ring, other: Ring): boolean =>
  polygonArea(ring) < polygonArea(other) && pointInPolygon(polygonCentroid(ring), other);

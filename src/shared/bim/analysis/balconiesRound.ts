import { cleanRing, pointInPolygon, polygonArea, type Ring } from "../../geometry/polygon";
import { dist, type Point } from "../../geometry/vector";
import { distToRing, nearestOnRing } from "../geometry/ringEdges";
import { outermost } from "../plan/lineOutlines";
import type { PlanPolygon } from "../plan/types";

/** Metres from a front to the outer edge of its balcony. */
const DEEPEST = 3;
/** Metres that its lines may run on into the wall. */
const WALL = 0.4;
/** Square metres. */
const SMALLEST = 1;

/** Closes balconies of which only the outer edge is drawn, along the house. */
export function balconiesRound(edges: readonly Point[][], houses: readonly Ring[]): PlanPolygon[] {
  const balconies = edges.flatMap((edge) => {
    const [start, end] = [edge[0], edge[edge.length - 1]];
    const house = houses.toSorted((a, b) => distToRing(start, a) - distToRing(start, b))[0];
    const isBeside = house && [start, end].every((p) => distToRing(p, house) < DEEPEST);
    if (!isBeside || edge.some((p) => pointInPolygon(p, house) && distToRing(p, house) > WALL)) return [];
    // Of the two ways back, the other one would take in the house.
    const [points] = waysBack(house, end, start)
      .map((way) => cleanRing([...edge, ...way]))
      .sort((a, b) => Math.abs(polygonArea(a)) - Math.abs(polygonArea(b)));
    return points.length >= 3 && Math.abs(polygonArea(points)) >= SMALLEST ? [{ points, ids: [] }] : [];
  });
  return outermost(balconies);
}

/** Both ways along a ring, from the place nearest to one point to that nearest to another. */
function waysBack(ring: Ring, from: Point, to: Point): Point[][] {
  const way = (along: Ring) => {
    const [start, end] = [placeOn(along, from), placeOn(along, to)];
    const isBehind = end.edge < start.edge || (end.edge === start.edge && end.t < start.t);
    const count = end.edge - start.edge + (isBehind ? along.length : 0);
    const corners = Array.from({ length: count }, (_, i) => along[(start.edge + 1 + i) % along.length]);
    return [start.point, ...corners, end.point];
  };
  return [way(ring), way(ring.toReversed())];
}

function placeOn(ring: Ring, p: Point): { edge: number; t: number; point: Point } {
  const point = nearestOnRing(p, ring);
  const off = (i: number) => {
    const [a, b] = [ring[i], ring[(i + 1) % ring.length]];
    return dist(a, point) + dist(point, b) - dist(a, b);
  };
  const edge = ring.reduce((best, _, i) => (off(i) < off(best) ? i : best), 0);
  return { edge, t: dist(ring[edge], point), point };
}

import { polygonCentroid, type Ring } from "../../geometry/polygon";
import { add, dist, dot, mul, norm, type Point, perp, sub } from "../../geometry/vector";
import type { Stair } from "../model";
import { pathSegments } from "./wallRecord";

/** Where a stair arrives at a floor. */
export interface StairHead {
  step: Ring;
  direction: Point;
}

/** Metres between the top step and the edge of the floor to which it leads. */
const REACH = 0.35;
/** Metres that one needs to walk through. */
const NARROWEST = 0.5;
/** A piece of this length beside the way would be a post. */
const SHORTEST = 0.2;

export function stairHeads(stairs: readonly Stair[], elevation: number): StairHead[] {
  return stairs.flatMap(({ steps }) => {
    const [last, before] = steps.toSorted((a, b) => b.elevation + b.height - a.elevation - a.height);
    if (!before || Math.abs(last.elevation + last.height - elevation) > 0.02) return [];
    const direction = norm(sub(polygonCentroid(last.polygon), polygonCentroid(before.polygon)));
    return [{ step: last.polygon, direction }];
  });
}

/** What remains of a railing where stairs lead through it. */
export const openAtStairs = (path: Point[], heads: readonly StairHead[]): Point[][] =>
  heads.reduce((paths, head) => paths.flatMap((part) => openAt(part, head)), [path]);

function openAt(path: Point[], head: StairHead): Point[][] {
  const parts = [[path[0]]];
  for (const [a, b] of pathSegments({ points: path, closed: false })) {
    const way = wayThrough(a, b, head);
    if (way) {
      parts[parts.length - 1].push(way[0]);
      parts.push([way[1]]);
    }
    parts[parts.length - 1].push(b);
  }
  return parts.filter((part) => part.some((p) => dist(p, part[0]) > SHORTEST));
}

function wayThrough(a: Point, b: Point, { step, direction }: StairHead): [Point, Point] | null {
  const along = norm(sub(b, a));
  // A stair beside a railing doesn't lead through it.
  if (Math.abs(dot(along, direction)) > 0.5) return null;
  const off = step.map((p) => dot(sub(p, a), perp(along)));
  if (Math.min(...off) > REACH || Math.max(...off) < -REACH) return null;
  const places = step.map((p) => dot(sub(p, a), along));
  const from = Math.max(0, Math.min(...places));
  const to = Math.min(dist(a, b), Math.max(...places));
  return to - from < NARROWEST ? null : [add(a, mul(along, from)), add(a, mul(along, to))];
}

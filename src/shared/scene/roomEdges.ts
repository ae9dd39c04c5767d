import type { BimModel, Opening, Space } from "../bim/model";
import { spanOf } from "../bim/openings/openingPlace";
import { roomPolygon } from "../bim/spaces";
import { polygonArea, type Ring } from "../geometry/polygon";
import { distPointSeg, type Segment } from "../geometry/segment";
import { dist, mul, norm, type Point, perp, round, sub } from "../geometry/vector";
import { bearingOf, type Compass, compassOf } from "./compass";

/** One straight side of a room. */
export interface Edge {
  a: Point;
  b: Point;
  /** Metres, 2 decimals. */
  len: number;
  /** Unit normal, out of the room. */
  n: Point;
  /** Where the normal points. */
  orientation: Compass;
}

/** The sides of a ring that are at least so many metres long. */
export function edgesOf(ring: Ring, northAngleDeg: number, shortest: number): Edge[] {
  // The ring's sense tells its outside for every side, also in the notch of an L, which the centroid can't.
  const outwards = polygonArea(ring) < 0 ? 1 : -1;
  const edges: Edge[] = [];
  for (let i = 0; i < ring.length; i++) {
    const a = ring[i];
    const b = ring[(i + 1) % ring.length];
    const length = dist(a, b);
    if (length < shortest) continue;
    const n = mul(perp(norm(sub(b, a))), outwards);
    edges.push({ a, b, len: round(length, 2), n, orientation: compassOf(bearingOf(n[0], n[1], northAngleDeg)) });
  }
  return edges;
}

/** The ends of a wall for someone who stands in the room and faces it: at the left hand, at the right hand. */
export function leftEnd({ a, b, n }: Pick<Edge, "a" | "b" | "n">): { L: Point; R: Point } {
  const left = perp(n);
  const aIsLeft = (a[0] - b[0]) * left[0] + (a[1] - b[1]) * left[1] > 0;
  return aIsLeft ? { L: a, R: b } : { L: b, R: a };
}

export interface RoomEdge extends Edge {
  openings: Opening["kind"][];
}

/** The walls of a room, as notes are placed against them. */
export function roomEdges(space: Space, bim: BimModel, northAngleDeg: number): RoomEdge[] {
  const ring = space.polygon.length >= 3 ? space.polygon : roomPolygon(space);
  const openings = openingsOfStorey(bim, space.storey);
  return edgesOf(ring, northAngleDeg, 0.3).map((edge) => ({ ...edge, openings: openingsIn(edge, openings) }));
}

/** An opening by its stretch of its wall. */
export interface OpenStretch extends Segment {
  kind: Opening["kind"];
}

export function openingsOfStorey(bim: BimModel, storey: number): OpenStretch[] {
  const walls = new Map(bim.walls.filter((wall) => wall.storey === storey).map((wall) => [wall.id, wall]));
  return bim.openings.flatMap((opening) => {
    const wall = walls.get(opening.wallId);
    return wall ? [{ kind: opening.kind, ...spanOf(opening, wall) }] : [];
  });
}

/** Metres from a room's side to the axis of the thickest wall behind it. */
const BEHIND = 0.5;

/** Whose whole stretch lies behind the side. */
export const openingsIn = (side: Edge, openings: readonly OpenStretch[]): Opening["kind"][] =>
  openings.filter(({ a, b }) => [a, b].every((p) => distPointSeg(p, side.a, side.b) <= BEHIND)).map(({ kind }) => kind);

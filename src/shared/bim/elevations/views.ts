import { bearingOf, type Compass, compassOf } from "../../geometry/compass";
import { dot, type Point, sub } from "../../geometry/vector";
import type { BimModel, Wall } from "../model";

/** One of the four sides of a building, seen square to it and without perspective. */
export interface ElevationView {
  /** 0 to 3. */
  index: number;
  /** Where the viewer looks; a unit vector of the plan, as `u`. */
  d: Point;
  /** To the viewer's right. */
  u: Point;
  /** Where the side that is seen faces. */
  compass: Compass;
  label: string;
}

/** A side is feminine in Greek. */
export const COMPASS_EL: Readonly<Record<Compass, string>> = {
  N: "Βόρεια",
  NE: "Βορειοανατολική",
  E: "Ανατολική",
  SE: "Νοτιοανατολική",
  S: "Νότια",
  SW: "Νοτιοδυτική",
  W: "Δυτική",
  NW: "Βορειοδυτική",
};

/** Whether a wall belongs to a side of the building. */
export const isFacadeWall = ({ isExterior, kind }: Wall): boolean => isExterior && kind !== "fence";

/** The direction that most of the facades' length follows or crosses, in [-π/4, π/4]. */
export function dominantAngle({ walls }: Pick<BimModel, "walls">): number {
  let [cos, sin] = [0, 0];
  for (const wall of walls) {
    if (!isFacadeWall(wall)) continue;
    const [x, y] = sub(wall.end, wall.start);
    const [length, angle] = [Math.hypot(x, y), Math.atan2(y, x)];
    // Four times the angle is the same for all four directions of a right-angled house.
    cos += length * Math.cos(4 * angle);
    sin += length * Math.sin(4 * angle);
  }
  return cos === 0 && sin === 0 ? 0 : Math.atan2(sin, cos) / 4;
}

/** Counter-clockwise around the building; the first looks along +y, turned by the walls' direction. */
export function elevationViews(bim: Pick<BimModel, "walls">, northAngleDeg = 0): ElevationView[] {
  const turn = dominantAngle(bim);
  return [0, 1, 2, 3].map((index) => {
    const angle = turn + (index * Math.PI) / 2;
    const d: Point = [-Math.sin(angle), Math.cos(angle)];
    const compass = compassOf(bearingOf(-d[0], -d[1], northAngleDeg));
    return { index, d, u: [d[1], -d[0]], compass, label: `${COMPASS_EL[compass]} όψη` };
  });
}

/**
 * The direction next to north, as an angle like `northAngleDeg`, that looks square at a side of the building. Hardly any
 * plot lies square to north, and nobody builds from views of its corners.
 */
export function squareNorth(bim: Pick<BimModel, "walls">, northAngleDeg: number): number {
  const square = (-dominantAngle(bim) * 180) / Math.PI;
  return square + 90 * Math.round((northAngleDeg - square) / 90);
}

export interface WallInView {
  /** Where its axis lies on the view, the smaller first. */
  u0: number;
  u1: number;
  /** 1 for a wall seen face on, 0 for one seen on its edge. */
  facing: number;
  /** Of its middle: the nearer, the smaller. */
  depth: number;
}

export function wallInView({ start, end }: Pick<Wall, "start" | "end">, { u, d }: ElevationView): WallInView {
  const [a, b] = [dot(start, u), dot(end, u)];
  const length = Math.hypot(end[0] - start[0], end[1] - start[1]);
  return {
    u0: Math.min(a, b),
    u1: Math.max(a, b),
    facing: length > 0 ? Math.abs(b - a) / length : 0,
    depth: (dot(start, d) + dot(end, d)) / 2,
  };
}

import type { Shape } from "three";
import { BitGrid } from "../../../shared/bim/geometry/bitGrid";
import { traceOutlines } from "../../../shared/bim/geometry/outlines";
import { pointInPolygon, polygonArea, type Ring } from "../../../shared/geometry/polygon";
import type { Point } from "../../../shared/geometry/vector";
import { polygonShape } from "../kit/solids";

/** A rectangle of a wall's face: a to b along the wall, z0 to z1 above its base. */
export interface FaceSpan {
  a: number;
  b: number;
  z0: number;
  z1: number;
}

/** Lines closer than this are one. */
const SAME_LINE = 1e-4;

/**
 * What is left of a wall's face between u0 and u1 when openings are cut out of it: one shape for each piece. Openings
 * may overlap; one that reaches an edge of the wall opens it there.
 */
export function wallProfile(u0: number, u1: number, height: number, cuts: readonly FaceSpan[]): Shape[] {
  const xs = lines(
    u0,
    u1,
    cuts.flatMap(({ a, b }) => [a, b]),
  );
  const ys = lines(
    0,
    height,
    cuts.flatMap(({ z0, z1 }) => [z0, z1]),
  );
  const columns = xs.length - 1;
  const rows = ys.length - 1;
  const solid = new BitGrid(columns, rows);
  for (let row = 0; row < rows; row++) {
    const z = (ys[row] + ys[row + 1]) / 2;
    for (let column = 0; column < columns; column++) {
      const u = (xs[column] + xs[column + 1]) / 2;
      if (!cuts.some(({ a, b, z0, z1 }) => u > a && u < b && z > z0 && z < z1)) solid.set(column, row);
    }
  }

  const rings = traceOutlines(solid).map((ring): Ring => ring.map(([x, y]) => [xs[x], ys[y]]));
  const holes = rings.filter((ring) => polygonArea(ring) < 0);
  return rings
    .filter((ring) => polygonArea(ring) > 0)
    .map((ring) =>
      polygonShape(
        ring,
        holes.filter((hole) => pointInPolygon(firstMidpoint(hole), ring)),
      ),
    );
}

/** Pieces may touch in corners, never along an edge. */
const firstMidpoint = ([a, b]: Ring): Point => [(a[0] + b[0]) / 2, (a[1] + b[1]) / 2];

/** The two ends and what lies between them, in order. */
function lines(from: number, to: number, between: readonly number[]): number[] {
  const sorted = [from];
  for (const value of between.toSorted((a, b) => a - b)) {
    if (value - sorted[sorted.length - 1] > SAME_LINE && to - value > SAME_LINE) sorted.push(value);
  }
  return [...sorted, to];
}

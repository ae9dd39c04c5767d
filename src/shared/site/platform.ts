import { distToRing, ringEdges } from "../bim/geometry/ringEdges";
import { unionRings } from "../bim/geometry/ringUnion";
import type { BBox } from "../geometry/box";
import { bboxOfPoints } from "../geometry/box";
import { pointInPolygon, type Ring } from "../geometry/polygon";
import { add, mul, norm, type Point, perp, round, sub } from "../geometry/vector";
import type { Grid } from "./terrainGrid";

/** Of the levelled ground under ±0.00, metres, unless the house tells a lower one. */
export const PLATFORM_LEVEL = -0.15;
/** The width in which the platform runs out into the natural ground. */
const SLOPE_WIDTH = 3;

/** The outline of the ground that is levelled for a building. Notches and yards that the margin fills belong to it. */
export function platformRound(footprint: Ring, margin: number): Ring {
  if (margin <= 0) return footprint;
  const strips = ringEdges(footprint).map(({ a, b }): Ring => {
    const along = mul(norm(sub(b, a)), margin);
    const aside = perp(along);
    const [from, to] = [sub(a, along), add(b, along)];
    return [sub(from, aside), sub(to, aside), add(to, aside), add(from, aside)];
  });
  return unionRings([footprint, ...strips])[0] ?? footprint;
}

/** Heights that are flat on the platform and run from there over a soft slope into the natural ground. */
export function levelled(natural: readonly number[], grid: Grid, platform: Ring, level: number): number[] {
  const heights = [...natural];
  const { minX, minY, maxX, maxY } = bboxOfPoints(platform) as BBox;
  const nodeBefore = (place: number, start: number) => Math.floor((place - start) / grid.cellSize);
  const lastRow = Math.min(grid.rows - 1, nodeBefore(maxY + SLOPE_WIDTH, grid.minY));
  const lastColumn = Math.min(grid.cols - 1, nodeBefore(maxX + SLOPE_WIDTH, grid.minX));
  for (let row = Math.max(0, nodeBefore(minY - SLOPE_WIDTH, grid.minY)); row <= lastRow; row++) {
    for (let col = Math.max(0, nodeBefore(minX - SLOPE_WIDTH, grid.minX)); col <= lastColumn; col++) {
      const p: Point = [grid.minX + col * grid.cellSize, grid.minY + row * grid.cellSize];
      const away = pointInPolygon(p, platform) ? 0 : Math.min(1, distToRing(p, platform) / SLOPE_WIDTH);
      const share = away * away * (3 - 2 * away);
      const node = row * grid.cols + col;
      heights[node] = round(level + (natural[node] - level) * share, 3);
    }
  }
  return heights;
}

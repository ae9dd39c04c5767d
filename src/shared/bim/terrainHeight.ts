import type { Point } from "../geometry/vector";
import type { BimModel, TerrainGrid } from "./model";

const clamp = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value));

/**
 * Height of the ground at a point; whatever stands or is seen outside asks here. Without a survey it is level: at the foot
 * of the steps before the house, else with the ground floor.
 */
export const groundHeight = (
  { site, groundLevel = 0 }: Pick<BimModel, "site" | "groundLevel">,
  [x, y]: Point,
): number => (site?.terrain ? terrainHeightAt(site.terrain, x, y) : groundLevel);

/** Height of the ground at a point; beyond the grid, that of its nearest border. */
export function terrainHeightAt(terrain: TerrainGrid, x: number, y: number): number {
  const { cols, rows, heights } = terrain;
  const column = (x - terrain.minX) / terrain.cellSize;
  const row = (y - terrain.minY) / terrain.cellSize;
  const left = clamp(Math.floor(column), 0, cols - 2);
  const low = clamp(Math.floor(row), 0, rows - 2);
  const u = clamp(column - left, 0, 1);
  const v = clamp(row - low, 0, 1);
  const node = low * cols + left;
  const lowSide = (1 - u) * heights[node] + u * heights[node + 1];
  const highSide = (1 - u) * heights[node + cols] + u * heights[node + cols + 1];
  return (1 - v) * lowSide + v * highSide;
}

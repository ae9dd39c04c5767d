import type { Earthworks, TerrainGrid } from "../bim/model";
import { type BBox, bboxCenter, bboxGrown, bboxOfPoints, bboxOverlap, bboxUnion } from "../geometry/box";
import { cleanRing, polygonCentroid, type Ring } from "../geometry/polygon";
import { type Point, round, sub } from "../geometry/vector";
import { type Ground, groundOf } from "./ground";
import { buildingToSite, siteToBuilding } from "./placement";
import { levelled, PLATFORM_LEVEL, platformRound } from "./platform";
import { type Grid, gridOver } from "./terrainGrid";
import { cutFill } from "./tinIndex";
import type { Placement, SiteData } from "./types";

export interface TerrainOptions {
  /** In building metres. */
  footprint: Ring | null;
  /** The outlines of other buildings on the same ground. */
  beside?: readonly Ring[];
  /** Metres around the footprint that are levelled. */
  flattenMargin: number;
  /** The survey's height of ±0.00; null: a step above the ground under the building. */
  groundLevel: number | null;
  /** Of the earth at the foot of the steps before the house, above ±0.00. */
  footLevel?: number;
  method?: "tin" | "idw";
  /** Metres of ground around everything that is known. */
  margin?: number;
  /** Along the longer side. */
  maxCells?: number;
}

export interface BuiltTerrain {
  terrain: TerrainGrid | null;
  /** The survey's height of ±0.00. */
  datum: number;
  earthworks: Earthworks | null;
  warnings: string[];
}

/** How far the levelled ground lies above the natural one unless the user says otherwise, metres. */
const STEP_UP = 0.15;
/** Higher ground than this on one plot mostly means heights in another unit. */
const STEEPEST = 60;
/** Of a survey that is wider only so much around the house and its plot is kept. */
const REACH = 100;

/** The ground around the building as a grid of heights above ±0.00, levelled where the building stands. */
export function buildTerrain(data: SiteData, placement: Placement, options: TerrainOptions): BuiltTerrain {
  const { footprint, beside = [], flattenMargin, groundLevel, method = "tin", margin = 12, maxCells = 120 } = options;
  const footLevel = Math.min(PLATFORM_LEVEL, options.footLevel ?? 0);
  const ground = groundOf(data, method);
  const outline = footprint && footprint.length >= 3 ? cleanRing(footprint) : null;
  const extent = extentOf(
    ground.hull.map((p) => siteToBuilding(p, placement)),
    (data.boundary ?? []).map((p) => siteToBuilding(p, placement)),
    footprint ?? [],
  );
  if (!extent) return { terrain: null, datum: 0, earthworks: null, warnings: ["Χωρίς δεδομένα εδάφους."] };

  const isFlat = ground.method === "flat";
  const grid = gridOver(extent, { margin, cells: maxCells, hasHouse: outline !== null });
  const middle = outline ? polygonCentroid(outline) : bboxCenter(grid);
  const below = isFlat ? 0 : ground.heightAt(...buildingToSite(middle, placement));
  const datum = groundLevel ?? (isFlat ? 0 : below + STEP_UP - footLevel);
  // Steps that the user's height leaves no room for end in the ground, and no pit is dug for them.
  const level = isFlat ? footLevel : Math.min(PLATFORM_LEVEL, Math.max(footLevel, below + STEP_UP - datum));
  const platform = outline && platformRound(outline, flattenMargin);
  const natural = isFlat
    ? new Array<number>(grid.cols * grid.rows).fill(footLevel - PLATFORM_LEVEL)
    : Array.from(naturalHeights(ground, placement, grid), (z) => round(z - datum, 3));
  const platforms = platform ? [platform, ...beside.map((ring) => platformRound(cleanRing(ring), flattenMargin))] : [];
  const heights = platforms.reduce((before, one) => levelled(before, grid, one, level), natural);
  const [zMin, zMax] = heightRange(ground);

  const terrain: TerrainGrid = {
    minX: round(grid.minX, 3),
    minY: round(grid.minY, 3),
    cellSize: round(grid.cellSize, 3),
    cols: grid.cols,
    rows: grid.rows,
    heights,
    datum: round(datum, 3),
    zMin: round(zMin, 2),
    zMax: round(zMax, 2),
    method: ground.method,
  };
  if (ground.triangles) terrain.triangles = ground.triangles;
  let earthworks: Earthworks | null = null;
  if (platform && !isFlat) {
    terrain.natural = natural;
    const { cut, fill, area } = cutFill(natural, heights, grid.cellSize ** 2);
    earthworks = {
      cut: round(cut, 1),
      fill: round(fill, 1),
      area: round(area, 1),
      platformLevel: round(level, 3),
      platform: platform.map(([x, y]) => [round(x, 3), round(y, 3)]),
    };
  }
  return { terrain, datum, earthworks, warnings: terrainWarnings(ground, method, zMax - zMin) };
}

function terrainWarnings({ samples, method }: Ground, wanted: "tin" | "idw", range: number): string[] {
  const warnings: string[] = [];
  if (wanted === "tin" && method === "idw" && samples.length >= 3)
    warnings.push("Το TIN απέτυχε (συνευθειακά σημεία;) — χρήση IDW.");
  if (range > STEEPEST)
    warnings.push(
      `Μεγάλη υψομετρική διαφορά στο τοπογραφικό (${range.toFixed(0)} m) — έλεγξε τις μονάδες των υψομέτρων.`,
    );
  return warnings;
}

function heightRange({ samples }: Ground): [number, number] {
  let lowest = samples[0]?.z ?? 0;
  let highest = lowest;
  for (const { z } of samples) {
    if (z < lowest) lowest = z;
    if (z > highest) highest = z;
  }
  return [lowest, highest];
}

/** What of a survey matters to a house: some land around it, and its plot. Null without a house: all does. */
export function landAround(footprint: readonly Point[], boundary: readonly Point[]): BBox | null {
  const house = bboxOfPoints(footprint);
  if (!house) return null;
  const near = bboxGrown(house, REACH);
  const plot = bboxOfPoints(boundary);
  return plot && bboxOverlap(plot, near) ? bboxUnion(near, plot) : near;
}

function extentOf(samples: readonly Point[], boundary: readonly Point[], footprint: readonly Point[]): BBox | null {
  const known = bboxOfPoints([...samples, ...boundary, ...footprint]);
  const land = landAround(footprint, boundary);
  return known && land ? bboxOverlap(known, land) : known;
}

/** The last grid of each survey: a rebuilt building mostly stands on the same one. */
const lastGrids = new WeakMap<Ground, { frame: string; heights: Float64Array }>();

/** The survey's heights at the nodes, row by row. */
function naturalHeights(ground: Ground, placement: Placement, grid: Grid): Float64Array {
  const { minX, minY, cellSize, cols, rows } = grid;
  const frame = JSON.stringify([placement.anchor, placement.rotationDeg, minX, minY, cellSize, cols, rows]);
  const last = lastGrids.get(ground);
  if (last?.frame === frame) return last.heights;
  const heights = new Float64Array(cols * rows);
  const [x, y] = buildingToSite([minX, minY], placement);
  // One step along the columns; a step along the rows is the same, turned by a quarter.
  const [dx, dy] = sub(buildingToSite([minX + cellSize, minY], placement), [x, y]);
  for (let row = 0; row < rows; row++) {
    for (let col = 0; col < cols; col++)
      heights[row * cols + col] = ground.heightAt(x + col * dx - row * dy, y + col * dy + row * dx);
  }
  lastGrids.set(ground, { frame, heights });
  return heights;
}

import earcut from "earcut";
import { BufferGeometry, Float32BufferAttribute } from "three";
import { BitGrid } from "../../../shared/bim/geometry/bitGrid";
import { traceOutlines } from "../../../shared/bim/geometry/outlines";
import type { TerrainGrid } from "../../../shared/bim/model";
import { terrainHeightAt } from "../../../shared/bim/terrainHeight";
import type { BBox } from "../../../shared/geometry/box";
import { pointInPolygon, polygonArea, type Ring } from "../../../shared/geometry/polygon";
import { distPointSeg } from "../../../shared/geometry/segment";
import { add, len, mul, norm, type Point, perp, sub } from "../../../shared/geometry/vector";

/** The edge of what is dug out of the ground. */
export interface Rim {
  ring: Ring;
  /** To which the ground is levelled there; without it, it stays as it is. */
  z?: number;
}

/** The surface of the terrain with holes cut out of it. Textures run in metres. */
export function terrainGeometry(terrain: TerrainGrid, holes: readonly Rim[]): BufferGeometry {
  const { cols, rows, heights } = terrain;
  const surface = new Surface();
  for (let node = 0; node < cols * rows; node++) {
    const [x, y] = nodeAt(terrain, node % cols, Math.floor(node / cols));
    surface.addCorner(x, y, heights[node]);
  }

  const cut = cellsAt(terrain, holes);
  for (let row = 0; row < rows - 1; row++) {
    for (let column = 0; column < cols - 1; column++) {
      if (cut.has(column, row)) continue;
      const node = row * cols + column;
      surface.triangles.push(node, node + 1, node + cols + 1, node, node + cols + 1, node + cols);
    }
  }
  if (holes.length > 0) addRims(surface, terrain, cut, holes);
  return surface.geometry();
}

/** So far beyond the survey the ground is taken to be as high as at its border: roads and neighbours stand there. */
const BELT = 30;

/** How far the land round a terrain reaches: to the horizon that was asked for, and well beyond the survey. */
export function farGroundExtent(terrain: TerrainGrid, horizon: BBox): BBox {
  const [minX, minY] = nodeAt(terrain, 0, 0);
  const [maxX, maxY] = nodeAt(terrain, terrain.cols - 1, terrain.rows - 1);
  return {
    minX: Math.min(horizon.minX, minX - 2 * BELT),
    minY: Math.min(horizon.minY, minY - 2 * BELT),
    maxX: Math.max(horizon.maxX, maxX + 2 * BELT),
    maxY: Math.max(horizon.maxY, maxY + 2 * BELT),
  };
}

/** The land round the terrain: it leaves its border without a step and reaches the height z at the horizon. */
export function farGroundGeometry(terrain: TerrainGrid, horizon: BBox, z: number): BufferGeometry {
  const { cols, rows, heights } = terrain;
  const [minX, minY] = nodeAt(terrain, 0, 0);
  const [maxX, maxY] = nodeAt(terrain, cols - 1, rows - 1);
  const width = maxX - minX + 2 * BELT;
  const depth = maxY - minY + 2 * BELT;
  const far = farGroundExtent(terrain, horizon);

  const surface = new Surface();
  const spokes = borderNodes(terrain).flatMap((node) => outwardFrom(node, cols, rows).map((out) => ({ node, out })));
  for (const [i, { node, out }] of spokes.entries()) {
    const height = heights[node[1] * cols + node[0]];
    const [x, y] = nodeAt(terrain, ...node);
    const belt = add([x, y], mul(out, BELT));
    surface.addCorner(x, y, height);
    surface.addCorner(...belt, height);
    surface.addCorner(
      far.minX + ((belt[0] - minX + BELT) / width) * (far.maxX - far.minX),
      far.minY + ((belt[1] - minY + BELT) / depth) * (far.maxY - far.minY),
      z,
    );
    const here = 3 * i;
    const next = 3 * ((i + 1) % spokes.length);
    for (const ring of [0, 1]) {
      surface.triangles.push(here + ring, here + ring + 1, next + ring + 1);
      surface.triangles.push(here + ring, next + ring + 1, next + ring);
    }
  }
  return surface.geometry();
}

/** Straight out of the grid; out of a corner also along both its sides, counter-clockwise. */
function outwardFrom([column, row]: Point, cols: number, rows: number): Point[] {
  const x = column === 0 ? -1 : column === cols - 1 ? 1 : 0;
  const y = row === 0 ? -1 : row === rows - 1 ? 1 : 0;
  if (x === 0 || y === 0) return [[x, y]];
  const along: Point = [x, 0];
  const up: Point = [0, y];
  return x === y ? [along, [x, y], up] : [up, [x, y], along];
}

/** Corners and triangles that are still being collected. */
class Surface {
  readonly positions: number[] = [];
  readonly triangles: number[] = [];

  addCorner(x: number, y: number, z: number): number {
    return this.positions.push(x, y, z) / 3 - 1;
  }

  geometry(): BufferGeometry {
    const geometry = new BufferGeometry();
    const uv = this.positions.filter((_, i) => i % 3 < 2);
    geometry.setAttribute("position", new Float32BufferAttribute(this.positions, 3));
    geometry.setAttribute("uv", new Float32BufferAttribute(uv, 2));
    geometry.setIndex(this.triangles);
    geometry.computeVertexNormals();
    return geometry;
  }
}

const nodeAt = ({ minX, minY, cellSize }: TerrainGrid, column: number, row: number): Point => [
  minX + column * cellSize,
  minY + row * cellSize,
];

/** The nodes round the grid, counter-clockwise. */
const borderNodes = ({ cols, rows }: TerrainGrid): Point[] =>
  alongOutline([
    [0, 0],
    [cols - 1, 0],
    [cols - 1, rows - 1],
    [0, rows - 1],
  ]).map(({ node }) => node);

/** Between a hole and the cells that stay whole. */
const CLEARANCE = 0.01;

/** The cells that the holes touch, and perhaps a few beside them. */
function cellsAt(terrain: TerrainGrid, holes: readonly Rim[]): BitGrid {
  const { cellSize, cols, rows } = terrain;
  const cells = new BitGrid(cols - 1, rows - 1);
  const reach = cellSize * Math.SQRT1_2 + CLEARANCE;
  for (const { ring } of holes) {
    for (let row = 0; row < rows - 1; row++) {
      for (let column = 0; column < cols - 1; column++) {
        const middle = nodeAt(terrain, column + 0.5, row + 0.5);
        const isNear = ring.some((a, i) => distPointSeg(middle, a, ring[(i + 1) % ring.length]) < reach);
        if (isNear || pointInPolygon(middle, ring)) cells.set(column, row);
      }
    }
  }
  return cells;
}

/** Fills the cut cells up to the rims of the holes. */
function addRims(surface: Surface, terrain: TerrainGrid, cut: BitGrid, holes: readonly Rim[]): void {
  const outlines = traceOutlines(cut);
  for (const area of outlines.filter((ring) => polygonArea(ring) > 0)) {
    const corners: number[] = [];
    const flat: number[] = [];
    const holeStarts: number[] = [];
    const use = (corner: number, [x, y]: Point) => {
      corners.push(corner);
      flat.push(x, y);
    };
    const addNodes = (outline: Ring) => {
      for (const { node, hollowed } of alongOutline(outline)) {
        use(node[1] * terrain.cols + node[0], nodeAt(terrain, ...hollowed));
      }
    };

    addNodes(area);
    for (const island of outlines.filter((ring) => polygonArea(ring) < 0 && pointInPolygon(ring[0], area))) {
      holeStarts.push(corners.length);
      addNodes(island);
    }
    const place = area.map((node) => nodeAt(terrain, ...node));
    // What reaches out of the survey has no ground round it there.
    for (const { ring, z } of holes.filter((hole) => hole.ring.every((p) => pointInPolygon(p, place)))) {
      holeStarts.push(corners.length);
      for (const [x, y] of ring) use(surface.addCorner(x, y, z ?? terrainHeightAt(terrain, x, y)), [x, y]);
    }
    surface.triangles.push(...earcut(flat, holeStarts).map((i) => corners[i]));
  }
}

/**
 * All nodes that an outline of cells passes. The triangulator may leave out corners that lie in line, but the cells
 * next door have theirs there: `hollowed` moves them a hair into the area, so that none is.
 */
function alongOutline(outline: Ring): { node: Point; hollowed: Point }[] {
  return outline.flatMap((corner, i) => {
    const run = sub(outline[(i + 1) % outline.length], corner);
    const steps = len(run);
    const along = norm(run);
    return Array.from({ length: steps }, (_, k) => {
      const node = add(corner, mul(along, k));
      return { node, hollowed: add(node, mul(perp(along), (0.001 * k * (steps - k)) / steps ** 2)) };
    });
  });
}

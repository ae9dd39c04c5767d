import earcut from "earcut";
import { BufferGeometry, Float32BufferAttribute } from "three";
import type { Terrain } from "../../../shared/bim/model";
import { terrainHeightAt } from "../../../shared/bim/terrainHeight";
import { type BBox, bboxOfPoints } from "../../../shared/geometry/box";
import { pointInPolygon, type Ring } from "../../../shared/geometry/polygon";
import type { Point } from "../../../shared/geometry/vector";

/** The surface of the terrain with the pools cut out of it. Textures run in metres. */
export function terrainGeometry(terrain: Terrain, pools: readonly Ring[]): BufferGeometry {
  const { cols, rows, heights } = terrain;
  const surface = new Surface();
  for (let node = 0; node < cols * rows; node++) {
    const [x, y] = nodeAt(terrain, node % cols, Math.floor(node / cols));
    surface.addCorner(x, y, heights[node]);
  }

  const blocks = poolBlocks(terrain, pools);
  for (let row = 0; row < rows - 1; row++) {
    for (let column = 0; column < cols - 1; column++) {
      if (blocks.some((b) => column >= b.left && column < b.right && row >= b.low && row < b.high)) continue;
      const node = row * cols + column;
      surface.triangles.push(node, node + 1, node + cols + 1, node, node + cols + 1, node + cols);
    }
  }
  for (const block of blocks) addCutBlock(surface, terrain, block);
  return surface.geometry();
}

/** The land round the terrain: it leaves the terrain's border smoothly and reaches the height z at the outer box. */
export function farGroundGeometry(terrain: Terrain, outer: BBox, z: number): BufferGeometry {
  const { cols, rows, heights } = terrain;
  const surface = new Surface();
  const border = borderNodes({ left: 0, low: 0, right: cols - 1, high: rows - 1 });
  for (const [i, [column, row]] of border.entries()) {
    const [x, y] = nodeAt(terrain, column, row);
    surface.addCorner(x, y, heights[row * cols + column]);
    const across = column / (cols - 1);
    const up = row / (rows - 1);
    surface.addCorner(outer.minX + across * (outer.maxX - outer.minX), outer.minY + up * (outer.maxY - outer.minY), z);
    const next = (i + 1) % border.length;
    surface.triangles.push(2 * i, 2 * i + 1, 2 * next + 1, 2 * i, 2 * next + 1, 2 * next);
  }
  return surface.geometry();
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

const nodeAt = ({ minX, minY, cellSize }: Terrain, column: number, row: number): Point => [
  minX + column * cellSize,
  minY + row * cellSize,
];

/** Cells of the grid, by the nodes at their border. */
interface Block {
  left: number;
  low: number;
  right: number;
  high: number;
}

/** The nodes round a block, counter-clockwise. */
function borderNodes({ left, low, right, high }: Block): Point[] {
  const nodes: Point[] = [];
  for (let column = left; column < right; column++) nodes.push([column, low]);
  for (let row = low; row < high; row++) nodes.push([right, row]);
  for (let column = right; column > left; column--) nodes.push([column, high]);
  for (let row = high; row > low; row--) nodes.push([left, row]);
  return nodes;
}

/** Kept between a pool and the border of its cells. */
const CLEARANCE = 0.01;

/** The cells that each pool touches; pools that share cells share a block. */
function poolBlocks(terrain: Terrain, pools: readonly Ring[]): (Block & { pools: Ring[] })[] {
  const { minX, minY, cellSize, cols, rows } = terrain;
  const blocks: (Block & { pools: Ring[] })[] = [];
  for (const pool of pools) {
    const box = bboxOfPoints(pool);
    if (!box || pool.length < 3) continue;
    const node = (distance: number, last: number) => Math.min(last, Math.max(0, distance / cellSize));
    let block = {
      left: Math.floor(node(box.minX - CLEARANCE - minX, cols - 1)),
      low: Math.floor(node(box.minY - CLEARANCE - minY, rows - 1)),
      right: Math.ceil(node(box.maxX + CLEARANCE - minX, cols - 1)),
      high: Math.ceil(node(box.maxY + CLEARANCE - minY, rows - 1)),
      pools: [pool],
    };
    // Beyond the survey there is nothing to cut.
    if (block.left >= block.right || block.low >= block.high) continue;
    for (let other = overlapping(blocks, block); other; other = overlapping(blocks, block)) {
      blocks.splice(blocks.indexOf(other), 1);
      block = {
        left: Math.min(block.left, other.left),
        low: Math.min(block.low, other.low),
        right: Math.max(block.right, other.right),
        high: Math.max(block.high, other.high),
        pools: [...block.pools, ...other.pools],
      };
    }
    blocks.push(block);
  }
  return blocks;
}

const overlapping = <B extends Block>(blocks: readonly B[], block: Block): B | undefined =>
  blocks.find((b) => b.left < block.right && block.left < b.right && b.low < block.high && block.low < b.high);

/** Fills a block up to the rims of its pools. The nodes between them keep their height. */
function addCutBlock(surface: Surface, terrain: Terrain, block: Block & { pools: Ring[] }): void {
  const corners: number[] = [];
  const flat: number[] = [];
  const holeStarts: number[] = [];
  const add = (corner: number, [x, y]: Point) => {
    corners.push(corner);
    flat.push(x, y);
  };

  const low = nodeAt(terrain, block.left, block.low);
  const high = nodeAt(terrain, block.right, block.high);
  for (const node of borderNodes(block)) {
    add(node[1] * terrain.cols + node[0], bulged(nodeAt(terrain, ...node), low, high));
  }
  for (const pool of block.pools) {
    holeStarts.push(corners.length);
    for (const corner of pool) {
      // A pool that reaches out of the survey ends at its border.
      const [x, y] = corner.map((value, axis) =>
        Math.min(high[axis] - CLEARANCE / 2, Math.max(low[axis] + CLEARANCE / 2, value)),
      );
      add(surface.addCorner(x, y, terrainHeightAt(terrain, x, y)), [x, y]);
    }
  }
  for (let row = block.low + 1; row < block.high; row++) {
    for (let column = block.left + 1; column < block.right; column++) {
      const place = nodeAt(terrain, column, row);
      if (block.pools.some((pool) => pointInPolygon(place, pool))) continue;
      // To the triangulator a hole of one point is a corner inside the area.
      holeStarts.push(corners.length);
      add(row * terrain.cols + column, place);
    }
  }
  surface.triangles.push(...earcut(flat, holeStarts).map((i) => corners[i]));
}

/** The triangulator drops corners that lie in line, but the cells next door have theirs there: a border that bulges a little keeps them. */
function bulged([x, y]: Point, low: Point, high: Point): Point {
  const across = (2 * (x - low[0])) / (high[0] - low[0]) - 1;
  const up = (2 * (y - low[1])) / (high[1] - low[1]) - 1;
  return [x + 0.001 * across * (1 - up * up), y + 0.001 * up * (1 - across * across)];
}

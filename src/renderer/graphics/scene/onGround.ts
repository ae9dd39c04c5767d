import { BoxGeometry, BufferGeometry, Float32BufferAttribute } from "three";
import { groundStoreyIndex } from "../../../shared/bim/groundStorey";
import type { BimModel, Column } from "../../../shared/bim/model";
import { slabCovers } from "../../../shared/bim/spaces";
import { groundHeight } from "../../../shared/bim/terrainHeight";
import { add, dist, dot, len, mul, norm, type Point, perp, sub } from "../../../shared/geometry/vector";

/** Height of the ground at a point of the drawing. */
export type GroundHeight = (x: number, y: number) => number;

export const groundHeightOf =
  (bim: Pick<BimModel, "site" | "groundLevel">): GroundHeight =>
  (x, y) =>
    groundHeight(bim, [x, y]);

/** Where a post ends below: beside all floors it stands on the ground, also where a survey has that lower. */
export function footAt(p: Point, { storey, elevation }: Pick<Column, "storey" | "elevation">, bim: BimModel): number {
  if (!bim.site?.terrain || storey !== groundStoreyIndex(bim)) return elevation;
  const isOnFloor = bim.slabs.some((slab) => slab.storey === storey && slabCovers(slab, p));
  return isOnFloor ? elevation : Math.min(elevation, groundHeight(bim, p));
}

/** Of a road, clear of the ground below it. */
const LIFT = 0.03;
/** Short enough for a road to stay above the ground where its slope changes. */
const STEP = 0.75;
/** A wall may be coarser. */
const WALL_STEP = 2.5;
/** Shorter pieces of a line have no direction of their own. */
const LEAST_PIECE = 0.05;

/** The surface of a road along a line, lying on the ground; null for a line without length. */
export function roadGeometry(line: readonly Point[], width: number, heightAt: GroundHeight): BufferGeometry | null {
  const path = line.filter((p, i) => i === 0 || dist(p, line[i - 1]) >= LEAST_PIECE);
  if (path.length < 2) return null;
  const sections = path.map((p, i) => {
    const half = mul(acrossAt(path, i), width / 2);
    return { left: add(p, half), right: sub(p, half) };
  });

  const columns = Math.ceil(width / STEP);
  const positions: number[] = [];
  const addSection = (left: Point, right: Point) => {
    for (let k = 0; k <= columns; k++) {
      const [x, y] = between(left, right, k / columns);
      positions.push(x, y, heightAt(x, y) + LIFT);
    }
  };
  addSection(sections[0].left, sections[0].right);
  for (let i = 1; i < path.length; i++) {
    const steps = Math.ceil(dist(path[i - 1], path[i]) / STEP);
    for (let step = 1; step <= steps; step++) {
      const share = step / steps;
      addSection(
        between(sections[i - 1].left, sections[i].left, share),
        between(sections[i - 1].right, sections[i].right, share),
      );
    }
  }

  const triangles: number[] = [];
  const rows = positions.length / 3 / (columns + 1) - 1;
  for (let row = 0; row < rows; row++) {
    for (let k = 0; k < columns; k++) {
      const left = row * (columns + 1) + k;
      const ahead = left + columns + 1;
      triangles.push(left, left + 1, ahead + 1, left, ahead + 1, ahead);
    }
  }
  const geometry = new BufferGeometry();
  geometry.setAttribute("position", new Float32BufferAttribute(positions, 3));
  geometry.setIndex(triangles);
  geometry.computeVertexNormals();
  return geometry;
}

const between = (a: Point, b: Point, share: number): Point => [
  a[0] + (b[0] - a[0]) * share,
  a[1] + (b[1] - a[1]) * share,
];

/** To the left of a path; in a bend so long that the edges of the road run on without a gap. */
function acrossAt(path: readonly Point[], i: number): Point {
  const before = perp(norm(sub(path[i], path[Math.max(0, i - 1)])));
  const after = perp(norm(sub(path[Math.min(path.length - 1, i + 1)], path[i])));
  if (len(before) === 0) return after;
  if (len(after) === 0) return before;
  const middle = norm(add(before, after));
  return mul(middle, 1 / Math.max(0.5, dot(middle, after)));
}

/** A low wall from a to b whose top follows the ground, `height` above it and `depth` in it. */
export function groundWallGeometry(
  a: Point,
  b: Point,
  thickness: number,
  { height, depth }: { height: number; depth: number },
  heightAt: GroundHeight,
): BufferGeometry {
  const length = dist(a, b);
  const wall = new BoxGeometry(length, thickness, height + depth, Math.ceil(length / WALL_STEP), 1, 1);
  wall.translate(length / 2, 0, (height - depth) / 2);
  const position = wall.getAttribute("position");
  const uv = wall.getAttribute("uv");
  for (let i = 0; i < position.count; i++) {
    const [along, aside, up] = [position.getX(i), position.getY(i), position.getZ(i)];
    // Metres along the wall, and across it on its top.
    uv.setXY(i, along, aside + up);
    const [x, y] = between(a, b, along / length);
    position.setZ(i, up + heightAt(x, y));
  }
  wall.rotateZ(Math.atan2(b[1] - a[1], b[0] - a[0]));
  wall.translate(a[0], a[1], 0);
  wall.computeVertexNormals();
  return wall;
}

import { type BufferGeometry, PlaneGeometry } from "three";
import type { BimModel } from "../../../shared/bim/model";
import { terrainHeightAt } from "../../../shared/bim/terrainHeight";
import { dist, type Point } from "../../../shared/geometry/vector";

/** Height of the ground at a point of the drawing. */
export type GroundHeight = (x: number, y: number) => number;

export function groundHeightOf({ site }: Pick<BimModel, "site">): GroundHeight {
  const terrain = site?.terrain;
  return terrain ? (x, y) => terrainHeightAt(terrain, x, y) : () => 0;
}

/** Clear of the ground below it. */
const LIFT = 0.03;
/** Short enough to follow the terrain. */
const STEP = 2.5;

/** The surface of a road from a to b that lies on the ground. */
export function groundStrip(a: Point, b: Point, width: number, heightAt: GroundHeight): BufferGeometry {
  const length = dist(a, b);
  const strip = new PlaneGeometry(length, width, Math.ceil(length / STEP), Math.ceil(width / STEP));
  strip.rotateZ(Math.atan2(b[1] - a[1], b[0] - a[0]));
  strip.translate((a[0] + b[0]) / 2, (a[1] + b[1]) / 2, 0);
  const position = strip.getAttribute("position");
  for (let i = 0; i < position.count; i++) {
    position.setZ(i, heightAt(position.getX(i), position.getY(i)) + LIFT);
  }
  strip.computeVertexNormals();
  return strip;
}

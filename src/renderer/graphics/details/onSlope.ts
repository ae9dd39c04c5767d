import type { Mesh } from "three";
import type { Roof } from "../../../shared/bim/model";
import { pointInPolygon, polygonArea } from "../../../shared/geometry/polygon";
import type { Point } from "../../../shared/geometry/vector";

type HeightAt = (x: number, y: number) => number;

/** The plane of the roof over a place, also beyond its edges; null where there is none. */
export function slopeAt(place: Point, { faces }: Pick<Roof, "faces">): HeightAt | null {
  const over = faces.filter((corners) => {
    const ring = corners.map(([x, y]): Point => [x, y]);
    return Math.abs(polygonArea(ring)) > 0.01 && pointInPolygon(place, ring);
  });
  // The roofs of two wings run into each other.
  const [highest = null] = over.map(planeOf).sort((a, b) => b(...place) - a(...place));
  return highest;
}

function planeOf([[x0, y0, z0], [x1, y1, z1], [x2, y2, z2]]: Roof["faces"][number]): HeightAt {
  const area = (x1 - x0) * (y2 - y0) - (x2 - x0) * (y1 - y0);
  const alongX = ((z1 - z0) * (y2 - y0) - (z2 - z0) * (y1 - y0)) / area;
  const alongY = ((z2 - z0) * (x1 - x0) - (z1 - z0) * (x2 - x0)) / area;
  return (x, y) => z0 + alongX * (x - x0) + alongY * (y - y0);
}

/** Lays a level part onto a slope; its sides stay upright. */
export function layOn(mesh: Mesh, heightAt: HeightAt): Mesh {
  const { geometry } = mesh;
  const position = geometry.getAttribute("position");
  for (let i = 0; i < position.count; i++) {
    position.setZ(i, position.getZ(i) + heightAt(position.getX(i), position.getY(i)));
  }
  geometry.computeVertexNormals();
  return mesh;
}

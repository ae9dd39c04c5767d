import type { Mesh } from "three";
import type { Roof } from "../../../shared/bim/model";
import { pointInPolygon, polygonArea, type Ring } from "../../../shared/geometry/polygon";
import type { Point } from "../../../shared/geometry/vector";

type HeightAt = (x: number, y: number) => number;

export interface Slope {
  /** Of the roof's plane, also beyond its edges. */
  heightAt: HeightAt;
  /** On the plan. */
  outline: Ring;
}

/** The slope of the roof over a place; null where there is none. */
export function slopeAt(place: Point, { faces }: Pick<Roof, "faces">): Slope | null {
  const over = faces.flatMap((corners): Slope[] => {
    const outline = corners.map(([x, y]): Point => [x, y]);
    const isOver = Math.abs(polygonArea(outline)) > 0.01 && pointInPolygon(place, outline);
    return isOver ? [{ heightAt: planeOf(corners), outline }] : [];
  });
  // The roofs of two wings run into each other.
  const [highest = null] = over.sort((a, b) => b.heightAt(...place) - a.heightAt(...place));
  return highest;
}

function planeOf([[x0, y0, z0], [x1, y1, z1], [x2, y2, z2]]: Roof["faces"][number]): HeightAt {
  const area = (x1 - x0) * (y2 - y0) - (x2 - x0) * (y1 - y0);
  const alongX = ((z1 - z0) * (y2 - y0) - (z2 - z0) * (y1 - y0)) / area;
  const alongY = ((z2 - z0) * (x1 - x0) - (z1 - z0) * (x2 - x0)) / area;
  return (x, y) => z0 + alongX * (x - x0) + alongY * (y - y0);
}

/** Lays a level part onto a slope; its sides stay upright. */
export function layOn(mesh: Mesh, { heightAt }: Slope): Mesh {
  const { geometry } = mesh;
  const position = geometry.getAttribute("position");
  for (let i = 0; i < position.count; i++) {
    position.setZ(i, position.getZ(i) + heightAt(position.getX(i), position.getY(i)));
  }
  geometry.computeVertexNormals();
  return mesh;
}

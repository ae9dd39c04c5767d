import type { DxfEntity } from "../../shared/dxf/model";
import { distPointSeg } from "../../shared/geometry/segment";
import { dist, type Point } from "../../shared/geometry/vector";

/** From a point to a segment. */
export const distToSeg = distPointSeg;

/** The layer of the entity nearest to the point, if one is nearer than `reach` (drawing units). */
export function pickLayer(entities: readonly DxfEntity[], point: Point, reach: number): string | null {
  let layer: string | null = null;
  let nearest = reach;
  for (const entity of entities) {
    const distance = distanceTo(entity, point);
    if (distance >= nearest) continue;
    nearest = distance;
    layer = entity.layer;
  }
  return layer;
}

function distanceTo(entity: DxfEntity, point: Point): number {
  switch (entity.kind) {
    case "line":
      return distToSeg(point, entity.a, entity.b);
    case "polyline": {
      const { points, closed } = entity;
      let nearest = Number.POSITIVE_INFINITY;
      for (let i = 1; i < points.length; i++) nearest = Math.min(nearest, distToSeg(point, points[i - 1], points[i]));
      return closed && points.length > 2
        ? Math.min(nearest, distToSeg(point, points[points.length - 1], points[0]))
        : nearest;
    }
    case "arc":
    case "circle":
      return Math.abs(dist(point, entity.center) - entity.radius);
    case "text":
    case "insert":
      return dist(point, entity.position);
    default:
      return Number.POSITIVE_INFINITY;
  }
}

import { isPlace } from "../../checks";
import type { DxfEntity, PolylineEntity } from "../../dxf/model";
import { arcPoints, bulgePolyline } from "../../geometry/curve";
import type { Ring } from "../../geometry/polygon";
import { dist, type Point, rotate } from "../../geometry/vector";
import type { PlanPath, PlanSegment } from "./types";

/** From a drawing's units into model metres. */
export type PointMap = (p: Readonly<Point>) => Point;

/** How a floor's drawing lies in the model. */
export interface PlanTransform {
  /** Metres per drawing unit. */
  scale: number;
  /** Metres. */
  offset: Point;
  rotationDeg: number;
  /** What the drawing is turned about, in drawing units. */
  center: Point;
}

export function makePointMap({ scale, offset, rotationDeg, center }: PlanTransform): PointMap {
  const angle = (rotationDeg * Math.PI) / 180;
  if (Math.abs(angle) <= 1e-9) return ([x, y]) => [scale * x + offset[0], scale * y + offset[1]];
  return ([x, y]) => {
    const [turnedX, turnedY] = rotate([x - center[0], y - center[1]], angle);
    return [scale * (center[0] + turnedX) + offset[0], scale * (center[1] + turnedY) + offset[1]];
  };
}

/** The entity as straight pieces. */
export function entityToSegments(entity: DxfEntity, map: PointMap): PlanSegment[] {
  switch (entity.kind) {
    case "line":
    case "arc":
    case "circle":
      return chain(entity, entityToPoints(entity, map), false);
    case "polyline":
      return chain(entity, entityToPoints(entity, map), entity.closed);
    case "hatch":
      return entity.loops.flatMap((loop) => chain(entity, loop.map(map), true));
    default:
      return [];
  }
}

/** Metres, also of a house that is read in the wrong unit: what is longer ends at a damaged number. */
const LONGEST = 1e6;

function chain(entity: DxfEntity, points: readonly Point[], closed: boolean): PlanSegment[] {
  const segments: PlanSegment[] = [];
  const ends = closed && points.length > 2 ? points.length : points.length - 1;
  for (let i = 0; i < ends; i++) {
    const a = points[i];
    const b = points[(i + 1) % points.length];
    const length = dist(a, b);
    if (length <= 1e-6 || length >= LONGEST || !isPlace(a) || !isPlace(b)) continue;
    const segment: PlanSegment = { a, b, ids: [entity.id], layer: entity.layer };
    if (entity.dashed === true) segment.dashed = true;
    segments.push(segment);
  }
  return segments;
}

export function entityToPoints(entity: DxfEntity, map: PointMap): Point[] {
  switch (entity.kind) {
    case "line":
      return [map(entity.a), map(entity.b)];
    case "polyline":
      return bulgePolyline(entity.points, entity.bulges, entity.closed).map(map);
    case "hatch":
      return entity.loops.flat().map(map);
    case "arc":
      return arcPoints(entity.center, entity.radius, entity.startAngle, entity.endAngle, 12).map(map);
    case "circle":
      return arcPoints(entity.center, entity.radius, 0, 2 * Math.PI, 16).map(map);
    case "text":
      return [map(entity.position)];
    default:
      return [];
  }
}

export function entityClosedPolys(entity: DxfEntity, map: PointMap): Ring[] {
  switch (entity.kind) {
    case "polyline": {
      const ring = closedOutline(entity);
      return ring ? [ring.map(map)] : [];
    }
    case "hatch":
      return entity.loops.map((loop) => loop.map(map));
    case "circle":
      return [
        arcPoints(entity.center, entity.radius, 0, 2 * Math.PI, 24)
          .slice(0, -1)
          .map(map),
      ];
    default:
      return [];
  }
}

/** Many outlines are drawn as open polylines that end where they began. */
function closedOutline({ points, bulges, closed }: PolylineEntity): Ring | null {
  if (closed) return points.length >= 3 ? bulgePolyline(points, bulges, true) : null;
  if (points.length < 4 || dist(points[0], points[points.length - 1]) > 1e-6) return null;
  return bulgePolyline(points.slice(0, -1), bulges, true);
}

export function entityOpenPath(entity: DxfEntity, map: PointMap): Omit<PlanPath, "ids"> | null {
  switch (entity.kind) {
    case "line":
    case "arc":
      return { points: entityToPoints(entity, map), closed: false };
    case "polyline":
      return { points: entityToPoints(entity, map), closed: entity.closed };
    default:
      return null;
  }
}

/*
 * Finds which layer lies under a point by going once through the entities. A cheap test against
 * flat, precomputed boxes rejects most far ones before `distanceTo` measures exactly. Both share
 * the shrinking limit `nearest`, so each hit makes the search stricter for what follows.
 */
import type { DxfEntity } from "../../shared/dxf/model";
import { distPointSeg } from "../../shared/geometry/segment";
import { dist, type Point } from "../../shared/geometry/vector";
import { perRecord } from "../../shared/perRecord";

export const distToSeg = distPointSeg;

/** The layer of the entity nearest to the point, if one is nearer than `reach` (drawing units). */
export function pickLayer(
  entities: readonly DxfEntity[],
  point: Point,
  reach: number,
  hidden: ReadonlySet<string> = new Set(),
): string | null {
  // The boxes lie in the order of the entities, so `i` and `k = 4 * i` must advance together.
  const boxes = boxesOf(entities);
  const [x, y] = point;
  let layer: string | null = null;
  let nearest = reach;
  for (let i = 0, k = 0; i < entities.length; i++, k += 4) {
    // Also false for what has no box.
    const isNear =
      x > boxes[k] - nearest && y > boxes[k + 1] - nearest && x < boxes[k + 2] + nearest && y < boxes[k + 3] + nearest;
    if (!isNear || hidden.has(entities[i].layer)) continue;
    const distance = distanceTo(entities[i], point);
    // An equal distance doesn't replace the earlier hit, so of two lines in the same place the
    // first one listed wins.
    if (distance >= nearest) continue;
    nearest = distance;
    layer = entities[i].layer;
  }
  return layer;
}

function distanceTo(entity: DxfEntity, point: Point): number {
  switch (entity.kind) {
    case "line":
      return distToSeg(point, entity.a, entity.b);
    case "polyline": {
      const { points, closed } = entity;
      // Four corners become five points and thus four measured sides. With two points the way back
      // would be the same segment again.
      const ends = closed && points.length > 2 ? [...points, points[0]] : points;
      let nearest = Number.POSITIVE_INFINITY;
      for (let i = 1; i < ends.length; i++) nearest = Math.min(nearest, distToSeg(point, ends[i - 1], ends[i]));
      return nearest;
    }
    case "arc":
    case "circle":
      return Math.abs(dist(point, entity.center) - entity.radius);
    case "text":
    case "insert":
      return dist(point, entity.position);
    default:
      // Infinity is never below `nearest`, so such a kind can't be picked.
      return Number.POSITIVE_INFINITY;
  }
}

/** Four numbers an entity: the pointer asks at its every move. */
const boxesOf = perRecord((entities: readonly DxfEntity[]) => {
  // NaN stands for "no box". Kinds that the switch leaves out keep it and fail the comparisons in
  // `pickLayer`.
  const boxes = new Float64Array(4 * entities.length).fill(Number.NaN);
  for (let i = 0, k = 0; i < entities.length; i++, k += 4) {
    const entity = entities[i];
    switch (entity.kind) {
      case "line":
        include(boxes, k, entity.a);
        include(boxes, k, entity.b);
        break;
      case "polyline":
        for (const point of entity.points) include(boxes, k, point);
        break;
      case "arc":
      case "circle":
        include(boxes, k, entity.center, entity.radius);
        break;
      case "text":
      case "insert":
        include(boxes, k, entity.position);
    }
  }
  return boxes;
});

/**
 * Widens the box at `k`, kept as least x, least y, greatest x, greatest y. A new box for centre
 * [500, 50] and reach 40 becomes 460, 10, 540, 90.
 */
function include(boxes: Float64Array, k: number, [x, y]: Readonly<Point>, reach = 0): void {
  // Nothing is less than what isn't there yet.
  if (!(x - reach >= boxes[k])) boxes[k] = x - reach;
  if (!(y - reach >= boxes[k + 1])) boxes[k + 1] = y - reach;
  if (!(x + reach <= boxes[k + 2])) boxes[k + 2] = x + reach;
  if (!(y + reach <= boxes[k + 3])) boxes[k + 3] = y + reach;
}

import { distToRing } from "../../../shared/bim/geometry/ringEdges";
import type { BimModel, Space } from "../../../shared/bim/model";
import { bboxOfPoints } from "../../../shared/geometry/box";
import { pointInPolygon } from "../../../shared/geometry/polygon";
import { add, dist, mul, type Point } from "../../../shared/geometry/vector";
import { perRecord } from "../../../shared/perRecord";

/** Square metres that one lamp lights well. */
const FOR_EACH = 25;
const MOST = 6;

/** Metres between the places that are tried, and from each of them to the next wall. */
const STEP = 0.5;
const FROM_WALL = 0.4;

const ROUNDS = 4;

/**
 * Where the lamps of a room hang: in its middle, or in the middles of its parts where it is large, as an open plan is. A
 * lamp over a stair would hang in its steps.
 */
export const lampPlaces = perRecord((room: Space, { stairs }: BimModel): Point[] => {
  const steps = stairs.filter(({ storey }) => storey === room.storey).flatMap((stair) => stair.steps);
  const isFree = (p: Point) =>
    pointInPolygon(p, room.polygon) && !steps.some(({ polygon }) => pointInPolygon(p, polygon));
  const count = Math.min(MOST, Math.max(1, Math.round(room.area / FOR_EACH)));
  if (count === 1 && isFree(room.centroid)) return [room.centroid];
  const free = placesIn(room).filter(isFree);
  if (free.length === 0) return [room.centroid];

  // Each begins as far as can be from the others, and moves to the middle of what is nearest to it.
  let lamps = [nearest(free, room.centroid)];
  while (lamps.length < count) {
    const far = free.map((p) => dist(p, nearest(lamps, p)));
    lamps.push(free[far.indexOf(Math.max(...far))]);
  }
  for (let round = 0; round < ROUNDS; round++) {
    lamps = lamps.map((lamp) => {
      const own = free.filter((p) => nearest(lamps, p) === lamp);
      const middle = mul(own.reduce(add, [0, 0]), 1 / own.length);
      return nearest(free, middle);
    });
  }
  return lamps;
});

function placesIn({ polygon }: Space): Point[] {
  const box = bboxOfPoints(polygon);
  const places: Point[] = [];
  if (!box) return places;
  for (let x = box.minX + STEP; x < box.maxX; x += STEP) {
    for (let y = box.minY + STEP; y < box.maxY; y += STEP) {
      if (distToRing([x, y], polygon) > FROM_WALL) places.push([x, y]);
    }
  }
  return places;
}

const nearest = (places: readonly Point[], p: Point): Point =>
  places.reduce((best, place) => (dist(place, p) < dist(best, p) ? place : best));

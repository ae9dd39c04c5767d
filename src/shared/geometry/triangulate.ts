import earcut from "earcut";

/**
 * Fills a polygon with counter-clockwise triangles over its own points, however its rings run. `coordinates` holds x
 * and y of the outer ring and then of each hole, `holeStarts` the number of points before each hole. A polygon without
 * area gives few triangles or none.
 */
export function triangulate(coordinates: readonly number[], holeStarts?: readonly number[], dimension = 2): number[] {
  if (goesRound(coordinates, dimension)) return [];
  const triangles = earcut(coordinates, holeStarts, dimension);
  for (let i = 0; i < triangles.length; i += 3) {
    const a = dimension * triangles[i];
    const b = dimension * triangles[i + 1];
    const c = dimension * triangles[i + 2];
    const [ax, ay] = [coordinates[a], coordinates[a + 1]];
    const turn = (coordinates[b] - ax) * (coordinates[c + 1] - ay) - (coordinates[b + 1] - ay) * (coordinates[c] - ax);
    if (turn < 0) [triangles[i + 1], triangles[i + 2]] = [triangles[i + 2], triangles[i + 1]];
  }
  return triangles;
}

/** A ring comes back to a corner where it leads to a hole, or touches itself. More often only damaged ones do. */
const MOST_VISITS = 3;
const FEW = 100;

/** Whether a ring runs through the same few corners again and again: clipping its ears would take for ever. */
function goesRound(coordinates: readonly number[], dimension: number): boolean {
  const count = coordinates.length / dimension;
  if (count < FEW) return false;
  const places = new Set<string>();
  for (let i = 0; i < coordinates.length; i += dimension) places.add(`${coordinates[i]} ${coordinates[i + 1]}`);
  return count > MOST_VISITS * places.size;
}

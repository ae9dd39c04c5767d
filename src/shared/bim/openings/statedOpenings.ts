import type { KnownPlan } from "../plan/types";
import { distToWall, midpoint, stretchOn } from "../walls/measures";
import type { WallAxis } from "../walls/wallAxis";
import { WallIndex } from "../walls/wallIndex";
import type { PlacedOpening } from "./placeOpenings";

/** Metres from a wall to the ends of its opening: a short wall may end before it. */
const OFF_WALL = 0.5;

/** Openings that were stated by their ends, each exactly there; one whose wall isn't there has no place. */
export function statedOpenings(openings: KnownPlan["openings"], walls: readonly WallAxis[]): PlacedOpening[] {
  const index = new WallIndex(walls);
  return openings.flatMap(({ kind, a, b }): PlacedOpening[] => {
    const awayFrom = (wall: number) => Math.max(distToWall(a, walls[wall]), distToWall(b, walls[wall]));
    const [wallIndex] = index.placesNear(OFF_WALL, a, b).sort((p, q) => awayFrom(p) - awayFrom(q));
    if (wallIndex === undefined || awayFrom(wallIndex) > OFF_WALL) return [];
    const [from, to] = stretchOn(walls[wallIndex], { start: a, end: b });
    return [{ kind, wallIndex, offset: from, width: to - from, center: midpoint(a, b), sourceIds: [] }];
  });
}

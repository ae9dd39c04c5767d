import { distPointSeg } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { DoorArc, OpeningCluster, PlanSegment } from "../plan/types";
import { along, offsetsFrom, wallDirection, wallLength } from "../walls/measures";
import type { WallAxis } from "../walls/wallAxis";
import { spanOf } from "./openingPlace";
import type { PlacedOpening } from "./placeOpenings";

/** Metres: from the door of a toilet or a closet on. */
const NARROWEST = 0.5;
const WIDEST = 1.3;
/** A hinge or a tip stands this far beside its wall's face at most. */
const BESIDE = 0.12;
const AT_JAMB = 0.08;
/** A wall drawn as a single line is crossed by ticks, however thick it is taken for. */
const SHORTEST_TICK = 0.08;
/** Of an opening that was found already. */
const NEAR_HINGE = 0.3;

/**
 * Doors that are only an arc before a wall whose faces run on. A line across the wall marks the jamb; the other jamb is
 * often the corner, where the arc touches two walls.
 */
export function doorsInWalls(
  walls: readonly WallAxis[],
  swings: readonly DoorArc[],
  drawn: readonly PlanSegment[],
  placed: readonly PlacedOpening[],
): OpeningCluster[] {
  const known = placed.map((opening) => spanOf(opening, walls[opening.wallIndex]));
  const isServed = (hinge: Point) => known.some(({ a, b }) => distPointSeg(hinge, a, b) < NEAR_HINGE);
  const wallsNear = findByPlace(walls, ({ start, end }) => boxOfLine(start, end));
  const linesNear = findByPlace(drawn, ({ a, b }) => boxOfLine(a, b));
  return swings.flatMap((swing): OpeningCluster[] => {
    const { center, radius, ends, id } = swing;
    if (!ends || radius < NARROWEST || radius > WIDEST || isServed(center)) return [];
    const closed = ends.flatMap((tip) =>
      wallsNear(boxOfLine(center, tip), 0.4).flatMap((wall) => {
        const reach = wall.thickness / 2 + BESIDE;
        if (offsetsFrom(wall, { start: center, end: tip }).some((aside) => Math.abs(aside) > reach)) return [];
        const direction = wallDirection(wall);
        const at = (p: Point) => (p[0] - wall.start[0]) * direction[0] + (p[1] - wall.start[1]) * direction[1];
        const [from, to] = [at(center), at(tip)].sort((p, q) => p - q);
        if (from < -reach || to > wallLength(wall) + reach || to - from < 0.9 * radius) return [];
        const points = [from, to].map((t) => along(wall.start, direction, t));
        const jambs = points.filter((p) =>
          linesNear(boxOfLine(p), AT_JAMB).some((line) => crosses(line, p, wall)),
        ).length;
        return jambs > 0 ? [{ points, jambs }] : [];
      }),
    );
    const best = closed.sort((p, q) => q.jambs - p.jambs).at(0);
    if (!best) return [];
    const [a, b] = best.points;
    return [
      { kind: "door", points: [a, b], arcRadii: [radius], segLengths: [dist(a, b)], sourceIds: [id], jambs: [a, b] },
    ];
  });
}

/** Whether a line runs across the wall at a place of its axis. */
function crosses({ a, b }: PlanSegment, place: Point, wall: WallAxis): boolean {
  const length = dist(a, b);
  if (length < Math.min(0.7 * wall.thickness, SHORTEST_TICK) || length > 2 * wall.thickness + 0.05) return false;
  const [ux, uy] = wallDirection(wall);
  const offset = (p: Point) => (p[0] - place[0]) * ux + (p[1] - place[1]) * uy;
  return Math.abs(offset(a)) < AT_JAMB && Math.abs(offset(b)) < AT_JAMB;
}

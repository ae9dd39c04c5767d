import type { BBox } from "../../geometry/box";
import { cross, dist, dot, type Point, sub } from "../../geometry/vector";
import { boxOfLine } from "../geometry/boxIndex";
import type { PlanSegment } from "../plan/types";
import { along, type Stretch, wallDirection } from "../walls/measures";
import type { WallAxis } from "../walls/wallAxis";

/** Metres. */
const NARROWEST = 0.55;
const WIDEST = 1.3;
/** From the jamb to the hinge. */
const AT_JAMB = 0.1;

/**
 * Doorways whose door is drawn half open, without a swing or with a bit of one: between two jambs, with a leaf that is
 * hinged at one of them and leans over the way to the other. `jambs` are places along the wall, in ascending order.
 */
export function stretchesWithLeaves(
  wall: WallAxis,
  jambs: readonly number[],
  linesNear: (area: BBox, reach: number) => readonly PlanSegment[],
): Stretch[] {
  const half = wall.thickness / 2;
  const direction = wallDirection(wall);
  const place = (p: Point) => dot(sub(p, wall.start), direction);
  const aside = (p: Point) => Math.abs(cross(direction, sub(p, wall.start)));
  return jambs.slice(1).flatMap((to, i): Stretch[] => {
    const from = jambs[i];
    const width = to - from;
    if (width < NARROWEST || width > WIDEST) return [];
    const isHinge = (p: Point) =>
      aside(p) < half + AT_JAMB && [from, to].some((jamb) => Math.abs(place(p) - jamb) < AT_JAMB);
    const isLeaf = ({ a, b }: PlanSegment) => {
      const length = dist(a, b);
      if (length < 0.85 * width || length > 1.1 * width || isHinge(a) === isHinge(b)) return false;
      // What stands square to a wall may as well be another wall, or a cupboard.
      const tip = isHinge(a) ? b : a;
      const leans = place(tip) > from + 0.1 * width && place(tip) < to - 0.1 * width;
      return leans && aside(tip) > half + 0.2 * width;
    };
    const [start, end] = [from, to].map((t) => along(wall.start, direction, t));
    return linesNear(boxOfLine(start, end), half + AT_JAMB).some(isLeaf) ? [[from, to]] : [];
  });
}

import { pointInPolygon, type Ring } from "../../geometry/polygon";
import { angleDiff, type Segment, segAngle } from "../../geometry/segment";
import { perp } from "../../geometry/vector";
import { boxOfLine, type Finder } from "../geometry/boxIndex";
import { segSegIntersect } from "../geometry/planarFaces";
import { along, midpoint, wallAngle, wallDirection } from "../walls/measures";
import type { WallAxis } from "../walls/wallAxis";
import { spanOf } from "./openingPlace";
import type { PlacedOpening } from "./placeOpenings";

/** Metres before the wall. Beyond a porch the steps lead to another door. */
const DEEPEST_LANDING = 1.5;
const FARTHEST = 3;
/** Metres. */
const NARROWEST = 0.22;
const WIDEST = 0.4;
const SAME_STEP = 0.02;

/** The openings with those as doors to which steps lead up from outside, however much they look like windows. */
export function withDoorsAtSteps(
  openings: readonly PlacedOpening[],
  walls: readonly WallAxis[],
  rooms: readonly { polygon: Ring }[],
  linesNear: Finder<Segment>,
): PlacedOpening[] {
  const hasSteps = (opening: PlacedOpening) => {
    const wall = walls[opening.wallIndex];
    const { a, b } = spanOf(opening, wall);
    return [-1, 1].some((side) => {
      const aside = perp(wallDirection(wall));
      const [from, to] = [wall.thickness / 2 + 0.1, FARTHEST].map((away) => along(midpoint(a, b), aside, side * away));
      if (rooms.some(({ polygon }) => pointInPolygon(from, polygon))) return false;
      const edges = linesNear(boxOfLine(from, to))
        .filter((line) => angleDiff(segAngle(line), wallAngle(wall)) < 0.05)
        .flatMap((line) => segSegIntersect(from, to, line.a, line.b) ?? [])
        .filter(({ t, u }) => t > 0 && t < 1 && u > 0 && u < 1)
        .map(({ t }) => t * (FARTHEST - wall.thickness / 2 - 0.1))
        .sort((p, q) => p - q);
      const depths = edges.slice(1).map((edge, i) => edge - edges[i]);
      return depths.some(
        (depth, i) =>
          edges[i] < DEEPEST_LANDING &&
          depth > NARROWEST &&
          depth < WIDEST &&
          Math.abs(depth - depths[i + 1]) < SAME_STEP,
      );
    });
  };
  return openings.map((opening) =>
    opening.kind === "window" && hasSteps(opening) ? { ...opening, kind: "door" } : opening,
  );
}

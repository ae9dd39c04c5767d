import { cleanRing, type Ring } from "../../geometry/polygon";
import { angleDiff, lineIntersect, segAngle } from "../../geometry/segment";
import { dist, norm, type Point, sub } from "../../geometry/vector";
import { isNear, midpoint, wallAngle } from "../walls/measures";
import type { WallAxis } from "../walls/wallAxis";
import { simplifyRing } from "./simplifyRing";

/** An edge of the ring, moved from its wall's axis to its face. */
interface FaceLine {
  a: Point;
  b: Point;
  thickness: number;
}

/**
 * Moves a counter-clockwise ring from the axes of its walls to their faces, each edge by half its own wall: inside to
 * the clear outline of a room, outside to the outline of the building. Edges without a wall take `otherThickness`.
 */
export function faceRing(
  axisRing: Ring,
  walls: readonly WallAxis[],
  otherThickness: number,
  side: "inside" | "outside",
): Ring {
  const corners = cleanRing(axisRing, SHORTEST_EDGE);
  const lines = corners.map((a, i) => faceLine(a, corners[(i + 1) % corners.length], walls, otherThickness, side));
  return simplifyRing(cleanRing(lines.flatMap((line, i) => cornerBetween(lines[(i || lines.length) - 1], line))));
}

/** Metres. What is shorter is left by walls that meet a little beside each other. */
const SHORTEST_EDGE = 0.05;

function faceLine(
  a: Point,
  b: Point,
  walls: readonly WallAxis[],
  otherThickness: number,
  side: "inside" | "outside",
): FaceLine {
  const middle = midpoint(a, b);
  const angle = segAngle({ a, b });
  const along = walls.filter((wall) => isNear(middle, wall, 0.05) && angleDiff(angle, wallAngle(wall)) < 0.1);
  const thickness = along.reduce((thickest, wall) => Math.max(thickest, wall.thickness), 0) || otherThickness;
  // The inside lies on the left.
  const [x, y] = norm(sub(b, a));
  const shift = side === "inside" ? thickness / 2 : -thickness / 2;
  const moved = ([px, py]: Point): Point => [px - y * shift, py + x * shift];
  return { a: moved(a), b: moved(b), thickness };
}

/** Where two faces meet; where a wall goes on with another thickness, both ends of the step. */
function cornerBetween(before: FaceLine, after: FaceLine): Point[] {
  const goesOn = angleDiff(segAngle(before), segAngle(after)) < 0.01;
  const corner = goesOn ? null : lineIntersect(before.a, before.b, after.a, after.b);
  // The faces of a very acute corner, or of two thicknesses nearly in line, meet far away.
  const reach = 4 * Math.max(before.thickness, after.thickness);
  return corner && dist(corner, after.a) <= reach ? [corner] : [before.b, after.a];
}

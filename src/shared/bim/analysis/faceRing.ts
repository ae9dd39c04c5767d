import { cleanRing, type Ring } from "../../geometry/polygon";
import { angleDiff, lineIntersect, projParam, type Segment, segAngle } from "../../geometry/segment";
import { dist, norm, type Point, sub } from "../../geometry/vector";
import {
  along,
  isNear,
  midpoint,
  offsetsFrom,
  onLineOf,
  stretchOn,
  wallAngle,
  wallLength,
  widestOffset,
} from "../walls/measures";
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
  const lines = corners.flatMap((a, i): FaceLine[] => {
    const b = corners[(i + 1) % corners.length];
    const wall = thickestAlong(a, b, walls);
    // Walls whose axes hardly miss each other share a node of the ring, which is off the line of one of them.
    if (wall) return [faceLine(onLineOf(wall, a), onLineOf(wall, b), wall.thickness, side)];
    return dist(a, b) > LONGEST_LINK ? [faceLine(a, b, otherThickness, side)] : [];
  });
  const faces = lines.flatMap((line, i) => cornerBetween(lines[(i || lines.length) - 1], line));
  // Of two corners a hair apart, each alone looks like a point on a straight line.
  return simplifyRing(cleanRing(faces, 0.001));
}

/** Metres. What is shorter is left by walls that meet a little beside each other. */
const SHORTEST_EDGE = 0.05;

/** Metres. A short edge without a wall only leads from one wall to the next, in the solid where they meet. */
const LONGEST_LINK = 0.6;

/** The other way: from the clear outline of a room out to the axes of its walls. Edges without a wall stay. */
export function axisRing(clearRing: Ring, walls: readonly WallAxis[]): Ring {
  const corners = cleanRing(clearRing, 0.001);
  const lines = corners.map((a, i): FaceLine => {
    const b = corners[(i + 1) % corners.length];
    const wall = wallBehind(a, b, walls);
    return wall ? { a: onLineOf(wall, a), b: onLineOf(wall, b), thickness: wall.thickness } : { a, b, thickness: 0 };
  });
  return simplifyRing(
    cleanRing(
      lines.flatMap((line, i) => cornerBetween(lines[(i || lines.length) - 1], line)),
      0.001,
    ),
  );
}

/** The parapets on the edge of a slab, one for each of its sides and at most as thick as the wall below. */
export function edgeWalls(outline: Ring, walls: readonly WallAxis[], thickness: number): WallAxis[] {
  const sides = outline.map((a, i) => ({ a, b: outline[(i + 1) % outline.length] }));
  const turns = (side: Segment, next: Segment) => angleDiff(segAngle(side), segAngle(next)) > Math.PI / 4;
  const lines = sides
    // Past a small step the next one goes on beside the last.
    .filter(
      (side, i) =>
        dist(side.a, side.b) > thickness ||
        !turns(side, sides[(i || sides.length) - 1]) ||
        !turns(side, sides[(i + 1) % sides.length]),
    )
    .map(({ a, b }) => faceLine(a, b, Math.min(wallBehind(a, b, walls)?.thickness ?? thickness, thickness), "inside"));
  const corners = lines.map((line, i) => cornerBetween(lines[(i || lines.length) - 1], line));
  return lines.map((line, i) => {
    const next = (i + 1) % lines.length;
    const reach = (corner: number, other: FaceLine) => (corners[corner].length > 1 ? 0 : other.thickness / 2);
    return {
      start: corners[i][corners[i].length - 1],
      end: corners[next][0],
      thickness: line.thickness,
      ids: [],
      partition: false,
      startExt: reach(i, lines[(i || lines.length) - 1]),
      endExt: reach(next, lines[next]),
    };
  });
}

/** The wall whose face an edge runs along for the longest way, at least half of it. */
function wallBehind(a: Point, b: Point, walls: readonly WallAxis[]): WallAxis | null {
  const edge = { start: a, end: b };
  const length = dist(a, b);
  const angle = segAngle({ a, b });
  let best: WallAxis | null = null;
  let longest = length / 2;
  for (const wall of walls) {
    if (angleDiff(angle, wallAngle(wall)) > 0.03) continue;
    if (offsetsFrom(wall, edge).some((offset) => Math.abs(Math.abs(offset) - wall.thickness / 2) > MAX_OFFSET))
      continue;
    const [from, to] = stretchOn(wall, edge);
    const common = Math.min(to, wallLength(wall) + wall.endExt) - Math.max(from, -wall.startExt);
    if (common <= longest) continue;
    best = wall;
    longest = common;
  }
  return best;
}

function faceLine(a: Point, b: Point, thickness: number, side: "inside" | "outside"): FaceLine {
  // The inside lies on the left.
  const [x, y] = norm(sub(b, a));
  const shift = side === "inside" ? thickness / 2 : -thickness / 2;
  const moved = ([px, py]: Point): Point => [px - y * shift, py + x * shift];
  return { a: moved(a), b: moved(b), thickness };
}

function thickestAlong(a: Point, b: Point, walls: readonly WallAxis[]): WallAxis | null {
  let thickest: WallAxis | null = null;
  for (const wall of walls) {
    if (wall.thickness > (thickest?.thickness ?? 0) && runsOn(wall, a, b)) thickest = wall;
  }
  return thickest;
}

/** Metres by which an edge may miss the axis that it was taken from. */
const MAX_OFFSET = 0.05;

const runsOn = (wall: WallAxis, a: Point, b: Point): boolean =>
  isNear(midpoint(a, b), wall, MAX_OFFSET) &&
  widestOffset(wall, { start: a, end: b }) <= MAX_OFFSET &&
  angleDiff(segAngle({ a, b }), wallAngle(wall)) < Math.PI / 4;

/** Where two faces meet; where a wall goes on with another thickness, both ends of the step. */
function cornerBetween(before: FaceLine, after: FaceLine): Point[] {
  const goesOn = angleDiff(segAngle(before), segAngle(after)) < 0.01;
  const corner = goesOn ? null : lineIntersect(before.a, before.b, after.a, after.b);
  // The faces of a very acute corner, or of two thicknesses nearly in line, meet far away.
  const reach = 4 * Math.max(before.thickness, after.thickness);
  if (corner && dist(corner, after.a) <= reach) return [corner];
  const step = goesOn
    ? along(before.a, norm(sub(before.b, before.a)), projParam(before.a, before.b, after.a))
    : before.b;
  return [step, after.a];
}

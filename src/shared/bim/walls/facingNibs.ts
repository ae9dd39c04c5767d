/*
 * Finds pairs of short wall stubs in the plan's lines and adds a thin wall with a gap across the
 * passage between them. Stubs are first read from the lines alone, then kept only if a known wall
 * stands at their foot. Each is compared with those after it, and a pair is closed when the middle
 * of the passage is empty. The results go into new arrays, while the index keeps to the walls
 * passed in.
 */
import { pointInPolygon } from "../../geometry/polygon";
import { cross, dist, dot, norm, type Point, sub } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { PlanSegment } from "../plan/types";
import type { WallGap } from "./bridgeGaps";
import { along, isNear, midpoint } from "./measures";
import { type WallAxis, wallPolygon } from "./wallAxis";
import { WallIndex } from "./wallIndex";

/** Metres. */
const [THINNEST, THICKEST] = [0.06, 0.4];
/** Wider passages between nibs are arches, and part no rooms. */
const [NARROWEST, WIDEST] = [0.55, 1.05];
const LONGEST_NIB = 0.3;
const TOUCH = 0.01;
const ALIKE = 0.02;

/** The end of a nib, and how far it stands out of the wall behind. */
interface Nib {
  a: Point;
  b: Point;
  /**
   * Unit vector at right angles to the face from `a` to `b`, pointing into the passage.
   */
  outward: Point;
  length: number;
}

/**
 * Closes the doorways between two nibs that stand out of walls on either side and face each other: too short for walls,
 * they are there for nothing but a door's frame.
 */
export function bridgeNibs(
  { walls, gaps }: { walls: WallAxis[]; gaps: WallGap[] },
  lines: readonly PlanSegment[],
): { walls: WallAxis[]; gaps: WallGap[] } {
  const linesNear = findByPlace(lines, ({ a, b }) => boxOfLine(a, b));
  const index = new WallIndex(walls);
  const isAtWall = ({ a, b, outward, length }: Nib) => {
    // The foot is the face's middle moved back by the nib's length, where the wall behind should
    // be.
    const foot = along(midpoint(a, b), outward, -length);
    return index.near(index.thickest, foot).some((wall) => isNear(foot, wall, (wall.thickness + dist(a, b)) / 2));
  };
  const nibs = nibsAmong(lines).filter(isAtWall);
  const nibsNear = findByPlace(nibs, ({ a, b }) => boxOfLine(a, b));
  // A line within about 0.18 m of the middle, or a wall over it, means that something else stands
  // in the passage.
  const isFree = (p: Point) =>
    linesNear(boxOfLine(p), NARROWEST / 3).length === 0 &&
    !index.near(index.thickest, p).some((wall) => pointInPolygon(p, wallPolygon(wall)));
  const added = { walls: [...walls], gaps: [...gaps] };
  nibs.forEach((nib, place) => {
    const from = midpoint(nib.a, nib.b);
    // Only nibs later in the list count, so a pair isn't closed twice. The two must face each
    // other within about 2.5 degrees, with faces equally wide and in line to 2 cm.
    const facing = nibsNear(boxOfLine(from), WIDEST).find((other) => {
      const way = sub(midpoint(other.a, other.b), from);
      const width = dot(way, nib.outward);
      return (
        nibs.indexOf(other) > place &&
        dot(nib.outward, other.outward) < -0.999 &&
        width > NARROWEST &&
        width < WIDEST &&
        Math.abs(cross(nib.outward, way)) < ALIKE &&
        Math.abs(dist(nib.a, nib.b) - dist(other.a, other.b)) < ALIKE
      );
    });
    const to = facing && midpoint(facing.a, facing.b);
    if (!to || !isFree(midpoint(from, to))) return;
    const width = dist(from, to);
    // Goes before the wall is added, as the present count is that wall's index. The wall starts at
    // the first nib's foot: nibs of 0.1 and 0.15 m around a 0.9 m passage give a wall of 1.15 m
    // with its gap at 0.1.
    added.gaps.push({ wallIndex: added.walls.length, offset: nib.length, width, center: midpoint(from, to) });
    added.walls.push({
      start: along(from, nib.outward, -nib.length),
      end: along(to, facing.outward, -facing.length),
      thickness: dist(nib.a, nib.b),
      ids: [],
      partition: false,
      startExt: 0,
      endExt: 0,
    });
  });
  return added;
}

/** Short lines from whose ends two others run back to a wall. */
function nibsAmong(lines: readonly PlanSegment[]): Nib[] {
  const short = lines.filter(({ a, b }) => dist(a, b) < THICKEST);
  const near = findByPlace(short, ({ a, b }) => boxOfLine(a, b));
  const linesFrom = (p: Point, own: PlanSegment) =>
    near(boxOfLine(p), TOUCH).flatMap((line) => {
      if (line === own) return [];
      if (dist(line.a, p) < TOUCH) return [sub(line.b, p)];
      return dist(line.b, p) < TOUCH ? [sub(line.a, p)] : [];
    });
  return short.flatMap((end) => {
    const width = dist(end.a, end.b);
    if (width < THINNEST) return [];
    // A line doesn't tell which side is open, so both normals are tried.
    const [u, v] = norm(sub(end.b, end.a));
    return [
      [v, -u],
      [-v, u],
    ].flatMap(([x, y]): Nib[] => {
      const outward: Point = [x, y];
      // For either end of the face, the longest line running straight back from it; 0 when there
      // is none.
      const lengths = [end.a, end.b].map((p) =>
        Math.max(
          0,
          ...linesFrom(p, end).map((line) => (Math.abs(cross(line, outward)) < TOUCH ? -dot(line, outward) : 0)),
        ),
      );
      // Both sides must run back: with 0.12 and 0.2 m the nib is 0.12 long, with one side missing
      // it is 0 and drops out.
      const length = Math.min(...lengths);
      return length > TOUCH && length < LONGEST_NIB ? [{ ...end, outward, length }] : [];
    });
  });
}

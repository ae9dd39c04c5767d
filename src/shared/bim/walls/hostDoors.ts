import { angleDiff, lineSignedDist, projParam, type Segment, segAngle } from "../../geometry/segment";
import { dist, dot, mul, norm, type Point, perp, sub } from "../../geometry/vector";
import type { ClosedDoor } from "../plan/types";
import type { WallGap } from "./bridgeGaps";
import { along, isNear, midpoint, onLineOf, wallAngle, wallDirection, wallLength } from "./measures";
import type { WallAxis } from "./wallAxis";
import { WallIndex } from "./wallIndex";

/** Gives a wall to each door that stands in none: from jamb to jamb, all of it opening. */
export function hostDoors(
  input: readonly WallAxis[],
  inputGaps: readonly WallGap[],
  doors: readonly ClosedDoor[],
  isSolid: (p: Point) => boolean,
): { walls: WallAxis[]; gaps: WallGap[]; added: number } {
  const index = new WallIndex(input);
  const walls = [...input];
  const gaps = [...inputGaps];
  for (const door of doors) {
    const middle = midpoint(door.a, door.b);
    const around = index.near(0.6 + index.thickest, door.a, door.b);
    const { a, b } = squareTo(around, door);
    const angle = segAngle({ a, b });
    const parallel = around.filter((wall) => angleDiff(wallAngle(wall), angle) < 0.25);
    if (parallel.some((wall) => isNear(middle, wall, wall.thickness / 2 + 0.25))) continue;
    const u = norm(sub(b, a));
    // The wall that the door continues tells its line and its thickness.
    const next = parallel
      .filter(
        (wall) =>
          Math.abs(lineSignedDist(wall.start, wall.end, middle)) <= wall.thickness / 2 + 0.25 &&
          wallLength(wall) > 0.15,
      )
      .sort((p, q) => gapTo(p, a, b) - gapTo(q, a, b))[0];
    const jamb =
      next && gapTo(next, a, b) < 0.5
        ? null
        : (jambAt(along(a, u, -0.05), u, isSolid) ?? jambAt(along(b, u, 0.05), u, isSolid));
    const shift = jamb?.offset ?? 0;
    const thickness = next && !jamb ? next.thickness : (jamb?.thickness ?? 0.1);
    const onAxis = (p: Point) => (next && !jamb ? onLineOf(next, p) : along(p, perp(u), shift));
    const [from, to] = [onAxis(a), onAxis(b)];
    // A little into the jambs, so that the corner joins find the walls there.
    const wall: WallAxis = {
      start: along(from, u, -0.04),
      end: along(to, u, 0.04),
      thickness,
      ids: [],
      partition: thickness <= 0.13,
      startExt: 0,
      endExt: 0,
    };
    gaps.push({ wallIndex: walls.length, offset: 0.04, width: dist(from, to), center: midpoint(from, to) });
    walls.push(wall);
    index.add(wall);
  }
  return { walls, gaps, added: walls.length - input.length };
}

/** Radians. */
const SLANTED = 0.2;

/** The hinge may stand at one face of the wall and the tip at the other: the door itself is square to the walls around. */
function squareTo(walls: readonly WallAxis[], { a, b }: Segment): Segment {
  const u = norm(sub(b, a));
  const [nearest] = walls
    .flatMap((wall) => {
      const direction = wallDirection(wall);
      return [direction, perp(direction)];
    })
    .map((direction): Point => (dot(direction, u) < 0 ? mul(direction, -1) : direction))
    .sort((p, q) => dot(q, u) - dot(p, u));
  if (!nearest || dot(nearest, u) < Math.cos(SLANTED)) return { a, b };
  const half = dist(a, b) / 2;
  const middle = midpoint(a, b);
  return { a: along(middle, nearest, -half), b: along(middle, nearest, half) };
}

function gapTo(wall: WallAxis, a: Point, b: Point): number {
  const p = projParam(wall.start, wall.end, a);
  const q = projParam(wall.start, wall.end, b);
  return Math.max(0, Math.min(p, q) - wallLength(wall), -Math.max(p, q));
}

/** Where the wall's body lies across its end. */
function jambAt(p: Point, u: Point, isSolid: (p: Point) => boolean): { offset: number; thickness: number } | null {
  const side = perp(u);
  const at = (t: number) => isSolid(along(p, side, t));
  const start = [0, 0.03, -0.03, 0.06, -0.06, 0.1, -0.1].find(at);
  if (start === undefined) return null;
  let low = start;
  let high = start;
  while (low > -0.45 && at(low - 0.01)) low -= 0.01;
  while (high < 0.45 && at(high + 0.01)) high += 0.01;
  const thickness = high - low;
  return thickness < 0.04 || thickness > 0.4 ? null : { offset: (low + high) / 2, thickness };
}

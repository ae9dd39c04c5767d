import { boxOfLine } from "../../../shared/bim/geometry/boxIndex";
import type { BimModel, Wall } from "../../../shared/bim/model";
import { modelIndex } from "../../../shared/bim/outside/modelIndex";
import { add, cross, dist, dot, len, mul, norm, type Point, perp, sub } from "../../../shared/geometry/vector";

/** Where a wall's two faces end, along its axis from `start`. "plus" is the face on the left of the wall's direction. */
export interface EndFace {
  plus: number;
  minus: number;
  /** The end lies against another wall, where it is never seen. */
  isHidden: boolean;
}

export interface WallEnds {
  start: EndFace;
  end: EndFace;
}

/**
 * The ends of a wall as they are drawn. The solids of a model run into each other to fill its corners; faces in one
 * plane would flicker there, and the fronts of slanted walls would stick out. So two walls meet in a mitre, and one
 * that runs into the side of another stops there.
 */
export function drawnEnds(wall: Wall, bim: BimModel): WallEnds {
  const length = dist(wall.start, wall.end);
  const direction = norm(sub(wall.end, wall.start));
  const start = reachOf(endOf(wall, "start", mul(direction, -1)), bim);
  const end = reachOf(endOf(wall, "end", direction), bim);
  return {
    // What is on the left of somebody walking out of the start is on the wall's right.
    start: { plus: -start.right, minus: -start.left, isHidden: start.isHidden },
    end: { plus: length + end.left, minus: length + end.right, isHidden: end.isHidden },
  };
}

interface WallEnd {
  wall: Wall;
  at: Point;
  /** Out of the wall. */
  outward: Point;
  extension: number;
}

/** How far the faces run beyond the end of the axis, seen by somebody who walks out of the wall. */
interface Reach {
  left: number;
  right: number;
  isHidden: boolean;
}

const endOf = (wall: Wall, side: "start" | "end", outward: Point): WallEnd => ({
  wall,
  at: wall[side],
  outward,
  extension: side === "start" ? wall.startExt : wall.endExt,
});

/** Sine of the flattest corner (8°). */
const LEAST_TURN = 0.14;
/** Heights and planes closer than this are one. */
const SAME = 0.004;

/** Of two walls that meet, so that no gap opens between them. */
const OVERLAP = 0.002;

/** Metres to the solids of all walls that can share a corner. */
const NEIGHBOUR_REACH = 0.5;

function reachOf(end: WallEnd, bim: BimModel): Reach {
  const straight = (reach: number, isHidden: boolean): Reach => ({ left: reach, right: reach, isHidden });
  const { id, storey, thickness } = end.wall;
  const neighbours = modelIndex(bim)
    .wallsNear(storey, boxOfLine(end.at), Math.max(0, end.extension) + thickness + NEIGHBOUR_REACH)
    .filter((other) => other.id !== id);
  if (end.extension <= 0) {
    // Walls of model files reach as far as their solids, often up to the outer face of the facade.
    const facade = end.wall.isExterior
      ? undefined
      : neighbours.find((other) => other.isExterior && runsInto(end, other));
    return facade ? untilFaceOf(facade, end) : straight(end.extension + gapBefore(end, bim) / 2, false);
  }
  // An inner wall ends behind the facade, and leaves a slit in one that ends at its side.
  const crossed =
    neighbours.find((other) => (other.isExterior || !end.wall.isExterior) && runsInto(end, other)) ??
    // Through a slanted facade it would come out with one corner.
    neighbours.find((other) => other.isExterior && !end.wall.isExterior && runsInto({ ...end, extension: 0 }, other));
  if (crossed) return untilFaceOf(crossed, end);
  const corner = neighbours.flatMap((other) => endsAt(end, other));
  const next = corner.find((other) => goesOn(end, other));
  // Walls in line meet half way, and a little farther: where their thickness changes, light would shine through.
  if (next) {
    const apart = sub(next.at, end.at);
    const isCovered = Math.abs(cross(end.outward, apart)) + thickness / 2 < next.wall.thickness / 2 + SAME;
    return straight(dot(apart, end.outward) / 2 + OVERLAP, isCovered);
  }
  const outer = corner.filter((other) => other.wall.isExterior);
  // An inner wall that ends in a corner of the facade.
  if (!end.wall.isExterior && outer.length > 1) return straight(0, true);
  const partners = end.wall.isExterior ? outer : corner;
  return (partners.length === 1 && mitre(end, partners[0])) || straight(end.extension - SAME, false);
}

/** Metres between two walls in line that are no opening. */
const WIDEST_GAP = 0.1;

/** How far a free end is from that of a wall in line with it, and a little more; 0 where none is close. */
function gapBefore(end: WallEnd, bim: BimModel): number {
  const { id, storey, thickness } = end.wall;
  const gaps = modelIndex(bim)
    .wallsNear(storey, boxOfLine(end.at), WIDEST_GAP + thickness)
    .filter((other) => other.id !== id && other.isExterior === end.wall.isExterior)
    .flatMap((other) => levelEnds(end, other))
    .filter((other) => other.extension <= 0 && goesOn(end, other))
    .filter((other) => {
      const aside = Math.abs(cross(end.outward, sub(other.at, end.at)));
      return aside < (thickness + other.wall.thickness) / 2;
    })
    .map((other) => dot(sub(other.at, end.at), end.outward))
    .filter((gap) => gap > 0 && gap < WIDEST_GAP);
  return gaps.length > 0 ? Math.min(...gaps) + 2 * OVERLAP : 0;
}

/** Of the other wall, beyond the one that runs into it. */
const REST = 0.02;

/** Whether the end lies in the side of the other wall, which goes on to both sides. */
function runsInto({ wall, at, outward, extension }: WallEnd, other: Wall): boolean {
  if (other.elevation > wall.elevation + SAME) return false;
  if (other.elevation + other.height < wall.elevation + wall.height - SAME) return false;
  const tip = add(at, mul(outward, extension));
  const half = mul(perp(outward), wall.thickness / 2);
  const axis = sub(other.end, other.start);
  const length = len(axis);
  const direction = norm(axis);
  if (Math.abs(cross(direction, outward)) < LEAST_TURN) return false;
  // Two facades that end in one place make a corner, however far the other would reach.
  const farthest = wall.isExterior ? wall.thickness / 2 + SAME : Number.POSITIVE_INFINITY;
  return [add(tip, half), sub(tip, half)].every((corner) => {
    const offset = sub(corner, other.start);
    const along = dot(offset, direction);
    return (
      Math.abs(cross(direction, offset)) < other.thickness / 2 + SAME &&
      along > REST - Math.min(other.startExt, farthest) &&
      along < length + Math.min(other.endExt, farthest) - REST
    );
  });
}

/** Up to the near face of a wall that is run into, and a little into it, so that no gap opens between them. */
function untilFaceOf(other: Wall, { wall, at, outward }: WallEnd): Reach {
  const left = perp(norm(sub(other.end, other.start)));
  const towards = mul(left, dot(left, outward) > 0 ? -1 : 1);
  const face = add(other.start, mul(towards, other.thickness / 2));
  const reachOn = (side: 1 | -1) => {
    const from = add(at, mul(perp(outward), (side * wall.thickness) / 2));
    return dot(sub(face, from), towards) / dot(outward, towards) + OVERLAP;
  };
  return { left: reachOn(1), right: reachOn(-1), isHidden: true };
}

/** The ends of another wall of the same height that share the corner. */
function endsAt(end: WallEnd, other: Wall): WallEnd[] {
  const reach = (end.wall.thickness + other.thickness) / 4;
  return levelEnds(end, other).filter(({ extension, at }) => extension > 0 && dist(at, end.at) < reach);
}

/** Both ends of another wall, if it stands between the same heights. */
function levelEnds({ wall }: WallEnd, other: Wall): WallEnd[] {
  const isLevel =
    Math.abs(other.elevation - wall.elevation) < SAME &&
    Math.abs(other.elevation + other.height - wall.elevation - wall.height) < SAME;
  if (!isLevel) return [];
  const direction = norm(sub(other.end, other.start));
  return [endOf(other, "start", mul(direction, -1)), endOf(other, "end", direction)];
}

const goesOn = (end: WallEnd, next: WallEnd): boolean =>
  dot(end.outward, next.outward) < 0 && Math.abs(cross(end.outward, next.outward)) < LEAST_TURN;

/** Both faces run on to those of the other wall; null where the corner is too flat or too sharp for that. */
function mitre(end: WallEnd, other: WallEnd): Reach | null {
  const into = mul(other.outward, -1);
  const turn = cross(end.outward, into);
  if (Math.abs(turn) < LEAST_TURN) return null;
  const reachOn = (side: 1 | -1) => {
    const from = add(end.at, mul(perp(end.outward), (side * end.wall.thickness) / 2));
    const to = add(other.at, mul(perp(into), (side * other.wall.thickness) / 2));
    return cross(sub(to, from), into) / turn;
  };
  const reach = { left: reachOn(1), right: reachOn(-1), isHidden: true };
  const longest = 2 * Math.max(end.wall.thickness, other.wall.thickness);
  return Math.max(Math.abs(reach.left), Math.abs(reach.right)) > longest ? null : reach;
}

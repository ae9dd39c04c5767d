import { add, dist, mul, norm, type Point, perp, sub } from "../../geometry/vector";
import { perRecord } from "../../perRecord";
import { boxOfLine } from "../geometry/boxIndex";
import { ringEdges } from "../geometry/ringEdges";
import type { BimModel, Space, Wall } from "../model";
import { slabCovers } from "../spaces";
import { isNear, pointBetween } from "../walls/measures";
import { modelIndex } from "./modelIndex";

/**
 * What an outer wall is at a place: the facade that it is as a whole; a wall between two rooms, as beyond a porch; a
 * facade that looks the other way, where the house jumps to its other side; or the tip that stands out at a corner.
 */
export type Course = "facade" | "between" | "turned" | "tip";

export interface WallStretch {
  /** Along the wall's axis, from its start. */
  from: number;
  to: number;
  course: Course;
}

/** Metres between the places at which a wall is asked. */
const STEP = 0.5;
/** Rooms end at the faces of the walls between them, and these hide the change. */
const PRECISION = 0.004;
/** From a face into the room before it. */
const BESIDE = 0.1;

/** An outer wall divided where its course changes; between `from` and `to`. */
export function wallStretches(
  wall: Wall,
  isLeftOutward: boolean,
  bim: BimModel,
  from: number,
  to: number,
): WallStretch[] {
  if (!wall.isExterior || wall.kind) return [{ from, to, course: "facade" }];
  const ask = (along: number) => courseOf(wall, isLeftOutward, bim, along);
  const isTip = (a: number, b: number) => b - a > PRECISION && ask((a + b) / 2) === "tip";
  const length = dist(wall.start, wall.end);
  const [first, last] = [isTip(from, 0) ? 0 : from, isTip(length, to) ? length : to];
  return [
    ...(first > from ? [{ from, to: first, course: "tip" as const }] : []),
    ...stretchesBetween(first, last, ask),
    ...(last < to ? [{ from: last, to, course: "tip" as const }] : []),
  ];
}

function stretchesBetween(from: number, to: number, ask: (along: number) => Course): WallStretch[] {
  const steps = Math.max(2, Math.ceil((to - from) / STEP));
  const places = Array.from({ length: steps }, (_, i) => from + ((i + 0.5) * (to - from)) / steps);
  const stretches: WallStretch[] = [{ from, to, course: ask(places[0]) }];
  for (const [i, place] of places.entries()) {
    const last = stretches[stretches.length - 1];
    const course = ask(place);
    if (course === last.course) continue;
    let [before, after] = [places[i - 1], place];
    while (after - before > PRECISION) {
      const middle = (before + after) / 2;
      if (ask(middle) === last.course) before = middle;
      else after = middle;
    }
    last.to = after;
    stretches.push({ from: after, to, course });
  }
  return stretches;
}

export const courseAt = (stretches: readonly WallStretch[], along: number): Course =>
  (stretches.findLast(({ from }) => from <= along) ?? stretches[0]).course;

function courseOf(wall: Wall, isLeftOutward: boolean, bim: BimModel, along: number): Course {
  const direction = norm(sub(wall.end, wall.start));
  const at = add(wall.start, mul(direction, along));
  const outward = mul(perp(direction), (isLeftOutward ? 1 : -1) * (wall.thickness / 2 + BESIDE));
  const inner = sub(at, outward);
  if (!isInRoom(add(at, outward), wall.storey, bim)) {
    const isBeyondAxis = along < 0 || along > dist(wall.start, wall.end);
    return isBeyondAxis && !isInRoom(inner, wall.storey, bim) ? "tip" : "facade";
  }
  const isInHouse = isInRoom(inner, wall.storey, bim) || isOnFloor(inner, wall.storey, bim);
  return isInHouse ? "between" : "turned";
}

const isInRoom = (p: Point, storey: number, bim: BimModel): boolean => {
  const room = modelIndex(bim).roomAt(storey, p);
  return !!room && !isPorch(room, bim);
};

const isOnFloor = (p: Point, storey: number, { slabs }: BimModel): boolean =>
  slabs.some((slab) => slab.kind === "floor" && slab.storey === storey && slabCovers(slab, p));

/** Whether more than a fifth of a room's sides are open to the outside. */
export const isPorch = perRecord((room: Space, bim: BimModel): boolean => {
  const { wallsNear, roomAt } = modelIndex(bim);
  const isOpen = (p: Point, out: Point) =>
    !wallsNear(room.storey, boxOfLine(p), 0.1).some((wall) => isNear(p, wall, wall.thickness / 2 + 0.1)) &&
    !roomAt(room.storey, add(p, mul(out, 0.3)));
  const sides = ringEdges(room.polygon).flatMap(({ a, b }) => {
    const out = mul(perp(norm(sub(b, a))), -1);
    const count = Math.max(1, Math.round(dist(a, b) / STEP));
    return Array.from({ length: count }, (_, i) => isOpen(pointBetween(a, b, (i + 0.5) / count), out));
  });
  return sides.filter(Boolean).length > sides.length / 5;
});

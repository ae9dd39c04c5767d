import { pointInPolygon } from "../../geometry/polygon";
import { angleDiff } from "../../geometry/segment";
import { add, dist, mul, norm, type Point, sub } from "../../geometry/vector";
import { boxOfLine } from "../geometry/boxIndex";
import type { BimModel, Wall } from "../model";
import { pointBetween, wallAngle } from "../walls/measures";
import { wallPolygon } from "../walls/wallAxis";
import { isIndoors, isPorch } from "./indoors";
import { modelIndex } from "./modelIndex";
import { isOnFloor, outwardOf } from "./outwardSide";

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

/** An outer wall divided where its course changes; between `from` and `to`, by default all that fills its corners. */
export function wallStretches(
  wall: Wall,
  bim: BimModel,
  from = -wall.startExt,
  to = dist(wall.start, wall.end) + wall.endExt,
): WallStretch[] {
  if (!wall.isExterior || wall.kind) return [{ from, to, course: "facade" }];
  const outward = outwardOf(wall, bim);
  const ask = (along: number) => courseOf(wall, outward, bim, along);
  const isTip = (a: number, b: number) => b - a > PRECISION && ask((a + b) / 2) === "tip";
  const length = dist(wall.start, wall.end);
  const [first, last] = [isTip(from, 0) ? 0 : from, isTip(length, to) ? length : to];
  return [
    ...(first > from ? [{ from, to: first, course: "tip" as const }] : []),
    ...stretchesBetween(first, last, ask),
    ...(last < to ? [{ from: last, to, course: "tip" as const }] : []),
  ];
}

/**
 * The same for an inner wall: most stand between rooms as a whole, but one may lead on past a porch or a corner of the
 * house, and is its front there.
 */
export function innerStretches(wall: Wall, bim: BimModel): WallStretch[] {
  const { storey } = wall;
  const outward = outwardOf(wall, bim);
  const { roomAt, wallsNear } = modelIndex(bim);
  // A column that was drawn as a piece of wall stands in the facade, and is none of its own.
  const isInFacade = (p: Point) =>
    wallsNear(storey, boxOfLine(p), 0).some(
      (other) =>
        other.isExterior && angleDiff(wallAngle(other), wallAngle(wall)) < 0.1 && pointInPolygon(p, wallPolygon(other)),
    );
  const hasFloor = bim.slabs.some((slab) => slab.kind === "floor" && slab.storey === storey);
  return stretchesBetween(-wall.startExt, dist(wall.start, wall.end) + wall.endExt, (along) => {
    const sides = placesBeside(wall, outward, along);
    const rooms = sides.map((p) => roomAt(storey, p));
    const [outer, inner] = rooms.map((room) => !!room && !isPorch(room, bim));
    if (outer === inner) return "between";
    const out = outer ? 1 : 0;
    // A closet or a duct is no room either.
    if (!rooms[out] && (!hasFloor || isOnFloor(sides[out], storey, bim))) return "between";
    const face = pointBetween(sides[out], sides[1 - out], (BESIDE + 0.01) / (wall.thickness + 2 * BESIDE));
    if (isInFacade(face)) return "between";
    return outer ? "turned" : "facade";
  });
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

function courseOf(wall: Wall, outward: Point, bim: BimModel, along: number): Course {
  const [outer, inner] = placesBeside(wall, outward, along);
  if (!isIndoors(outer, wall.storey, bim)) {
    if (isIndoors(inner, wall.storey, bim)) return isShaft(outer, outward, wall.storey, bim) ? "between" : "facade";
    if (along < 0 || along > dist(wall.start, wall.end)) return "tip";
    // A shaft in the house is no room; its floor tells.
    return isOnFloor(outer, wall.storey, bim) && !isOnFloor(inner, wall.storey, bim) ? "turned" : "facade";
  }
  const isInHouse = isIndoors(inner, wall.storey, bim) || isOnFloor(inner, wall.storey, bim);
  return isInHouse ? "between" : "turned";
}

/** Whether a place in the house belongs to no room, as in a closet or a duct, and the next one lies close behind it. */
function isShaft(p: Point, outward: Point, storey: number, bim: BimModel): boolean {
  if (modelIndex(bim).roomAt(storey, p) || !isOnFloor(p, storey, bim)) return false;
  return [0.5, 1, 1.5].some((away) => isIndoors(add(p, mul(outward, away)), storey, bim));
}

/** Right before a wall at a place along its axis, and right behind it. */
function placesBeside({ start, end, thickness }: Wall, outward: Point, along: number): [outer: Point, inner: Point] {
  const at = add(start, mul(norm(sub(end, start)), along));
  const aside = mul(outward, thickness / 2 + BESIDE);
  return [add(at, aside), sub(at, aside)];
}

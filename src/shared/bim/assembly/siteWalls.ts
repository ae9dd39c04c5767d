import { convexHull } from "../../geometry/hull";
import { pointInPolygon, polygonArea } from "../../geometry/polygon";
import { perp } from "../../geometry/vector";
import type { PlanAnalysis } from "../analysis/types";
import { distToRing } from "../geometry/ringEdges";
import type { Wall } from "../model";
import { along, placesBeside, wallDirection, wallLength, wallMiddle } from "../walls/measures";
import { type WallAxis, wallPolygon } from "../walls/wallAxis";
import { wallComponents } from "../walls/wallComponents";
import { floorsOf, outlines } from "./outlines";
import { rememberPerPlan } from "./rememberPerPlan";
import type { StoreyPlan } from "./storeys";
import { wallRecord } from "./wallRecord";

/**
 * Garden walls drawn like the building's own: those round the plot, small groups that stand apart and hold no room, and
 * what leads on from the house.
 */
export const siteWalls = rememberPerPlan((plan): ReadonlySet<number> => {
  const { axes, faceSpaces, gardenWalls = NONE } = plan;
  if (axes.length <= 3) return gardenWalls;
  const groups = wallComponents(axes, 0.3).flatMap((members) => {
    if (gardenWalls.has(members[0])) return [];
    const hull = convexHull(members.flatMap((i) => wallPolygon(axes[i])));
    return { members, hull, area: polygonArea(hull) };
  });
  const main = Math.max(...groups.map((group) => group.area));
  const outside = groups.filter(
    ({ members, hull, area }) =>
      area < Math.min(12, main * 0.5) &&
      !faceSpaces.some((room) => pointInPolygon(room.centroid, hull)) &&
      !members.every((i) => standsInside(axes[i], plan)),
  );
  const attached = [...axes.keys()].filter((i) => plan.footprintClosed && standsOutside(axes[i], plan));
  return new Set([...gardenWalls, ...outside.flatMap((group) => group.members), ...attached]);
});

/** Metres between the places that are looked at, and that a wall may stand out beyond the floor. */
const STEP = 0.1;
const OVERHANG = 0.4;
/** Shorter stretches of a longer wall are not built. */
const MIN_PIECE = 0.15;

/**
 * The stretch of each wall, in metres along it, that has a floor beside it; null for none. Upstairs the rest would hang
 * in the air: a wall that leads on from the house, or one drawn to show the roof below.
 */
export const heldStretches = rememberPerPlan((plan): ([from: number, to: number] | null)[] => {
  const floors = [...floorsOf(plan), ...plan.faceSpaces.map((room) => room.polygon)];
  return plan.axes.map((wall) => {
    const length = wallLength(wall);
    const direction = wallDirection(wall);
    const aside = perp(direction);
    const isHeld = (t: number) =>
      [-1, 1].some((side) => {
        const p = along(along(wall.start, direction, t), aside, side * (wall.thickness / 2 + 0.1));
        return floors.some((ring) => pointInPolygon(p, ring));
      });
    if (!plan.footprintClosed) return [0, length];
    const steps = Array.from({ length: Math.ceil(length / STEP) + 1 }, (_, i) => Math.min(length, i * STEP));
    const [first, last] = [steps.find(isHeld), steps.findLast(isHeld)];
    if (first === undefined || last === undefined) return null;
    const [from, to] = [first > OVERHANG ? first : 0, length - last > OVERHANG ? last : length];
    // A wall that leads on from the house touches its floor with one end.
    return to - from < Math.min(length, MIN_PIECE) ? null : [from, to];
  });
});

const NONE: ReadonlySet<number> = new Set();

/**
 * A free-standing wall in a room is no garden wall, nor are the posts at the rim of a roof. An outline that bridges gaps
 * may hold the garden too.
 */
function standsInside(wall: WallAxis, plan: PlanAnalysis): boolean {
  const rooms = plan.faceSpaces.map((room) => room.polygon);
  const areas = plan.footprintClosed ? [...outlines(plan), ...rooms] : rooms;
  const middle = wallMiddle(wall);
  return areas.some((ring) => pointInPolygon(middle, ring) || distToRing(middle, ring) < wall.thickness / 2 + RIM);
}

/** Metres between a roof's rim and the posts that carry it. */
const RIM = 0.1;

/** Such walls lead from the house into the garden. */
function standsOutside(wall: WallAxis, plan: PlanAnalysis): boolean {
  const areas = [...outlines(plan), ...plan.faceSpaces.map((room) => room.polygon)];
  return placesBeside(wall, 0.1).every((p) => !areas.some((ring) => pointInPolygon(p, ring)));
}

/** A garden wall, open where the plan shows a door or window in it. */
export function fencePieces({ storey, plan, yard }: StoreyPlan, index: number, fenceHeight: number): Wall[] {
  const axis = plan.axes[index];
  return solidStretches(axis, plan, index).map(([from, to], k) =>
    wallRecord(stretchOf(axis, from, to), {
      id: `W${storey.index}-${index}${k > 0 ? `-${k}` : ""}`,
      storey: storey.index,
      height: fenceHeight,
      elevation: yard,
      isExterior: true,
      isPartition: false,
      kind: "fence",
    }),
  );
}

function solidStretches(axis: WallAxis, plan: PlanAnalysis, index: number): [number, number][] {
  const length = wallLength(axis);
  const gates = plan.placed
    .filter((opening) => opening.wallIndex === index)
    .map(({ offset, width }) => [offset, offset + width])
    .sort((a, b) => a[0] - b[0]);
  const stretches: [number, number][] = [];
  let from = 0;
  for (const [gateStart, gateEnd] of [...gates, [length, length]]) {
    if (gateStart - from > MIN_PIECE) stretches.push([from, gateStart]);
    from = Math.max(from, gateEnd);
  }
  return stretches;
}

export function stretchOf(axis: WallAxis, from: number, to: number): WallAxis {
  const direction = wallDirection(axis);
  const reachesEnd = to >= wallLength(axis);
  return {
    ...axis,
    start: from === 0 ? axis.start : along(axis.start, direction, from),
    end: reachesEnd ? axis.end : along(axis.start, direction, to),
    startExt: from === 0 ? axis.startExt : 0,
    endExt: reachesEnd ? axis.endExt : 0,
  };
}

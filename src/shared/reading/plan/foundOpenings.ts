import { boxOfLine } from "../../bim/geometry/boxIndex";
import { doorsInWalls } from "../../bim/openings/doorsInWalls";
import { openingsInWalls } from "../../bim/openings/openingsInWalls";
import type { PlacedOpening } from "../../bim/openings/placeOpenings";
import type { DoorArc, PlanSegment } from "../../bim/plan/types";
import { midpoint } from "../../bim/walls/measures";
import type { WallAxis } from "../../bim/walls/wallAxis";
import { distPointSeg, lineIntersect } from "../../geometry/segment";
import { dist, norm, type Point, sub } from "../../geometry/vector";
import { type CadGeometry, segsNear } from "./cadGeometry";
import { along, clip, type Line, lat, lengthOf, lineOf, parallel, pointAt, sineOf, stretchOf } from "./lineMath";
import { PlacedWalls } from "./placedWalls";
import type { ReadOpening } from "./planTrace";
import type { WeldedPlan } from "./weldedPlan";

/** The openings that a welded plan doesn't have yet, where nobody could list any: what the drawing alone tells of them. */
export const foundOpenings = (plan: WeldedPlan, geo: CadGeometry): ReadOpening[] => [
  ...openingsAtFreeEnds(plan, geo),
  ...openingsInRunningWalls(plan, geo),
];

/** Metres. */
const NARROWEST = 0.4;
const WIDEST_PASSAGE = 1.5;
const WIDEST_WINDOW = 3.2;
const SIN15 = sineOf(15);

/**
 * Openings between a wall that ends free and the wall that it runs towards. A gap as wide as a door is one, and so is a
 * wider one that panes run through.
 */
function openingsAtFreeEnds({ walls, free }: WeldedPlan, geo: CadGeometry): ReadOpening[] {
  const placed = new PlacedWalls([...walls]);
  const isFree = new Set(free);
  const openingFrom = (tip: Point, root: Point, thickness: number): ReadOpening[] => {
    if (!isFree.has(tip)) return [];
    const ahead = { a: tip, d: norm(sub(tip, root)) };
    const width = distanceAhead(ahead, placed);
    if (width === null) return [];
    const hasPanes = panesAhead(ahead, width, thickness, geo) >= 2;
    if (width > WIDEST_PASSAGE && !hasPanes) return [];
    return [{ kind: hasPanes ? "window" : "door", position: pointAt(ahead, width / 2), width, exact: true }];
  };
  return walls.flatMap(({ a, b, thickness }) => [...openingFrom(a, b, thickness), ...openingFrom(b, a, thickness)]);
}

/** How far away the nearest wall across the line stands. */
function distanceAhead(ahead: Line, placed: PlacedWalls): number | null {
  let nearest: number | null = null;
  for (const i of placed.near(ahead.a, WIDEST_WINDOW)) {
    const { a, b, thickness } = placed.walls[i];
    if (parallel(ahead.d, lineOf({ a, b }).d, SIN15)) continue;
    const meeting = lineIntersect(ahead.a, pointAt(ahead, 1), a, b);
    if (!meeting || distPointSeg(meeting, a, b) > thickness / 2 + 0.1) continue;
    const away = along(ahead, meeting);
    if (away >= NARROWEST && away <= (nearest ?? WIDEST_WINDOW)) nearest = away;
  }
  return nearest;
}

function panesAhead(ahead: Line, width: number, thickness: number, geo: CadGeometry): number {
  const reach = thickness / 2 + 0.04;
  return segsNear(geo, boxOfLine(ahead.a, pointAt(ahead, width)), reach).filter(
    (seg) =>
      Math.abs(lat(ahead, seg.a)) <= reach &&
      Math.abs(lat(ahead, seg.b)) <= reach &&
      lengthOf(clip(stretchOf(ahead, seg), 0, width)) >= 0.6 * width,
  ).length;
}

/** Openings whose wall is drawn on through them: their jambs and panes tell, or a door's swing. */
function openingsInRunningWalls({ walls, openings }: WeldedPlan, geo: CadGeometry): ReadOpening[] {
  const axes = walls.map(
    ({ a, b, thickness }): WallAxis => ({
      start: a,
      end: b,
      thickness,
      ids: [],
      partition: false,
      startExt: 0,
      endExt: 0,
    }),
  );
  const lines = geo.segs.map(({ a, b, id }): PlanSegment => ({ a, b, ids: [id], layer: "" }));
  const swings = geo.doorArcs.map(
    ({ center, radius, p0, p1, id }): DoorArc => ({ center, radius, id, mid: midpoint(p0, p1), ends: [p0, p1] }),
  );
  const placed = openings.map(
    ({ kind, a, b, wall }): PlacedOpening => ({
      kind,
      wallIndex: wall,
      center: midpoint(a, b),
      offset: dist(walls[wall].a, a),
      width: dist(a, b),
      sourceIds: [],
    }),
  );
  const doors = doorsInWalls(axes, swings, lines, placed);
  const known = [...openings, ...doors.map(({ points: [a, b] }) => ({ a, b }))];
  const isTaken = (from: Point, to: Point) =>
    known.some(({ a, b }) => dist(midpoint(a, b), midpoint(from, to)) < dist(a, b) / 2 + 0.3);
  const windows = openingsInWalls(
    axes,
    { loose: [], walls: lines, hasOwnPanes: true, hasOwnLeaves: true },
    new Set(axes.keys()),
    isTaken,
  );
  return [...doors, ...windows].map(({ kind, points: [a, b] }) => ({
    kind,
    position: midpoint(a, b),
    width: dist(a, b),
    exact: true,
  }));
}

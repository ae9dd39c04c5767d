import { footprintCenter, foundIn } from "../bim/analysis/analyzePlan";
import type { Rooms } from "../bim/model";
import { type PlanInput, plansFromFloors } from "../bim/params";
import { makePointMap } from "../bim/plan/flatten";
import { spaceAround } from "../bim/spaces";
import type { DxfModel } from "../dxf/model";
import { bboxSize } from "../geometry/box";
import { add, type Point, round, sub } from "../geometry/vector";
import type { Interpretation } from "../interpretation/record";
import { coverage, layOver, planLines } from "../reading/study/layOver";
import { insidePoint } from "../scene/interiorCameras";
import { withOwnPlan } from "./interpretPlan";
import { transformOf } from "./motion";
import type { Floor } from "./project";
import type { FloorDrawing } from "./readFloor";
import { heirsOf } from "./sameRooms";

/** The floor as it is understood now. Its place was found in the old unit, and grows with the drawing. */
export function reinterpreted(floor: Floor, interpretation: Interpretation): Floor {
  const grown = (interpretation.units?.toMeters || 1) / (floor.interpretation.units?.toMeters || 1);
  if (grown === 1) return { ...floor, interpretation };
  const [dx, dy] = floor.offset;
  return { ...floor, interpretation, offset: [round(dx * grown, 3), round(dy * grown, 3)] };
}

/**
 * The floor with a newer drawing: it lies in the model where the last one lay, wherever it is drawn on its sheet, and
 * what the user said of the last one counts for it, too.
 */
export function replacedDrawing(floor: Floor, drawing: FloorDrawing): Floor {
  const { dxfText: _, ...rest } = floor;
  const { dxf, dxfText } = drawing;
  const next: Floor = { ...rest, dxf, ...(dxfText && { dxfText }), interpretation: withUsersWord(floor, drawing) };
  return withNamedRooms(floor, laidOver(floor, next));
}

function laidOver(floor: Floor, next: Floor): Floor {
  const shift = shiftOnto(floor, next);
  if (!shift) return next;
  const [from, to] = [floor, next].map(transformOf);
  const middle: Point = [to.center[0] * to.scale, to.center[1] * to.scale];
  const [x, y] = add(middle, shift);
  const [dx, dy] = sub(makePointMap(from)([x / from.scale, y / from.scale]), middle);
  return { ...next, offset: [round(dx, 3), round(dy, 3)] };
}

/** The least that two versions of a plan have in common. */
const SAME_PLAN = 0.5;

/** What lays a drawing over the last one, in metres; null where one of them shows no plan. */
function shiftOnto(last: FloorDrawing, next: FloorDrawing): Point | null {
  const [old, now] = [last, next].map(({ dxf, interpretation }) => planLines(dxf, interpretation));
  if (coverage(old, now) > SAME_PLAN) return layOver(old, now);
  const [from, to] = [last, next].map(({ dxf, interpretation }) => footprintCenter(dxf, interpretation));
  return from && to && sub(from, to);
}

/** The name that the user gave a room goes along where that lies elsewhere on the new plan, and no other one gets it. */
function withNamedRooms(last: Floor, next: Floor): Floor {
  const { overrides } = next.interpretation;
  if (!overrides || overrides.roomNames.length === 0) return next;
  const [old, now] = plansFromFloors([last, next]).map(drawnRooms);
  const heirs = heirsOf(old, now);
  const isIn = ({ spaces }: Rooms, name: string) => spaces.some((room) => room.name === name);
  const roomNames = overrides.roomNames.flatMap((entry) => {
    // The drawing itself has taken the name over.
    if (isIn(now, entry.name) && !isIn(old, entry.name)) return [];
    const [room, other] = [old, now].map(({ spaces }) => spaceAround(spaces, [entry.x, entry.y]));
    const heir = room && heirs.get(room);
    // What has no place at all on the new plan is told after the next build.
    if (!room || !other || other === heir) return entry;
    if (!heir) return [];
    const [x, y] = insidePoint(heir.polygon);
    return { ...entry, x, y };
  });
  return { ...next, interpretation: { ...next.interpretation, overrides: { ...overrides, roomNames } } };
}

/** With the names that the drawing gives them. */
function drawnRooms(plan: PlanInput): Rooms {
  const place = { storey: 0, elevation: 0, height: 1 };
  return { storeys: [], spaces: foundIn(plan).faceSpaces.map((room, k) => ({ ...room, ...place, id: `${k}` })) };
}

/** Corrections name places in the model, and hold; ids of drawn lines mean nothing in another drawing. */
function withUsersWord({ dxf: last, interpretation: old }: FloorDrawing, { dxf, interpretation }: FloorDrawing) {
  const isKnown = old.source !== "heuristic";
  const roles = new Map(old.layers.filter((layer) => isKnown || layer.confidence === 1).map((one) => [one.name, one]));
  const blocks = new Map(old.blocks.map((block) => [block.name, block]));
  const hasUnit = old.units.source === "user" && areOfOneSize(last, dxf);
  const next: Interpretation = {
    ...interpretation,
    layers: interpretation.layers.map((layer) => roles.get(layer.name) ?? layer),
    blocks: interpretation.blocks.map((block) => blocks.get(block.name) ?? block),
    ...(hasUnit && { units: old.units }),
    wallThicknessHints: old.wallThicknessHints,
    ...(old.overrides && { overrides: { ...old.overrides, ignoredEntityIds: [] } }),
  };
  return roles.size > 0 || hasUnit ? withOwnPlan(dxf, next) : next;
}

/** Whether two drawings of a plan are drawn in the same unit, whatever their headers say. */
function areOfOneSize(a: DxfModel, b: DxfModel): boolean {
  if (!a.bbox || !b.bbox) return false;
  const [old, now] = [a.bbox, b.bbox].map((box) => Math.hypot(...bboxSize(box)));
  return now < 2 * old && old < 2 * now;
}

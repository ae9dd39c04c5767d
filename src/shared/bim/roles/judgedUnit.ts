import type { DxfModel } from "../../dxf/model";
import { typicalDoor } from "../../dxf/sizes/doorLeaves";
import { unitOfRoomSizes } from "../../dxf/sizes/roomSizes";
import { writtenScale } from "../../dxf/sizes/writtenScale";
import { judgeUnit } from "../../dxf/unitJudge";
import { type DrawingUnit, UNIT_TO_METERS, type UnitGuess } from "../../dxf/units";
import { bboxSize } from "../../geometry/box";
import type { Segment } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";
import { entityToSegments } from "../plan/flatten";
import { commonThicknesses, stripsLength, wallStrips } from "./wallStrips";

const USUAL_DOOR = 0.85;
/** Metres; several plans may lie side by side. */
const LARGEST_SHEET = 1000;
const isHouse = (width: number) => width > 4 && width < 60;

/** The unit as the sizes in the drawing tell it; at an odd scale a factor that makes its doors as wide as doors are. */
export function judgedUnit(model: DxfModel, named: UnitGuess): UnitGuess {
  const ofRooms = unitOfRoomSizes(model);
  if (ofRooms) return { unit: ofRooms, toMeters: UNIT_TO_METERS[ofRooms], source: "dimensions" };
  const { unit, unsure, why } = judgeUnit(model, named);
  const width = model.bbox ? Math.max(...bboxSize(model.bbox)) : 0;
  const written = unsure || !isHouse(width * UNIT_TO_METERS[unit]) ? writtenScale(model) : null;
  if (written) return unitNear(written);
  if (why === "doors" && unsure) {
    const toMeters = USUAL_DOOR / (typicalDoor(model) ?? USUAL_DOOR);
    if (width * toMeters < LARGEST_SHEET) return { unit: "unknown", toMeters, source: "inferred", unsure: true };
  }
  const source = why === "header" || why === "dimensions" ? why : "inferred";
  const judged: UnitGuess = {
    ...(unit === named.unit ? named : { unit, toMeters: UNIT_TO_METERS[unit], source }),
    ...(unsure && { unsure }),
  };
  const isCertain = why === "doors" || model.inFeetAndInches || isHouse(width * judged.toMeters);
  return isCertain ? judged : (unitOfWalls(model, judged, width) ?? judged);
}

/** Lengths are written with their last digit rounded. */
const NEAR = 0.02;

/** The unit of that scale, or the scale itself where a drawing has one of its own. */
function unitNear(toMeters: number): UnitGuess {
  const unit = UNITS.find((one) => Math.abs(toMeters / UNIT_TO_METERS[one] - 1) <= NEAR);
  return unit
    ? { unit, toMeters: UNIT_TO_METERS[unit], source: "dimensions" }
    : { unit: "unknown", toMeters, source: "dimensions" };
}

const UNITS: readonly DrawingUnit[] = ["mm", "cm", "m", "in", "ft"];
const LONGEST_LINES = 1500;
/** Of the length of all lines are faces of walls: in what is no plan, and in one. */
const HARDLY_ANY = 0.1;
const MOST = 0.5;

/** The unit in which most lines are faces of walls, where the judged one shows no walls at all. */
function unitOfWalls(model: DxfModel, { toMeters }: UnitGuess, width: number): UnitGuess | null {
  const lines = model.entities
    .flatMap((entity) =>
      entity.kind === "line" || entity.kind === "polyline" ? entityToSegments(entity, ([x, y]) => [x, y]) : [],
    )
    .sort((p, q) => dist(q.a, q.b) - dist(p.a, p.b))
    .slice(0, LONGEST_LINES);
  const all = lines.reduce((sum, { a, b }) => sum + dist(a, b), 0);
  const shareOfFaces = (scale: number) => {
    const at = ([x, y]: Point): Point => [x * scale, y * scale];
    const strips = wallStrips(lines.map(({ a, b }): Segment => ({ a: at(a), b: at(b) })));
    return (2 * stripsLength(strips.filter(commonThicknesses(strips)))) / (all * scale || 1);
  };
  if (shareOfFaces(toMeters) > HARDLY_ANY) return null;
  const [best] = UNITS.filter((unit) => isHouse(width * UNIT_TO_METERS[unit]))
    .map((unit) => ({ unit, share: shareOfFaces(UNIT_TO_METERS[unit]) }))
    .sort((a, b) => b.share - a.share);
  return best?.share > MOST
    ? { unit: best.unit, toMeters: UNIT_TO_METERS[best.unit], source: "inferred", unsure: true }
    : null;
}

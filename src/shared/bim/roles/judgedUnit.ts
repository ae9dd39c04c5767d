import type { DxfModel } from "../../dxf/model";
import { doorLeaves } from "../../dxf/sizes/doorLeaves";
import { judgeUnit } from "../../dxf/unitJudge";
import { type DrawingUnit, UNIT_TO_METERS, type UnitGuess } from "../../dxf/units";
import { bboxSize } from "../../geometry/box";
import type { Segment } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";
import { entityToSegments } from "../plan/flatten";
import { commonThicknesses, stripsLength, wallStrips } from "./wallStrips";

/** The unit as the sizes in the drawing tell it; at an odd scale a factor that makes its doors as wide as doors are. */
export function judgedUnit(model: DxfModel, named: UnitGuess): UnitGuess {
  const { unit, unsure, why } = judgeUnit(model, named);
  const width = model.bbox ? Math.max(...bboxSize(model.bbox)) : 0;
  if (why === "doors" && unsure) {
    const radii = doorLeaves(model).flatMap(({ width, count }) => Array<number>(Math.min(count, 50)).fill(width));
    const toMeters = USUAL_DOOR / radii.sort((a, b) => a - b)[radii.length >> 1];
    if (width * toMeters < LARGEST_SHEET) return { unit: "unknown", toMeters, source: "inferred" };
  }
  const source: UnitGuess["source"] = why === "header" || why === "dimensions" ? why : "inferred";
  const judged = unit === named.unit ? named : { unit, toMeters: UNIT_TO_METERS[unit], source };
  return why === "doors" || isHouse(width * judged.toMeters) ? judged : (unitOfWalls(model, judged, width) ?? judged);
}

const isHouse = (width: number) => width > 4 && width < 60;
/** Metres; several plans may lie side by side. */
const LARGEST_SHEET = 1000;
const USUAL_DOOR = 0.85;
const UNITS: readonly DrawingUnit[] = ["mm", "cm", "m", "in", "ft"];
const LONGEST_LINES = 1500;

/** The unit in which most lines are faces of walls, where the judged one shows no walls at all. */
function unitOfWalls(model: DxfModel, { toMeters }: UnitGuess, width: number): UnitGuess | null {
  const lines = model.entities
    .flatMap((entity) =>
      entity.kind === "line" || entity.kind === "polyline" ? entityToSegments(entity, ([x, y]) => [x, y]) : [],
    )
    .sort((p, q) => dist(q.a, q.b) - dist(p.a, p.b))
    .slice(0, LONGEST_LINES);
  const all = lines.reduce((sum, { a, b }) => sum + dist(a, b), 0);
  const share = (scale: number) => {
    const at = ([x, y]: Point): Point => [x * scale, y * scale];
    const strips = wallStrips(lines.map(({ a, b }): Segment => ({ a: at(a), b: at(b) })));
    return (2 * stripsLength(strips.filter(commonThicknesses(strips)))) / (all * scale || 1);
  };
  if (share(toMeters) > 0.1) return null;
  const best = UNITS.filter((unit) => isHouse(width * UNIT_TO_METERS[unit]))
    .map((unit) => ({ unit, share: share(UNIT_TO_METERS[unit]) }))
    .sort((a, b) => b.share - a.share)
    .at(0);
  return best && best.share > 0.5 ? { unit: best.unit, toMeters: UNIT_TO_METERS[best.unit], source: "inferred" } : null;
}

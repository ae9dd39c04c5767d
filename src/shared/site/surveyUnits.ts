import { entityPoints } from "../dxf/blocks";
import type { DxfModel } from "../dxf/model";
import { type DrawingUnit, guessUnits, UNIT_TO_METERS, type UnitGuess } from "../dxf/units";
import { bboxSize } from "../geometry/box";
import { surveyEntities } from "./surveyEntities";
import { isDrawnHeight, numeric } from "./surveyLabels";
import { writtenHeight } from "./surveyPoints";

/**
 * The survey's unit. Its header mostly tells the template with which the drawing was begun, so the coordinates of a
 * national grid and heights that are both drawn and written count for more.
 */
export function surveyUnits(dxf: DxfModel): UnitGuess {
  const guess = guessUnits(dxf);
  const inGrid = unitOfGrid(dxf);
  const byHeights = unitOfHeights(dxf);
  // In a drawing in feet heights are written in feet.
  const unit = inGrid ?? (byHeights === "m" && guess.unit === "ft" ? null : byHeights);
  if (unit) return unit === guess.unit ? guess : inferred(unit);
  return guess.unit === "unknown" || isLand(dxf, guess) ? inferred("m") : guess;
}

const inferred = (unit: DrawingUnit): UnitGuess => ({ unit, toMeters: UNIT_TO_METERS[unit], source: "inferred" });

/** Drawing units in a metre. */
const PER_METRE: readonly (readonly [number, DrawingUnit])[] = [
  [1, "m"],
  [100, "cm"],
  [1000, "mm"],
];

const SAMPLE = 1000;

/** The unit in which most of the drawing has eastings and northings of a projected grid, such as the Greek one. */
function unitOfGrid(dxf: DxfModel): DrawingUnit | null {
  const entities = surveyEntities(dxf);
  const every = Math.ceil(entities.length / SAMPLE);
  const places = entities
    .filter((_, i) => i % every === 0)
    .flatMap((entity) => entityPoints(entity, dxf.blocks).slice(0, 1));
  const isInGrid = (x: number, y: number) => x > 100_000 && x < 900_000 && y > 3_800_000 && y < 10_000_000;
  const found = PER_METRE.find(
    ([count]) => places.filter(([x, y]) => isInGrid(x / count, y / count)).length > places.length / 2,
  );
  return found?.[1] ?? null;
}

/** What would be a house in smaller units is land in metres, and so is a small place far from the origin. */
function isLand({ bbox }: DxfModel, { source }: UnitGuess): boolean {
  if (!bbox || source === "header") return false;
  const size = Math.max(...bboxSize(bbox));
  const isFar = Math.max(Math.abs(bbox.maxX), Math.abs(bbox.maxY)) > 100_000;
  return (isFar && size < 5000) || (source === "inferred" && size < 2000);
}

/** By points and labels that lie as high as they say. */
function unitOfHeights(dxf: DxfModel): DrawingUnit | null {
  const ratios: number[] = [];
  for (const entity of surveyEntities(dxf)) {
    if ((entity.kind !== "text" && entity.kind !== "insert") || !isDrawnHeight(entity.z)) continue;
    const written = entity.kind === "text" ? numeric(entity.text) : writtenHeight(entity, dxf.blocks);
    if (written) ratios.push(entity.z / written);
  }
  const agreeing = PER_METRE.map(([ratio, unit]) => ({
    unit,
    count: ratios.filter((found) => Math.abs(found / ratio - 1) < 0.005).length,
  }));
  return agreeing.find(({ count }) => count >= 3 && count > ratios.length / 2)?.unit ?? null;
}

import { bboxSize } from "../geometry/box";
import { num } from "./groups";
import type { DimensionRecord, DxfModel } from "./model";
import { writtenDimensions } from "./writtenDimensions";

export type DrawingUnit = "mm" | "cm" | "m" | "in" | "ft" | "unknown";

/** Metres per drawing unit. */
export const UNIT_TO_METERS: Readonly<Record<DrawingUnit, number>> = {
  mm: 0.001,
  cm: 0.01,
  m: 1,
  in: 0.0254,
  ft: 0.3048,
  unknown: 1,
};

export interface UnitGuess {
  unit: DrawingUnit;
  /** Always above 0. */
  toMeters: number;
  source: "header" | "dimensions" | "inferred" | "user";
  /** Another unit would fit nearly as well: worth a question. */
  unsure?: true;
}

/** What is known of a drawing when only its scale is. */
export function unitsOfScale(toMeters: number): UnitGuess {
  const [unit = "unknown"] = (["mm", "cm", "m", "in", "ft"] as const).filter((one) => UNIT_TO_METERS[one] === toMeters);
  return { unit, toMeters, source: "inferred" };
}

/** Units by their code in the header; the other codes say nothing about a building. */
export const HEADER_UNITS: ReadonlyMap<number, DrawingUnit> = new Map([
  [1, "in"],
  [2, "ft"],
  [4, "mm"],
  [5, "cm"],
  [6, "m"],
]);

type MetricUnit = "mm" | "cm" | "m";

/**
 * The drawing's unit. Its header is often missing or wrong, so good evidence from the dimensions beats it; without
 * either, the size of the drawing and the numbers written in it decide.
 */
export function guessUnits(
  model: Pick<DxfModel, "insUnits" | "inFeetAndInches" | "bbox" | "texts"> &
    Partial<Pick<DxfModel, "dimensions" | "entities" | "blocks">>,
): UnitGuess {
  if (model.inFeetAndInches) return guess("in", "header");
  const header = HEADER_UNITS.get(model.insUnits);
  const width = model.bbox ? Math.max(...bboxSize(model.bbox)) : 0;
  const evidence = dimensionEvidence(model, header, width);
  if (evidence && evidence.confidence >= 0.85 && evidence.unit !== header) return guess(evidence.unit, "dimensions");
  if (header) return guess(header, "header");
  if (evidence) return guess(evidence.unit, "dimensions");
  if (!model.bbox) return guess("unknown", "inferred");
  return guess(unitFromTexts(model.texts, width) ?? unitFromWidth(width), "inferred");
}

interface UnitEvidence {
  unit: MetricUnit;
  confidence: number;
}

function dimensionEvidence(
  { dimensions = [], entities = [], blocks = {} }: Parameters<typeof guessUnits>[0],
  header: DrawingUnit | undefined,
  width: number,
): UnitEvidence | null {
  const drawn = unitsFromDimensions(dimensions);
  if (drawn?.confidence === BY_WRITTEN_LENGTHS) return drawn;
  const written = unitsFromDimensions(writtenDimensions({ dimensions, entities, blocks }));
  const evidence = written && written.confidence > (drawn?.confidence ?? 0) ? written : drawn;
  if (evidence?.unit !== "mm" || evidence.confidence === BY_WRITTEN_LENGTHS) return evidence;
  // Rooms of 3 to 10 m in centimetres look like millimetres, but then the whole plan is no larger than a table.
  const smallest = header === "cm" ? 10_000 : 3000;
  return width >= 300 && width < smallest ? { ...evidence, unit: "cm" } : evidence;
}

const guess = (unit: DrawingUnit, source: UnitGuess["source"]): UnitGuess => ({
  unit,
  toMeters: UNIT_TO_METERS[unit],
  source,
});

const unitFromWidth = (width: number): MetricUnit => (width > 2000 ? "mm" : width > 250 ? "cm" : "m");

/** Lengths written as plain numbers, believed only when they make the drawing as wide as a building or its plot. */
function unitFromTexts(texts: DxfModel["texts"], width: number): MetricUnit | null {
  const numbers = texts
    .map(({ text }) => text.trim().replace(",", "."))
    .filter((text) => /^\d+(\.\d+)?$/.test(text))
    .map(Number)
    .filter((value) => value > 0.3 && value < 100_000);
  if (numbers.length < 3) return null;
  const typical = median(numbers);
  const unit = typical >= 400 ? "mm" : typical >= 40 ? "cm" : "m";
  const meters = width * UNIT_TO_METERS[unit];
  return meters >= 3 && meters <= 300 ? unit : null;
}

/**
 * What dimensions say about the unit: best by a written length that differs from the drawn one (dimensions are
 * usually written in metres), else by how long things in a plan are.
 */
export function unitsFromDimensions(dimensions: readonly DimensionRecord[]): UnitEvidence | null {
  const lengths = dimensions.map(({ length }) => length).filter((length) => length > 0);
  if (lengths.length < 2) return null;
  const ratios = dimensions
    .map(({ length, text }) => length / writtenNumber(text ?? ""))
    .filter((ratio) => ratio > 0.5 && ratio < 2000);
  if (ratios.length >= 2) {
    const ratio = median(ratios);
    if (Math.abs(ratio - 1000) < 50) return { unit: "mm", confidence: BY_WRITTEN_LENGTHS };
    if (Math.abs(ratio - 100) < 5) return { unit: "cm", confidence: BY_WRITTEN_LENGTHS };
  }
  const confidence = lengths.length >= 5 ? 0.85 : 0.6;
  const typical = median(lengths);
  if (typical >= 300 && typical < 60_000) return { unit: "mm", confidence };
  if (typical >= 30 && typical < 300) return { unit: "cm", confidence };
  if (typical >= 0.3 && typical < 30) return { unit: "m", confidence };
  return null;
}

/** The confidence when dimensions are written in metres and drawn in something else. */
const BY_WRITTEN_LENGTHS = 0.95;

/** The digits of a text as one number; 0 without any. */
const writtenNumber = (text: string) => num(text.replace(",", ".").replace(/[^\d.]/g, ""));

/** The upper of the two middle ones for an even count. */
const median = (values: readonly number[]): number => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)];

/*
 * Reads a roof plan in two independent ways: slope texts give the pitch, and lines on roof layers
 * give the form and the ridges. The share of diagonal length first decides between hip and gable;
 * addRidges may then overrule a hip, so it has to run after that. Coordinates stay in drawing
 * units, and limits in metres are divided by toMeters before they are compared with them. With
 * fewer than four roof lines only the pitch is reported.
 */
import type { RoofParams } from "../../bim/params";
import { entityPoints } from "../../dxf/blocks";
import type { DxfModel } from "../../dxf/model";
import { type BBox, bboxOfPoints } from "../../geometry/box";
import type { Segment } from "../../geometry/segment";
import { dist, type Point, round } from "../../geometry/vector";
import { shownDrawing } from "../../interpretation/hiddenLayers";

export interface RoofPlanReading {
  /** What was found, for the user. */
  evidence: string[];
  /** Whole degrees. */
  pitchDeg?: number;
  type?: "gable" | "hip";
  /**
   * The axis is the direction in which the ridges run; the cuts are shares of the depth across
   * them, in rising order.
   */
  ridges?: NonNullable<RoofParams["ridges"]>;
}

/** Pitch, form and ridges of a roof, from the texts and the lines of its plan. */
export function roofFromRoofPlan(drawing: DxfModel, toMeters = 1): RoofPlanReading {
  const dxf = shownDrawing(drawing);
  const reading: RoofPlanReading = { evidence: [] };
  const pitches = dxf.texts.flatMap(({ text }) => pitchOf(text) ?? []).sort((a, b) => a - b);
  if (pitches.length > 0) {
    // The median keeps one odd text from shifting the pitch; of an even number of values it takes
    // the upper middle one, which relies on the sorting above.
    reading.pitchDeg = Math.round(pitches[Math.floor(pitches.length / 2)]);
    reading.evidence.push(`κλίση στέγης ${reading.pitchDeg}° από την κάτοψη στέγης (${pitches.length} ενδείξεις)`);
  }
  const lines = roofLines(dxf);
  if (lines.length < 4) return reading;
  const main = mainDirection(lines);
  const total = lines.reduce((sum, { a, b }) => sum + dist(a, b), 0);
  if (total > 0) {
    const diagonal = lines.reduce((sum, line) => sum + (isDiagonal(line, main) ? dist(line.a, line.b) : 0), 0);
    reading.type = diagonal / total > 0.08 ? "hip" : "gable";
    reading.evidence.push(FORM[reading.type]);
  }
  // Ridges are sought along x and y only, so the main direction must be 0, 1 or 89 degrees. A
  // toMeters of 0 counts as 1, because the limits are divided by it.
  if (Math.abs(Math.sin((2 * main * Math.PI) / 180)) < 0.05) addRidges(reading, lines, toMeters || 1);
  return reading;
}

const FORM = {
  hip: "τετράριχτη (γραμμές ακμών προς τις γωνίες στην κάτοψη στέγης)",
  gable: "δίρριχτη (μόνο κορφιάς στην κάτοψη στέγης)",
} as const;

const PERCENT = /(\d{1,3}(?:\.\d+)?)\s*%/;
const SAYS_SLOPE = /κλ|slope|pitch/i;
const DEGREES = /(?:κλ[ιί]σ[ηή]|slope|pitch)\s*(\d{1,2}(?:\.\d+)?)\s*°|^\s*(\d{1,2}(?:\.\d+)?)\s*°\s*$/i;

/** The degrees that a text gives for a roof's slope. */
function pitchOf(text: string): number | null {
  const written = text.replace(",", ".");
  const percent = PERCENT.exec(written);
  // A percentage counts if the text speaks of a slope or ends with the sign. Once it counts, a
  // value out of range gives null without a try at degrees.
  if (percent && (SAYS_SLOPE.test(written) || /%\s*$/.test(written))) {
    const value = Number(percent[1]);
    return value >= 5 && value <= 120 ? (Math.atan(value / 100) * 180) / Math.PI : null;
  }
  const degrees = DEGREES.exec(written);
  // Without a match this is NaN, which fails both comparisons below and so gives null.
  const value = Number(degrees?.[1] ?? degrees?.[2]);
  return value >= 3 && value <= 60 ? value : null;
}

const ROOF_LAYER = /roof|στεγ|στέγ|steg|dach|toit/i;

function roofLines({ entities }: DxfModel): Segment[] {
  return entities.flatMap((entity): Segment[] => {
    if ((entity.kind !== "line" && entity.kind !== "polyline") || !ROOF_LAYER.test(entity.layer)) return [];
    const points = entityPoints(entity);
    return points.slice(1).map((b, i) => ({ a: points[i], b }));
  });
}

/** Degrees from 0 to 180. */
function directionOf({ a, b }: Segment): number {
  const degrees = (Math.atan2(b[1] - a[1], b[0] - a[0]) * 180) / Math.PI;
  // A line along x that was drawn a hair below it belongs with those along x.
  return (((degrees + 0.001) % 180) + 180) % 180;
}

/** The direction of most of the length, in whole degrees below 90; lines across it speak for it too. */
function mainDirection(lines: readonly Segment[]): number {
  const lengths = new Array<number>(90).fill(0);
  // Folding at 90 puts lines at 45 and 135 degrees into the same slot.
  for (const line of lines) lengths[Math.floor(directionOf(line) % 90)] += dist(line.a, line.b);
  return lengths.indexOf(Math.max(...lengths));
}

function isDiagonal(line: Segment, main: number): boolean {
  const off = (((directionOf(line) - main) % 90) + 90) % 90;
  return Math.min(off, 90 - off) > 22.5;
}

/** Metres. */
const SMALLEST_ROOF = 3;
const REACHES = 0.5;
const SAME_RIDGE = 0.4;
const BETWEEN_RIDGES = 2.5;

/** Cuts the roof into strips between ridges that run side by side. */
function addRidges(reading: RoofPlanReading, lines: readonly Segment[], toMeters: number): void {
  const box = bboxOfPoints(lines.flatMap(({ a, b }) => [a, b]));
  if (!box) return;
  for (const axis of ["x", "y"] as const) {
    const { low, depth, ridges } = ridgesAlong(axis, lines, box, toMeters);
    // Measured between neighbours, which works because the ridges come sorted by position.
    const areApart = ridges.every(({ at }, i) => i === 0 || at - ridges[i - 1].at >= BETWEEN_RIDGES / toMeters);
    if (ridges.length < 2 || ridges.length > 4 || !areApart) continue;
    // Each cut lies halfway between two neighbours. Ridges at 2, 6 and 10 on a depth of 12 give
    // 0.333 and 0.667.
    const cuts = ridges.slice(1).map(({ at }, i) => round(((at + ridges[i].at) / 2 - low) / depth, 3));
    reading.ridges = { axis, cuts };
    // Ridges that all run from end to end leave no room for hips, so the form changes and the
    // evidence for a hip roof goes with it.
    if (ridges.every(({ reaches }) => reaches) && reading.type !== "gable") {
      reading.type = "gable";
      reading.evidence = reading.evidence.filter((line) => line !== FORM.hip);
    }
    const shape = reading.type === "gable" ? "δίρριχτες" : "κεκλιμένες";
    reading.evidence.push(
      `${ridges.length} παράλληλοι κορφιάδες στην κάτοψη στέγης: η στέγη χωρίζεται σε ${ridges.length} ${shape} λωρίδες`,
    );
    return;
  }
}

interface Ridge {
  /** Across the ridge. */
  at: number;
  /** From one end of the roof to the other. */
  reaches: boolean;
}

function ridgesAlong(
  axis: "x" | "y",
  lines: readonly Segment[],
  { minX, minY, maxX, maxY }: BBox,
  toMeters: number,
): { low: number; depth: number; ridges: Ridge[] } {
  const [start, end, low, high] = axis === "x" ? [minX, maxX, minY, maxY] : [minY, maxY, minX, maxX];
  const length = end - start;
  const depth = high - low;
  const ridges: Ridge[] = [];
  if (Math.min(length, depth) < SMALLEST_ROOF / toMeters) return { low, depth, ridges };
  // Swaps the coordinates for y, so that the first one runs along the ridge for either axis.
  const place = ([x, y]: Point): Point => (axis === "x" ? [x, y] : [y, x]);
  const candidates = lines
    .map(({ a, b }) => [place(a), place(b)])
    .filter(([a, b]) => {
      const along = Math.abs(b[0] - a[0]);
      const at = (a[1] + b[1]) / 2 - low;
      const isStraight = along >= 0.55 * length && Math.abs(b[1] - a[1]) <= 0.02 * along;
      // Leaves out the eaves and what lies near them: on a depth of 12 m, anything within 1.8 m of
      // either edge.
      return isStraight && at >= 0.15 * depth && depth - at >= 0.15 * depth;
    })
    .map(([a, b]): Ridge => {
      const near = REACHES / toMeters;
      const reaches = Math.min(a[0], b[0]) - start <= near && end - Math.max(a[0], b[0]) <= near;
      return { at: (a[1] + b[1]) / 2, reaches };
    })
    .sort((a, b) => a.at - b.at);
  for (const { at, reaches } of candidates) {
    const last = ridges.at(-1);
    // Strokes closer than 0.4 m are one ridge. It keeps the position of the first and reaches both
    // ends if any of its strokes does.
    if (last && at - last.at < SAME_RIDGE / toMeters) last.reaches ||= reaches;
    else ridges.push({ at, reaches });
  }
  return { low, depth, ridges };
}

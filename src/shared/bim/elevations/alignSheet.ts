import { perRecord } from "../../perRecord";
import type { EdgeLine, ElevationRaster } from "./raster";
import { middleOf, type SheetLinework, sheetAxisLines } from "./sheetLinework";

/** Where a drawing lies on a view of the model: its x is u + dx, its y is the level + dz. */
export interface Alignment {
  /** Index of the view. */
  view: number;
  dx: number;
  dz: number;
  /** The share of the model's upright edges that lie on lines of the drawing. */
  fit: number;
}

export interface AlignmentCandidate extends Alignment {
  method: "στάθμες + γραμμές" | "γραμμές";
}

interface ShiftOptions {
  /** Metres within which lines count as one. */
  tol?: number;
  /** The least and the greatest shift. */
  range?: readonly [number, number];
}

export interface Shift {
  shift: number;
  score: number;
  /** What the score would be if every line found one. */
  total: number;
}

/** Metres from the sheet's middle: what lies further away belongs to no elevation. */
const WIDEST_SHEET = 500;

/** The shift that brings most of the model's lines onto lines of the drawing. Shifts are counted in centimetres. */
export function bestShift(
  model: readonly EdgeLine[],
  drawing: readonly EdgeLine[],
  { tol = 0.025, range = [-Infinity, Infinity] }: ShiftOptions = {},
): Shift {
  const total = model.reduce((sum, { w }) => sum + w, 0);
  const none = { shift: 0, score: 0, total };
  if (model.length === 0 || drawing.length === 0) return none;
  const middle = middleOf(drawing.map(({ at }) => at));
  const lines = drawing.filter(({ at }) => Math.abs(at - middle) <= WIDEST_SHEET);
  const reach = Math.round(tol * 100);
  const [leftmost, rightmost] = spanOf(model);
  const [low, high] = spanOf(lines);
  const first = Math.round((low - rightmost) * 100) - reach;
  const votes = new Float64Array(Math.round((high - leftmost) * 100) + reach - first + 1);
  // Of two equally good shifts the one that was met first wins.
  const met: number[] = [];
  for (const { at, w } of model) {
    for (const line of lines) {
      const shift = line.at - at;
      if (shift < range[0] || shift > range[1]) continue;
      const bin = Math.round(shift * 100) - first;
      if (votes[bin] === 0) met.push(bin);
      votes[bin] += w * Math.min(1, line.w / Math.max(0.3, w));
    }
  }
  let [best, score] = [-1, 0];
  for (const bin of met) {
    let sum = 0;
    for (let near = bin - reach; near <= bin + reach; near++) sum += votes[near];
    if (sum > score) [best, score] = [bin, sum];
  }
  if (best < 0) return none;
  let moment = 0;
  for (let near = best - reach; near <= best + reach; near++) moment += votes[near] * (near + first);
  return { shift: moment / score / 100, score, total };
}

function spanOf(lines: readonly EdgeLine[]): [number, number] {
  let [low, high] = [Infinity, -Infinity];
  for (const { at } of lines) {
    low = Math.min(low, at);
    high = Math.max(high, at);
  }
  return [low, high];
}

/** Metres that the drawing's zero may lie below and above where its level marks put it. */
const AROUND_MARKS = [-0.6, 0.25] as const;
const SAME_LINE = 0.03;
/** What a view gains by being the one that the sheet says it shows. */
const AS_TITLED = 0.08;

/** Every view as the one that the sheet shows, best first. `prefer` is the one that its title names. */
export function alignSheet(
  sheet: SheetLinework,
  rasters: readonly ElevationRaster[],
  prefer: number | null,
): AlignmentCandidate[] {
  const { verticals, horizontals, places } = linesOf(sheet.segs);
  const zero = sheet.levels.length > 0 ? middleOf(sheet.levels.map(({ value, y }) => y - value)) : null;
  const range = zero === null ? undefined : ([zero + AROUND_MARKS[0], zero + AROUND_MARKS[1]] as const);
  const merit = ({ view, fit }: AlignmentCandidate) => fit + (view === prefer ? AS_TITLED : 0);
  return rasters
    .map((raster, view): AlignmentCandidate => {
      const { shift: dx } = bestShift(raster.verticals, verticals);
      const upright = bestShift(raster.horizontals, horizontals, { range });
      return {
        ...{ view, dx, dz: upright.score > 0 ? upright.shift : (zero ?? 0) },
        fit: shareOn(places, raster.verticals, dx),
        method: zero === null ? "γραμμές" : "στάθμες + γραμμές",
      };
    })
    .sort((a, b) => merit(b) - merit(a));
}

/** The lines of a sheet are the same in every round. */
const linesOf = perRecord((segs: number[]) => {
  const lines = sheetAxisLines({ segs });
  return { ...lines, places: Float64Array.from(lines.verticals, ({ at }) => at).sort() };
});

function shareOn(places: Float64Array, edges: readonly EdgeLine[], dx: number): number {
  let [found, total] = [0, 0];
  for (const { at, w } of edges) {
    total += w;
    if (hasNear(places, at + dx)) found += w;
  }
  return total > 0 ? found / total : 0;
}

/** `places` in rising order. */
function hasNear(places: Float64Array, at: number): boolean {
  let [from, to] = [0, places.length];
  while (from < to) {
    const middle = (from + to) >> 1;
    if (places[middle] < at - SAME_LINE) from = middle + 1;
    else to = middle;
  }
  return from < places.length && places[from] <= at + SAME_LINE;
}

import type { DxfModel } from "./model";
import { faces, leaves, type Swing } from "./sizes";
import { type DrawingUnit, guessUnits, UNIT_TO_METERS, type UnitGuess } from "./units";

const UNITS = ["mm", "cm", "m", "in", "ft"] as const;
const HEADER: Record<number, DrawingUnit> = { 1: "in", 2: "ft", 4: "mm", 5: "cm", 6: "m" };
export interface Judged {
  unit: DrawingUnit;
  unsure: boolean;
  why: string;
}
const total = (v: readonly Swing[]) => v.reduce((t, x) => t + x.weight, 0);
const middle = (v: number[]) => v.sort((a, b) => a - b)[v.length >> 1];

export function judgeUnit(m: DxfModel, today: UnitGuess = guessUnits(m)): Judged {
  const keep = (why: string): Judged => ({ unit: today.unit, unsure: true, why });
  const doors = leaves(m);
  let doubt = false;
  if (doors.length) {
    const best = UNITS.map((unit) => ({
      unit,
      n: total(
        doors.filter(({ radius }) => {
          const w = radius * UNIT_TO_METERS[unit];
          return w >= 0.6 && w <= 1.1;
        }),
      ),
    })).sort((a, b) => b.n - a.n)[0];
    if (best.n >= 0.5 * total(doors)) return { unit: best.unit, unsure: false, why: "doors" };
    if (best.n === 0 && total(doors) >= 2) return keep("doors");
    doubt = total(doors) >= 4;
  }
  const header = HEADER[m.insUnits];
  const pairs = faces(m);
  const heights = m.texts.map((t) => t.height).filter((h) => h > 0);
  const lengths = m.dimensions.map((d) => d.length).filter((l) => l > 0);
  const gap = pairs.length >= 10 ? weighted(pairs) : 0;
  const text = heights.length >= 2 ? middle(heights) : 0;
  const dim = lengths.length >= 5 ? middle(lengths) : 0;
  if (!gap && !text) return { unit: today.unit, unsure: !header, why: "nothing" };
  const b = m.bbox;
  const width = b ? Math.max(b.maxX - b.minX, b.maxY - b.minY) : 0;
  const ground = b ? Math.max(Math.abs(b.maxX), Math.abs(b.maxY)) : 0;
  const off = (size: number, usual: number) => {
    const d = Math.log10(size / usual);
    return d > 0 ? d / 2 : -d;
  };
  const far = (u: DrawingUnit) => {
    const k = UNIT_TO_METERS[u];
    const v = [...(gap ? [off(gap * k, 0.12)] : []), ...(text ? [off(text * k, 0.15)] : [])];
    return v.reduce((x, y) => x + y, 0) / v.length;
  };
  const surveyed = ground > 1e5 && ground > 100 * width;
  const possible = UNITS.filter((u) => (u === "ft" ? header === "ft" : !surveyed || u === "m")).sort(
    (x, y) => far(x) - far(y),
  );
  if (far(possible[0]) > 1) return keep("nothing fits");
  const holds = (u: DrawingUnit) =>
    possible.includes(u as "m") &&
    far(u) <= far(possible[0]) + 0.6 &&
    (!dim || dim * UNIT_TO_METERS[u] >= 0.1) &&
    width * UNIT_TO_METERS[u] >= 2;
  if (header && holds(header)) return { unit: header, unsure: doubt, why: "header" };
  if (today.source === "dimensions" && holds(today.unit)) return { unit: today.unit, unsure: true, why: "dimensions" };
  return { unit: possible[0], unsure: true, why: "sizes" };
}
function weighted(v: { gap: number; length: number }[]): number {
  v.sort((a, b) => a.gap - b.gap);
  const half = v.reduce((t, x) => t + x.length, 0) / 2;
  let at = 0;
  for (const x of v) {
    at += x.length;
    if (at >= half) return x.gap;
  }
  return 0;
}

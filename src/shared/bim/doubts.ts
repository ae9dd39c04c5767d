import type { DxfModel } from "../dxf/model";
import { typicalDoor } from "../dxf/sizes/doorLeaves";
import { facingLines, typicalGap } from "../dxf/sizes/facingLines";
import { isDoorInSome } from "../dxf/unitJudge";
import { bboxSize } from "../geometry/box";
import { dist } from "../geometry/vector";
import type { UnitGuess } from "../interpretation/record";
import { perRecord } from "../perRecord";
import { NO_ROOMS } from "./analysis/analyzePlan";
import type { PlanAnalysis } from "./analysis/types";
import type { PlanInput } from "./params";
import { collect } from "./plan/collect";

/** Metres; no building has doors or walls beyond. */
const DOORS = [0.5, 1.6] as const;
const WALLS = [0.04, 1.2] as const;
const ANY = [0, Number.POSITIVE_INFINITY] as const;

export interface UnitEvidence {
  /** Goes on after "Με αυτή τη μονάδα ". */
  words: string;
  isPossible: boolean;
}

/** What the unit makes of the drawing's doors, or else of its walls, or of all of it; null for an empty one. */
export function unitEvidence(dxf: DxfModel, { toMeters }: UnitGuess): UnitEvidence | null {
  const door = typicalDoor(dxf);
  if (door !== null) {
    const evidence = sizeWords("οι πόρτες έχουν πλάτος", door * toMeters, DOORS);
    if (evidence.isPossible || isDoorInSome(door)) return evidence;
  }
  const pairs = facingLines(dxf);
  if (pairs.length > 0) return sizeWords("οι τοίχοι έχουν πάχος", typicalGap(pairs) * toMeters, WALLS);
  const width = dxf.bbox ? Math.max(...bboxSize(dxf.bbox)) * toMeters : 0;
  return width > 0 ? sizeWords("το σχέδιο έχει πλάτος", width, ANY) : null;
}

const sizeWords = (what: string, metres: number, [least, most]: readonly [number, number]): UnitEvidence => ({
  words: `${what} ${metres < 2 ? `${Number((100 * metres).toPrecision(2))} cm` : `${Number(metres.toPrecision(2))} m`}`,
  isPossible: metres >= least && metres <= most,
});

/** Metres that the walls of a storey measure at least and at most: a cabin has 2. */
const SMALLEST = 1.5;
const LARGEST = 1000;
/** Of the length of all lines; what lies farther out on either side is lost there. */
const STRAY = 0.02;

/** Says what to do where walls are so small or so large that the unit must be wrong, unless the user has chosen it. */
export function impossibleSize(plan: PlanInput): string | null {
  if (plan.interp.units.source === "user" || plan.interp.plan) return null;
  const size = wallsSize(plan.interp, plan.dxf);
  if (size === 0 || (size >= SMALLEST && size <= LARGEST)) return null;
  const words = size < SMALLEST ? `${Math.max(1, Math.round(100 * size))} cm` : `${Math.round(size / 1000)} km`;
  return `Το σχέδιο θα είχε πλάτος ${words}: διάλεξε τη σωστή μονάδα στην «Ερμηνεία».`;
}

/** The longer side of all walls, strays left out. */
const wallsSize = perRecord((interp: PlanInput["interp"], dxf: DxfModel): number => {
  const { wallSegments, partitionSegments } = collect(dxf, interp);
  const lines = [...wallSegments, ...partitionSegments];
  const all = lines.reduce((sum, { a, b }) => sum + dist(a, b), 0);
  const spans = [0, 1].map((axis) => {
    const ends = lines
      .flatMap(({ a, b }) => [a, b].map((p) => ({ at: p[axis], weight: dist(a, b) / 2 })))
      .sort((p, q) => p.at - q.at);
    const placeOf = (share: number) => {
      let rest = share * all;
      return ends.find(({ weight }) => {
        rest -= weight;
        return rest <= 0;
      })?.at;
    };
    return (placeOf(1 - STRAY) ?? 0) - (placeOf(STRAY) ?? 0);
  });
  return Math.max(...spans);
});

/** Square metres; with this many rooms a home has more. */
const SMALLEST_HOME = 30;
const SEVERAL = 4;

/** Why what was read can't be a building, with the likeliest cause; null where it can. */
export function impossibleBuilding({ dxf, interp }: PlanInput, { axes, faceSpaces }: PlanAnalysis): string | null {
  const evidence = interp.plan ? null : unitEvidence(dxf, interp.units);
  if (evidence && !evidence.isPossible) {
    return `Με τη μονάδα που έχει το σχέδιο ${evidence.words}: διάλεξε άλλη στην «Ερμηνεία».`;
  }
  if (axes.length > 0 && faceSpaces.length === 0) return NO_ROOMS;
  const area = faceSpaces.reduce((sum, room) => sum + room.area, 0);
  if (faceSpaces.length < SEVERAL || area >= SMALLEST_HOME) return null;
  return `${faceSpaces.length} χώροι σε μόλις ${area.toFixed(0)} m²: μάλλον το σχέδιο έχει άλλη μονάδα, έλεγξέ την στην «Ερμηνεία».`;
}

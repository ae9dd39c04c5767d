import { round } from "../../geometry/vector";
import type { StudyBuilding } from "./studyBuilding";

/** Levels are written to centimetres; their differences carry rounding noise. */
const NOISE = 1e-6;
/** Metres from one floor to the next. */
const LOWEST_STOREY = 2.4;
const HIGHEST_STOREY = 4.6;
/** A ground floor lies no higher, unless half a basement lies under it. */
const RAISED = 0.6;
const HIGHEST_GROUND = 1.6;
/** Steps that differ by less are the same height. */
const SAME = 0.06;

interface FloorChain {
  /** Floor levels from the base up. */
  chain: number[];
  score: number;
}

/**
 * The floors among the marks of one drawing. Sections also mark soffits, lintels and eaves: a floor has a slab's mark
 * just below it, and its height repeats.
 */
export function floorChain(vals: readonly number[], planStoreys: number): FloorChain {
  const isMarked = (from: number, to: number) => vals.some((value) => isBetween(value, from, to));
  // Half a basement is no storey below ±0.00, but one below the ground floor.
  const isOverHalf = (value: number) =>
    value <= HIGHEST_GROUND &&
    vals.some((low) => low < 0 && low > -LOWEST_STOREY && isBetween(value - low, LOWEST_STOREY, HIGHEST_STOREY));
  const raised = vals.filter((value) => value > 0.05 && (value <= RAISED || isOverHalf(value)));
  let best: FloorChain = { chain: [0], score: Number.NEGATIVE_INFINITY };
  for (const base of [0, ...raised]) {
    const chain = [base];
    for (let next = nextFloor(vals, chain); next !== undefined; next = nextFloor(vals, chain)) chain.push(next);
    const counted = planStoreys > 0 ? chain.slice(0, planStoreys + 1) : chain;
    const steps = stepsOf(counted);
    const spread = steps.length < 2 ? 0 : Math.max(...steps) - Math.min(...steps);
    const footing = isMarked(base - 0.3, base - 0.05) ? 0.6 : base === 0 ? 0.5 : 0;
    const score = 10 * counted.length - 5 * spread + footing;
    if (score > best.score) best = { chain, score };
  }
  return best;
}

function nextFloor(vals: readonly number[], chain: readonly number[]): number | undefined {
  const below = chain[chain.length - 1];
  const step = chain.length > 1 ? below - chain[chain.length - 2] : null;
  let best: number | undefined;
  let most = Number.NEGATIVE_INFINITY;
  for (const value of vals) {
    const height = value - below;
    if (!isBetween(height, LOWEST_STOREY, HIGHEST_STOREY)) continue;
    const hasSlab = vals.some((other) => isBetween(other, value - 0.45, value - 0.12));
    const repeats = step !== null && Math.abs(height - step) <= SAME + NOISE;
    const score = Number(hasSlab) + Number(repeats) - 0.05 * Math.abs(height - 3.1);
    if (score > most + NOISE) [best, most] = [value, score];
  }
  return best;
}

/**
 * Storeys, their heights, the roof above them and the basements, from the marks of each elevation and section. `titled`
 * is the roof that the title of its plan tells.
 */
export function heightsFromLevels(
  levelSets: readonly (readonly number[])[],
  planStoreys = 0,
  basements = 0,
  titled?: "flat" | "gable",
): StudyBuilding {
  const building: StudyBuilding = { evidence: [] };
  const pool = ascending(levelSets.flat());
  if (pool.length === 0) return building;
  const { chain, marks } = bestChain(levelSets, planStoreys);

  const storeys = planStoreys > 0 ? Math.min(chain.length - 1, planStoreys) : chain.length - 1;
  if (storeys > 0) {
    const levels = chain.slice(0, storeys + 1);
    building.floorLevels = levels.slice(0, -1);
    building.storeyHeights = stepsOf(levels).map((height) => round(height, 2));
    building.storeys = planStoreys > 0 ? planStoreys : storeys;
    const heights = metres(building.storeyHeights);
    building.evidence.push(`Στάθμες δαπέδων από όψεις/τομές: ${levelList(levels)} → ύψη ορόφων ${heights} m.`);
    addRoof(building, levels[storeys], marks, titled);
  }
  const low = pool.filter((value) => value < -0.05);
  if (low.length > 0) {
    building.evidence.push(`Στάθμες κάτω από το ±0.00: ${levelList(low)} (φυσικό έδαφος / υπόγειο).`);
  }
  addBasements(building, chain[0], [marks, pool], basements);
  return building;
}

/** Chains that agree support each other. */
function bestChain(
  levelSets: readonly (readonly number[])[],
  planStoreys: number,
): { chain: number[]; marks: readonly number[] } {
  const found = levelSets
    .map(ascending)
    .filter((marks) => marks.length > 0)
    .map((marks) => {
      const { chain, score } = floorChain(marks, planStoreys);
      return { marks, chain, score, steps: stepsOf(planStoreys > 0 ? chain.slice(0, planStoreys + 1) : chain) };
    });
  const agree = (own: readonly number[], other: readonly number[]) =>
    own.length > 0 && other.length >= own.length && own.every((step, i) => Math.abs(step - other[i]) <= SAME + NOISE);
  const scores = found.map(
    (one) => one.score + 3 * found.filter((other) => other !== one && agree(one.steps, other.steps)).length,
  );
  return found[scores.indexOf(Math.max(...scores))];
}

/** Metres that parapets rise above the last slab. */
const [LOWEST_PARAPET, HIGHEST_PARAPET] = [0.3, 1.6];

/**
 * What is marked above the last slab is the parapet of a flat roof or the ridge of a pitched one. What is higher than a
 * parapet is the stair house.
 */
function addRoof(
  building: StudyBuilding,
  top: number,
  marks: readonly number[],
  titled: "flat" | "gable" | undefined,
): void {
  const highest = marks[marks.length - 1];
  const height = round(highest - top, 2);
  if (highest <= top + 0.15 || height > 6) return;
  const parapets =
    titled === "gable" ? [] : marks.filter((mark) => isBetween(mark - top, LOWEST_PARAPET, HIGHEST_PARAPET));
  const parapet = parapets.at(-1) ?? highest;
  const rise = round(parapet - top, 2);
  if (rise <= HIGHEST_PARAPET) {
    building.roof = { type: "flat", parapet: rise };
    building.evidence.push(`Στηθαίο δώματος ${rise.toFixed(2)} m (στάθμη ${levelText(parapet)}).`);
    return;
  }
  if (titled === "flat") return;
  building.roof = { type: "gable" };
  building.evidence.push(
    `Κορφιάς στέγης ${height.toFixed(2)} m πάνω από την τελευταία πλάκα (στάθμη ${levelText(highest)}) → κεκλιμένη στέγη.`,
  );
}

/** Looks for each basement's floor in the first list that has one, the chain's own marks before all others. */
function addBasements(
  building: StudyBuilding,
  ground: number,
  lists: readonly (readonly number[])[],
  count: number,
): void {
  const heights: number[] = [];
  for (let above = ground; heights.length < count; ) {
    const floors = lists
      .map((list) => list.filter((value) => isBetween(above - value, LOWEST_STOREY, HIGHEST_STOREY)))
      .find((list) => list.length > 0);
    if (!floors) break;
    const unusual = (value: number) => round(Math.abs(above - value - 3));
    const floor = floors.reduce((best, value) => (unusual(value) < unusual(best) ? value : best));
    heights.push(round(above - floor, 2));
    above = floor;
  }
  if (heights.length === 0) return;
  building.basementHeights = heights;
  building.evidence.push(`Υπόγειο: δάπεδο στη στάθμη ${levelText(ground - heights[0])} → ύψος ${metres(heights)} m.`);
}

const isBetween = (value: number, from: number, to: number): boolean => value >= from - NOISE && value <= to + NOISE;

const ascending = (values: readonly number[]): number[] =>
  [...new Set(values.map((value) => round(value, 2)))].sort((a, b) => a - b);

const stepsOf = (levels: readonly number[]): number[] => levels.slice(1).map((level, i) => level - levels[i]);

const levelText = (level: number): string => `${level < 0 ? "-" : "+"}${Math.abs(level).toFixed(2)}`;
const levelList = (levels: readonly number[]): string => levels.map(levelText).join(", ");
const metres = (lengths: readonly number[]): string => lengths.map((length) => length.toFixed(2)).join(" / ");

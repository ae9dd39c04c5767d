import { perRecord } from "../../perRecord";
import type { DxfModel } from "../model";
import { straightLines } from "./placements";

/** Drawing units; a wall's thickness is rounded in any measure. */
const SHORTEST = 20;
const LONGEST_LENGTHS = 300;
/** Lengths that may tell, at least, and how often more of them are round in fives than in half feet. */
const ENOUGH = 8;
const CLEARLY = 1.7;

/** Whole lengths that tell by chance alone how many are round in half feet, at least, and the share that would be. */
const MANY = 50;
const BY_CHANCE = 1 / 5;

/** Whether lengths are typed in centimetres, not in inches: whoever draws in these gives a wall so many feet. */
export const isInCentimetres = perRecord(({ entities }: Pick<DxfModel, "entities">): boolean => {
  const lengths = straightLines(entities)
    .filter(
      ({ a, b, length }) => length > SHORTEST && Math.min(Math.abs(a[0] - b[0]), Math.abs(a[1] - b[1])) < 1e-6 * length,
    )
    .map(({ length }) => Number(length.toPrecision(6)));
  const longest = [...new Set(lengths)].sort((p, q) => q - p).slice(0, LONGEST_LENGTHS);
  const roundIn = (step: number) =>
    longest.filter((length) => Math.abs(length - step * Math.round(length / step)) < 0.01).length;
  const whole = roundIn(1);
  const halfFeet = roundIn(6);
  return roundIn(5) >= Math.max(ENOUGH, CLEARLY * halfFeet) || (whole >= MANY && halfFeet <= BY_CHANCE * whole);
});

import { isRecord } from "../isRecord";
import { MAX_STOREYS } from "./params";

export type Range = readonly [least: number, most: number];

/** What a building can have; metres and degrees. */
export const PARAM_RANGES = {
  storeys: [1, MAX_STOREYS],
  storeyHeight: [2, 8],
  slabThickness: [0.1, 0.6],
  groundSlabThickness: [0.1, 1],
  doorHeight: [1.8, 3.5],
  windowSill: [0, 2],
  windowHeight: [0.4, 3],
  stairs: { riserMax: [0.12, 0.22], width: [0.6, 3] },
  balcony: { thickness: [0.1, 0.4], railingHeight: [0.8, 1.5] },
  roof: { pitchDeg: [5, 60], overhang: [0, 2], parapet: [0, 1.5], eavesOffset: [-1.5, 3] },
} as const;

/** The fields of a patch that a building can have, and a line for each of the others. */
export function withinRanges<Patch extends object>(patch: Patch, ranges: object = PARAM_RANGES): [Patch, string[]] {
  const refused: string[] = [];
  const fields = Object.entries(patch).flatMap(([name, value]) => {
    const range = Object.hasOwn(ranges, name) ? (ranges as Record<string, Range | object>)[name] : undefined;
    if (!range) return [[name, value]];
    if (Array.isArray(range)) {
      const [least, most] = range;
      if (value === undefined || (value >= least && value <= most)) return [[name, value]];
      refused.push(`${name} ${value} (από ${least} έως ${most})`);
      return [];
    }
    if (!isRecord(value)) return [];
    const [group, others] = withinRanges(value, range);
    refused.push(...others);
    return Object.keys(group).length > 0 ? [[name, group]] : [];
  });
  return [Object.fromEntries(fields) as Patch, refused];
}

import { round } from "../../geometry/vector";
import type { OpeningKind } from "../../interpretation/record";
import type { BimModel, Opening } from "../model";

/** An imported model with one of its windows as a door, or the other way round. */
export function withOpeningKind(bim: BimModel, opening: Opening, kind: OpeningKind, windowSill: number): BimModel {
  const changed = turnedInto(kind, opening, windowSill);
  const openings = bim.openings.map((one) => (one === opening ? changed : one));
  const doors = openings.filter((one) => one.kind === "door").length;
  return { ...bim, openings, stats: { ...bim.stats, doors, windows: openings.length - doors } };
}

/** The head of the opening stays where it is. */
function turnedInto(kind: OpeningKind, opening: Opening, windowSill: number): Opening {
  const { swing: _, sillBefore, kindInFile = opening.kind, ...rest } = opening;
  const top = opening.sill + opening.height;
  const sill = kind === "door" ? 0 : Math.min(sillBefore ?? windowSill, Math.max(0, top - 0.4));
  return {
    ...rest,
    kind,
    ...(kind !== kindInFile && { kindInFile }),
    sill: round(sill, 3),
    height: round(top - sill, 3),
    ...(kind === "door" && { sillBefore: opening.sill }),
  };
}

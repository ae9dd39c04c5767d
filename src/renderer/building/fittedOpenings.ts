import type { Opening } from "../../shared/bim/model";
import type { OpeningKind } from "../../shared/interpretation/record";
import type { StoredFit } from "../../shared/project/project";

// Openings that were read from the elevations are added after the corrections of the plan, so those don't reach them:
// they are corrected where they are stored. The same fit comes back for an opening of the drawing.

type Fit = StoredFit | undefined;

const indexOf = ({ id }: Opening): number => Number(/^OF\d+-(\d+)$/.exec(id)?.[1] ?? -1);

export function withoutFitted(fit: Fit, opening: Opening): Fit {
  const index = indexOf(opening);
  return fit?.added?.[index] ? { ...fit, added: fit.added.toSpliced(index, 1) } : fit;
}

/** The head of the opening stays where it is. */
export function withFittedKind(fit: Fit, opening: Opening, kind: OpeningKind, windowSill: number): Fit {
  const index = indexOf(opening);
  const entry = fit?.added?.[index];
  if (!fit?.added || !entry) return fit;
  const top = opening.sill + opening.height;
  const sill = kind === "door" ? 0 : Math.min(windowSill, Math.max(0, top - 0.4));
  return { ...fit, added: fit.added.with(index, { ...entry, kind, sill, height: top - sill }) };
}

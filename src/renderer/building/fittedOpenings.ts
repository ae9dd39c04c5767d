import { addedIndex, type FitPlace, OPENING_REACH, type StoredFit } from "../../shared/bim/elevations/storedFit";
import type { Opening } from "../../shared/bim/model";
import type { OpeningKind } from "../../shared/interpretation/record";
import { store } from "../store/store";
import { floorOfStorey } from "./floorOfStorey";

// Openings that were read from the elevations are added after the corrections of the plan, so those don't reach them:
// they are corrected where they are stored. The same fit comes back for an opening of the drawing.

type Fit = StoredFit | undefined;

export function withoutFitted(fit: Fit, opening: Opening): Fit {
  const index = addedIndex(opening.id);
  return fit?.added[index] ? { ...fit, added: fit.added.toSpliced(index, 1) } : fit;
}

/** The head of the opening stays where it is. */
export function withFittedKind(fit: Fit, opening: Opening, kind: OpeningKind, windowSill: number): Fit {
  const index = addedIndex(opening.id);
  const entry = fit?.added[index];
  if (!fit || !entry) return fit;
  const top = opening.sill + opening.height;
  const sill = kind === "door" ? 0 : Math.min(windowSill, Math.max(0, top - 0.4));
  return { ...fit, added: fit.added.with(index, { ...entry, kind, sill, height: top - sill }) };
}

/**
 * The user's word on an opening counts for more than that of the elevations: what they say of that place of a plan is
 * forgotten. Answers the openings that they had taken out of it.
 */
export function overruleFit({ x, y }: Readonly<{ x: number; y: number }>, floorId: string): FitPlace[] {
  const { project, setFit } = store();
  const { fit } = project;
  if (!fit) return [];
  const isMeant = (entry: FitPlace) =>
    Math.hypot(entry.x - x, entry.y - y) <= OPENING_REACH && floorOfStorey(project, entry.storey) === floorId;
  const overruled = fit.removed.filter(isMeant);
  if (overruled.length > 0 || fit.openings.some(isMeant)) {
    const isKept = (entry: FitPlace) => !isMeant(entry);
    setFit({ ...fit, removed: fit.removed.filter(isKept), openings: fit.openings.filter(isKept) });
  }
  return overruled;
}

import { kindOfPiece } from "../../bim/furnitureNames";
import type { FurnitureCandidate } from "./candidates";
import { KIND_OF, type NamedKind } from "./vocabulary";

/** What the names of its blocks say of a drawing's furniture. */
export function labelsOfNames(candidates: readonly FurnitureCandidate[]): Record<number, NamedKind> {
  const labels: Record<number, NamedKind> = {};
  for (const { n, name, size } of candidates) {
    const label = name && KIND_OF.get(kindOfPiece(name, size[0]) ?? "");
    if (label) labels[n] = label;
  }
  return labels;
}

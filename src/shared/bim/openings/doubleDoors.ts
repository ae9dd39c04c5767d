import { midpoint } from "../walls/measures";
import type { PlacedOpening } from "./placeOpenings";

/** Metres. Between two doors stands a jamb; two leaves meet. */
const NO_JAMB = 0.03;

/** The openings with one double door for two leaves that were drawn, or found, as doors of their own. */
export function withDoubleDoors(openings: readonly PlacedOpening[]): PlacedOpening[] {
  const leaves = openings
    .filter(({ kind }) => kind === "door")
    .sort((p, q) => p.wallIndex - q.wallIndex || p.offset - q.offset);
  const doubled = new Map<PlacedOpening, PlacedOpening | null>();
  leaves.forEach((second, i) => {
    const first = leaves[i - 1];
    if (!first || first.wallIndex !== second.wallIndex || doubled.has(first)) return;
    const end = second.offset + second.width;
    if (second.offset - first.offset - first.width > NO_JAMB) return;
    doubled.set(first, {
      ...first,
      width: end - first.offset,
      center: midpoint(first.center, second.center),
      sourceIds: [...first.sourceIds, ...second.sourceIds],
    });
    doubled.set(second, null);
  });
  return openings.flatMap((opening) => (doubled.has(opening) ? (doubled.get(opening) ?? []) : opening));
}

import { dist } from "../../geometry/vector";
import { isInTheWay, isSamePlace, openingOn } from "./openingStretches";
import type { PlacedWalls } from "./placedWalls";
import { NARROWEST, placeOn } from "./placeOpenings";
import type { UserOpenings } from "./planTrace";
import type { WeldedOpening } from "./weldedPlan";

/** The finished openings with the user's word on them. One that he widens over another takes its place. */
export function withUserOpenings(
  drawn: readonly WeldedOpening[],
  placed: PlacedWalls,
  { remove, add }: UserOpenings,
): WeldedOpening[] {
  const struck = new Set(remove.map((place) => openingOn(drawn, place)));
  let openings = drawn.filter((opening) => !struck.has(opening));
  for (const own of add) {
    const place = placeOn(placed, own);
    if (!place || dist(place.a, place.b) < NARROWEST) continue;
    openings = openings.filter((other) => !isInTheWay(place, other));
    // A door of another width opens as it did before.
    const arc = own.kind === "door" && drawn.find((one) => struck.has(one) && isSamePlace(one, place))?.arc;
    openings.push({ kind: own.kind, ...place, ...(arc && { arc }), from: "reading", own });
  }
  return openings;
}

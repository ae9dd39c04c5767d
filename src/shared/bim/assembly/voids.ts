import type { Ring } from "../../geometry/polygon";
import { isOpenBelow } from "../analysis/roomLabels";
import { distToPolygon } from "../spaces";
import { outlines } from "./outlines";
import { rememberPerPlan } from "./rememberPerPlan";
import type { StoreyPlan } from "./storeys";

/** Where a plan says that its storey has no floor. */
export const voidsOf = rememberPerPlan(({ reading }): Ring[] =>
  reading.floor.rooms.filter(isOpenBelow).map(({ polygon }) => polygon),
);

/** Metres between the outlines of one court in the plans of two storeys. */
const SAME_PLACE = 0.3;

/**
 * For each storey the courts in it: a void that begins on the ground and that no floor covers further up lies under the open
 * sky. One that begins higher is the upper part of a room.
 */
export function courtsOf(levels: readonly StoreyPlan[]): Ring[][] {
  let courts: Ring[] = [];
  return levels.map(({ plan, isGround }) => {
    const voids = voidsOf(plan);
    const liesIn = (court: Ring, rings: readonly Ring[]) =>
      rings.some((ring) => court.every((p) => distToPolygon(p, ring) < SAME_PLACE));
    courts = isGround ? voids : courts.filter((court) => liesIn(court, voids) || !liesIn(court, outlines(plan)));
    return courts;
  });
}

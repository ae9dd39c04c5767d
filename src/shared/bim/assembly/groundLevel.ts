import { polygonCentroid } from "../../geometry/polygon";
import { dist } from "../../geometry/vector";
import { distToRing } from "../geometry/ringEdges";
import type { Stair } from "../model";
import type { PlacedOpening } from "../openings/placeOpenings";
import type { BuildParams } from "../params";
import { along, isNear, wallDirection } from "../walls/measures";
import { floorsOf } from "./outlines";
import { leadsDown, storeyStairs } from "./storeyStairs";
import type { StoreyPlan } from "./storeys";

/**
 * The storeys, with the earth round the ground floor as many risers below it as steps lead down from its doors. Without
 * such steps it is level with the floor.
 */
export const onGround = (levels: readonly StoreyPlan[], params: BuildParams): StoreyPlan[] =>
  levels.map((level) => {
    if (!level.isGround) return level;
    const { stairs } = storeyStairs(level, false, params, []);
    const entrances = stairs.filter((stair) => isAtHouse(stair, level) && isBeforeOpening(stair, level));
    return { ...level, yard: Math.min(level.yard, ...entrances.map(({ steps }) => steps[0].elevation)) };
  });

/** Metres between a top step and the floor to which it leads. */
const REACH = 0.35;

/** Whether steps lead down from the floor of the house or a veranda; others lie in the garden. */
export function isAtHouse(stair: Stair, level: StoreyPlan): boolean {
  const { polygon } = stair.steps[stair.steps.length - 1];
  const isAtFloor = floorsOf(level.plan).some((floor) => polygon.some((p) => distToRing(p, floor) < REACH));
  return isAtFloor && leadsDown(stair, level);
}

/** Lines before a blank wall tell nothing of the ground. */
function isBeforeOpening({ steps, direction, tread, width }: Stair, { plan }: StoreyPlan): boolean {
  const { axes, placed } = plan;
  const top = polygonCentroid(steps[steps.length - 1].polygon);
  const ahead = along(top, direction, (tread + REACH) / 2);
  const isBehind = (wall: number) => isNear(ahead, axes[wall], (axes[wall].thickness + REACH) / 2);
  const middleOf = ({ wallIndex, offset, width: own }: PlacedOpening) =>
    along(axes[wallIndex].start, wallDirection(axes[wallIndex]), offset + own / 2);
  return (
    !axes.some((_, wall) => isBehind(wall)) ||
    placed.some(
      (opening) => isBehind(opening.wallIndex) && dist(middleOf(opening), ahead) < (opening.width + width) / 2 + REACH,
    )
  );
}

import { pointInPolygon, type Ring } from "../../geometry/polygon";
import { perp, round } from "../../geometry/vector";
import { edgeWalls } from "../analysis/faceRing";
import { distToRing } from "../geometry/ringEdges";
import type { Wall } from "../model";
import type { BuildParams } from "../params";
import { along, wallDirection, wallMiddle } from "../walls/measures";
import type { WallAxis } from "../walls/wallAxis";
import { isRailed } from "./balconies";
import { outlines } from "./outlines";
import { openAtStairs, type StairHead } from "./stairHeads";
import type { StoreyPlan } from "./storeys";
import { wallRecord } from "./wallRecord";

/** Metres. */
const THICKEST = 0.3;
/** Nobody steps out on a ledge. */
const NARROWEST = 0.8;

/** What keeps people on the roofs of a larger storey below, where the plan draws nothing else. */
export function terraceParapets(
  { storey, plan }: StoreyPlan,
  below: StoreyPlan,
  terraces: readonly Ring[][],
  { roof: { parapet } }: BuildParams,
  heads: readonly StairHead[],
): Wall[] {
  if (!(parapet > 0.05)) return [];
  const rims = outlines(below.plan);
  const outer = [...below.plan.exteriorRefs].map((wall) => below.plan.axes[wall]);
  const isOnRim = (axis: WallAxis) => rims.some((rim) => distToRing(wallMiddle(axis), rim) < axis.thickness / 2 + 0.05);
  return terraces
    .flatMap(([ring, ...holes]) => {
      const isWide = (axis: WallAxis) => {
        const within = along(wallMiddle(axis), perp(wallDirection(axis)), NARROWEST);
        return pointInPolygon(within, ring) && !holes.some((hole) => pointInPolygon(within, hole));
      };
      return edgeWalls(ring, outer, THICKEST).filter((axis) => isOnRim(axis) && isWide(axis));
    })
    .filter((axis) => !isRailed(wallMiddle(axis), plan))
    .flatMap((axis) => openAtStairs([axis.start, axis.end], heads).map(([start, end]) => ({ ...axis, start, end })))
    .map((axis, k) =>
      wallRecord(axis, {
        id: `PW${storey.index}-T${k}`,
        storey: storey.index,
        height: round(parapet, 3),
        elevation: storey.elevation,
        isExterior: true,
        isPartition: false,
        kind: "parapet",
      }),
    );
}

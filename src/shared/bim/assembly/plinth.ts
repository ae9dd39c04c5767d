import { pointInPolygon, type Ring } from "../../geometry/polygon";
import { round } from "../../geometry/vector";
import { edgeWalls } from "../analysis/faceRing";
import { distToRing } from "../geometry/ringEdges";
import type { Slab, Wall } from "../model";
import { outlineOf } from "../spaces";
import { wallMiddle } from "../walls/measures";
import type { WallAxis } from "../walls/wallAxis";
import { outlines } from "./outlines";
import type { StoreyPlan } from "./storeys";
import { wallRecord } from "./wallRecord";

/** Metres. */
const THICKEST = 0.3;
/** Into the earth, which is not quite even. */
const DEPTH = 0.1;

/** What carries a raised ground floor and its verandas, where no cellar does. */
export function plinth(ground: StoreyPlan, cellar: StoreyPlan | undefined, slabs: readonly Slab[]): Wall[] {
  const { storey, plan, yard } = ground;
  const carriers = cellar ? outlines(cellar.plan) : [];
  const outer = [...plan.exteriorRefs].map((wall) => plan.axes[wall]);
  const own = slabs.filter((slab) => slab.storey === storey.index);
  const isAt = (axis: WallAxis, ring: Ring) =>
    distToRing(wallMiddle(axis), ring) < axis.thickness / 2 + 0.05 || pointInPolygon(wallMiddle(axis), ring);
  return own
    .flatMap((slab) => {
      const height = slab.elevation - slab.thickness - yard;
      if (height < 0.01) return [];
      const beside = slab.kind === "balcony" ? [...outlines(plan), ...carriers] : carriers;
      const axes = edgeWalls(outlineOf(slab), outer, THICKEST);
      return axes.filter((axis) => !beside.some((ring) => isAt(axis, ring))).map((axis) => ({ axis, height }));
    })
    .map(({ axis, height }, k) =>
      wallRecord(axis, {
        id: `PB-${k}`,
        storey: -1,
        height: round(height + DEPTH, 3),
        elevation: round(yard - DEPTH, 3),
        isExterior: true,
        isPartition: false,
        kind: "plinth",
      }),
    );
}

import { ccw, pointInPolygon, type Ring } from "../../geometry/polygon";
import { simplifyRing } from "../analysis/simplifyRing";
import type { PlanAnalysis } from "../analysis/types";
import { distToRing } from "../geometry/ringEdges";
import { unionRings } from "../geometry/ringUnion";
import type { Slab } from "../model";
import type { BuildParams } from "../params";
import type { Elements } from "./elements";
import { rememberPerPlan } from "./rememberPerPlan";
import { outlines } from "./storeyElements";
import type { StoreyPlan } from "./storeys";

/** `holes[s]` are those that the stairs of storey s need in the floor above it. */
export function addFloors(
  elements: Elements,
  levels: readonly StoreyPlan[],
  holes: Ring[][],
  params: BuildParams,
): void {
  for (const [s, level] of levels.entries()) {
    elements.slabs.push(...floorSlabs(level, levels[s - 1], holes[s - 1] ?? [], params));
  }
}

function floorSlabs(
  { storey, plan }: StoreyPlan,
  below: StoreyPlan | undefined,
  holes: readonly Ring[],
  params: BuildParams,
): Slab[] {
  if (!plan.slabRing) return [];
  return floorRings(plan, below?.plan).map((ring, k) => ({
    id: `SL${storey.index}${k > 0 ? `-${k}` : ""}`,
    storey: storey.index,
    polygon: [ring, ...holes.filter((hole) => hole.every((p) => pointInPolygon(p, ring)))],
    thickness: below ? params.slabThickness : params.groundSlabThickness,
    elevation: storey.elevation,
    kind: "floor",
  }));
}

function floorRings(plan: PlanAnalysis, below: PlanAnalysis | undefined): Ring[] {
  const rings = outlines(plan);
  if (!below) return rings;
  if (plan === below || !outlines(below).some((ring) => ring.some((p) => !reaches(rings, p)))) return rings;
  const united = unionWithBelow(plan)(below);
  return united.length > 0 ? united : rings;
}

const reaches = (rings: readonly Ring[], p: Ring[number]): boolean =>
  rings.some((ring) => pointInPolygon(p, ring) || distToRing(p, ring) <= 0.05);

/** A floor is the ceiling of the storey below too, and covers it where that one is larger. */
const unionWithBelow = rememberPerPlan((plan) =>
  rememberPerPlan((below): Ring[] =>
    unionRings([...outlines(below), ...outlines(plan)]).map((ring) => simplifyRing(ccw(ring))),
  ),
);

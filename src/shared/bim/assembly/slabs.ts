import { ccw, type Ring } from "../../geometry/polygon";
import { simplifyRing } from "../analysis/simplifyRing";
import type { PlanAnalysis } from "../analysis/types";
import { uncovered, unionRings } from "../geometry/ringUnion";
import type { Railing, Slab, Stair } from "../model";
import type { BuildParams } from "../params";
import { distToPolygon, holesOf } from "../spaces";
import { freeEdges } from "./balconies";
import type { Elements } from "./elements";
import { outlines } from "./outlines";
import { rememberPerPlan } from "./rememberPerPlan";
import { openAtStairs, stairHeads } from "./stairHeads";
import { stairWell } from "./stairWell";
import type { StoreyPlan } from "./storeys";
import { terraceParapets } from "./terraces";

/** `wells[s]` are the steps of each stair of storey s that need a hole in the floor above it. */
export function addFloors(
  elements: Elements,
  levels: readonly StoreyPlan[],
  wells: Ring[][][],
  params: BuildParams,
): void {
  for (const [s, level] of levels.entries()) {
    if (!level.plan.slabRing) continue;
    const below = levels[s - 1];
    const floor = below ? floorOver(level.plan)(below.plan) : storeyFloor(level.plan);
    const thickness = below ? params.slabThickness : params.groundSlabThickness;
    const slabs = floorSlabs(level, floor, wells[s - 1] ?? [], thickness);
    elements.slabs.push(...slabs);
    // Further down the next flight stands over the way down.
    if (s === levels.length - 1) elements.railings.push(...wellRailings(level, slabs, elements.stairs, params));
    // What a cellar reaches out of the house lies in the garden.
    if (below && level.storey.elevation > 0) {
      const heads = stairHeads(elements.stairs, level.storey.elevation);
      elements.walls.push(...terraceParapets(level, below, floor.terraces, params, heads));
    }
  }
}

/** Round the way down, but for where the stair arrives. */
function wellRailings(
  { storey: { index, elevation }, plan }: StoreyPlan,
  slabs: readonly Slab[],
  stairs: readonly Stair[],
  { balcony }: BuildParams,
): Railing[] {
  const heads = stairHeads(stairs, elevation);
  return slabs
    .flatMap(holesOf)
    .flatMap((well) => freeEdges(well, plan).flatMap((path) => openAtStairs(path, heads)))
    .map((path, k) => ({
      id: `RW${index}-${k}`,
      storey: index,
      path,
      closed: false,
      elevation,
      height: balcony.railingHeight,
    }));
}

interface Floor {
  rings: Ring[];
  /** What the storey's own walls enclose. */
  enclosed: Ring[];
  /** The parts that no storey stands on, each with its holes. */
  terraces: Ring[][];
}

const floorSlabs = (
  { storey: { index, elevation }, plan }: StoreyPlan,
  { rings, enclosed, terraces }: Floor,
  wells: readonly Ring[][],
  thickness: number,
): Slab[] =>
  rings.map((ring, k) => {
    const isOnIt = (outline: Ring) => outline.every((p) => distToPolygon(p, ring) < 0.05);
    const open = terraces.filter(([outline]) => isOnIt(outline));
    return {
      id: `SL${index}${k > 0 ? `-${k}` : ""}`,
      storey: index,
      polygon: [ring, ...wells.flatMap((steps) => stairWell(steps, plan, ring))],
      thickness,
      elevation,
      kind: "floor",
      ...(open.length > 0 && { terraces: open, enclosed: enclosed.filter(isOnIt) }),
    };
  });

function storeyFloor(plan: PlanAnalysis): Floor {
  const rings = outlines(plan);
  return { rings, enclosed: rings, terraces: [] };
}

/** A floor is the ceiling of the storey below too, and covers it where that one is larger. */
const floorOver = rememberPerPlan((plan) =>
  rememberPerPlan((below): Floor => {
    const floor = storeyFloor(plan);
    const isSame = floor.rings.every((ring, k) => ring === outlines(below)[k]);
    const terraces = isSame ? [] : uncovered(outlines(below), floor.rings);
    if (terraces.length === 0) return floor;
    const united = unionRings([...outlines(below), ...floor.rings]).map((ring) => simplifyRing(ccw(ring)));
    return { ...floor, rings: united, terraces };
  }),
);

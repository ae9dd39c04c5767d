import { ccw, pointInPolygon, type Ring } from "../../geometry/polygon";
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
import { voidsOf } from "./voids";

/**
 * `wells[s]` are the steps of each stair of storey s that need a hole in the floor above it, `courts[s]` what of it lies open
 * to the sky.
 */
export function addFloors(
  elements: Elements,
  levels: readonly StoreyPlan[],
  wells: Ring[][][],
  courts: Ring[][],
  params: BuildParams,
): void {
  for (const [s, level] of levels.entries()) {
    if (!level.plan.slabRing) continue;
    const below = levels[s - 1];
    const floor = below ? floorOver(level.plan)(below.plan) : storeyFloor(level.plan);
    const thickness = below ? params.slabThickness : params.groundSlabThickness;
    const voids = [...new Set([...voidsOf(level.plan), ...courts[s]])];
    const slabs = floorSlabs(level, floor, { wells: wells[s - 1] ?? [], voids }, thickness);
    elements.slabs.push(...slabs);
    // Further down the next flight stands over the way down.
    const open = s === levels.length - 1 ? slabs.flatMap(holesOf) : voids;
    if (below) elements.railings.push(...wellRailings(level, open, elements.stairs, params));
    // What a cellar reaches out of the house lies in the garden.
    if (below && level.storey.elevation > 0) {
      const heads = stairHeads(elements.stairs, level.storey.elevation);
      elements.walls.push(...terraceParapets(level, below, floor.terraces, params, heads));
    }
  }
}

/** Round the way down and round voids, but for where the stair arrives. */
function wellRailings(
  { storey: { index, elevation }, plan }: StoreyPlan,
  holes: readonly Ring[],
  stairs: readonly Stair[],
  { balcony }: BuildParams,
): Railing[] {
  const heads = stairHeads(stairs, elevation);
  return holes
    .flatMap((hole) => freeEdges(hole, plan).flatMap((path) => openAtStairs(path, heads)))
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
  { wells, voids }: { wells: readonly Ring[][]; voids: readonly Ring[] },
  thickness: number,
): Slab[] =>
  rings.map((ring, k) => {
    const ways = wells.flatMap((steps) => stairWell(steps, plan, ring));
    const inside = voids.filter((hole) => hole.every((p) => pointInPolygon(p, ring)));
    const isOnIt = (outline: Ring) => outline.every((p) => distToPolygon(p, ring) < 0.05);
    const open = terraces.filter(([outline]) => isOnIt(outline));
    return {
      id: `SL${index}${k > 0 ? `-${k}` : ""}`,
      storey: index,
      // A stair may lead up through a void.
      polygon: [ring, ...(inside.length > 0 ? unionRings([...ways, ...inside]) : ways)],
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

import { dist } from "../../geometry/vector";
import { isManual } from "../openings/placeOpenings";
import type { DoorArc, KnownPlan, OpeningCluster, PlanCollection } from "../plan/types";
import { joinWalls } from "../walls/joinWalls";
import { wallLength } from "../walls/measures";
import { THICKEST_PARTITION } from "../walls/wallAxis";
import type { FoundWalls } from "./drawnWalls";

/** The walls of a plan that states them. Their openings come with the plan too. */
export function knownWalls({ walls, edges }: KnownPlan, doorArcs: DoorArc[]): FoundWalls {
  const axes = walls
    .filter((wall) => wallLength(wall) > 0.03)
    .map(({ start, end, thickness }) => ({
      start,
      end,
      thickness,
      ids: [],
      partition: thickness <= THICKEST_PARTITION,
      startExt: 0,
      endExt: 0,
    }));
  return {
    axes: joinWalls(axes, 0.1),
    links: [],
    piers: [],
    gaps: [],
    symbols: { openings: [], doorArcs },
    pairCoverage: 0,
    thicknessModes: [],
    drawn: { lines: edges, doors: [], panes: [] },
  };
}

/** The openings of such a plan. */
export const knownOpenings = (plan: KnownPlan): OpeningCluster[] =>
  plan.openings.map(({ kind, a, b }) => ({
    kind,
    points: [a, b],
    arcRadii: [],
    segLengths: [dist(a, b)],
    sourceIds: [],
    blockName: "plan",
  }));

/**
 * The collection of such a plan: nothing is to be found in its linework, but all else that its layers say holds. To a
 * plan that nobody stated the user adds openings.
 */
export const withoutLinework = (col: PlanCollection, isFound: boolean): PlanCollection => ({
  ...col,
  wallSegments: [],
  partitionSegments: [],
  wallArcs: [],
  openings: isFound ? col.openings.filter(isManual) : [],
  looseSegments: [],
  looseArcs: [],
});

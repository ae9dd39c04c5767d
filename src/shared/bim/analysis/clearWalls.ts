import type { Interpretation } from "../../interpretation/record";
import { withoutLeaves } from "../openings/leaves";
import type { PlanCollection } from "../plan/types";
import { withoutCrosses } from "../roles/crosses";
import { withoutLetters } from "../roles/letters";
import { linesOfPlans } from "../roles/sheetParts";
import { mixedLayers, wallsAmongClutter, withColumns } from "../roles/wallsAmongClutter";
import { splitTreads } from "../stairs/treadsAmongWalls";

/**
 * The plan with nothing but walls on its wall layers. What else was drawn there goes where it belongs: the leaves of
 * doors, and the treads of stairs.
 */
export function withClearWalls(plan: PlanCollection, interp: Interpretation): PlanCollection {
  const { wallSegments, partitionSegments, swings, looseSegments, doorLines } = plan;
  const shut = withoutLeaves(wallSegments, swings);
  const ownWalls = withoutCrosses(wallsAmongClutter(withoutLetters(shut), mixedLayers(interp), swings));
  const walls = splitTreads(linesOfPlans(withColumns(ownWalls, looseSegments, plan.openings), plan));
  const found = new Set(ownWalls);
  const partitions = splitTreads(withoutLeaves(partitionSegments, swings));
  const still = new Set(shut);
  return {
    ...plan,
    wallSegments: walls.others,
    partitionSegments: partitions.others,
    doorLines: [...doorLines, ...wallSegments.filter((line) => !still.has(line))],
    looseSegments: [...looseSegments, ...walls.treads, ...partitions.treads],
    clutter: shut.filter((line) => !found.has(line)),
  };
}

import type { Interpretation } from "../../interpretation/record";
import { withoutLeaves } from "../openings/leaves";
import { onPlanLayers } from "../plan/layerFilter";
import type { PlanCollection, PlanSegment } from "../plan/types";
import { withoutBaths } from "../roles/baths";
import { withoutCrosses } from "../roles/crosses";
import { withoutLamps } from "../roles/lamps";
import { withoutLetters } from "../roles/letters";
import { withoutLevelMarks } from "../roles/levelMarks";
import { otherFaces } from "../roles/otherFaces";
import { roundSteps } from "../roles/roundSteps";
import { linesOfPlans } from "../roles/sheetParts";
import { withoutThings } from "../roles/thingsAmongWalls";
import { mixedLayers, wallsAmongClutter, withColumns } from "../roles/wallsAmongClutter";
import { dividedBands } from "../stairs/dividedBands";
import { splitTreads } from "../stairs/treadsAmongWalls";

/**
 * The plan with nothing but walls on its wall layers. What else was drawn there goes where it belongs: the leaves of
 * doors, and the treads of stairs.
 */
export function withClearWalls(plan: PlanCollection, interp: Interpretation): PlanCollection {
  const { wallSegments, partitionSegments, swings, looseSegments, otherSegments, doorLines } = plan;
  const shut = withoutLeaves(wallSegments, swings);
  const { others, treads } = splitTreads(shut);
  const bands = new Set(dividedBands(others));
  const steps = new Set(roundSteps(plan.wallArcs).map(({ id }) => id));
  const straight = shut.filter(({ ids }) => !ids.some((id) => steps.has(id)));
  const silent = withoutLevelMarks(withoutLetters(withoutBaths(straight)), plan.allTexts);
  const elsewhere = [...looseSegments, ...otherSegments.filter(onPlanLayers())];
  const faces = [...silent, ...otherFaces([...silent, ...partitionSegments], elsewhere)];
  const ownWalls = withoutCrosses(wallsAmongClutter(faces, mixedLayers(interp), swings));
  const found = new Set(ownWalls);
  const ownPartitions = withoutLeaves(partitionSegments, swings);
  const texts = plan.allTexts.map(({ position }) => position);
  const own = new Set(withoutLamps(withoutThings([...ownWalls, ...ownPartitions], texts)));
  const ofStairs = new Set(treads);
  const isOwn = (line: PlanSegment) => own.has(line) && !ofStairs.has(line) && !bands.has(line);
  const walls = linesOfPlans(withColumns(ownWalls.filter(isOwn), looseSegments, plan.openings), plan);
  const partitions = splitTreads(ownPartitions.filter(isOwn));
  const panes = splitTreads(plan.glazing);
  const still = new Set(shut);
  return {
    ...plan,
    wallSegments: walls,
    wallArcs: plan.wallArcs.filter(({ id }) => !steps.has(id)),
    partitionSegments: partitions.others,
    glazing: panes.others,
    doorLines: [...doorLines, ...wallSegments.filter((line) => !still.has(line))],
    looseSegments: [...looseSegments, ...treads, ...partitions.treads, ...panes.treads],
    clutter: others.filter((line) => !found.has(line) || bands.has(line)),
  };
}

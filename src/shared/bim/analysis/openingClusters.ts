import { bboxCenter, bboxOfPoints } from "../../geometry/box";
import { dist, type Point } from "../../geometry/vector";
import type { InterpretationOverrides } from "../../interpretation/record";
import { isManual } from "../openings/placeOpenings";
import type { KnownPlan, OpeningCluster } from "../plan/types";

/** The openings of a plan whose walls and openings are known. */
export const knownOpenings = (plan: KnownPlan): OpeningCluster[] =>
  plan.openings.map(({ kind, a, b }) => ({
    kind,
    points: [a, b],
    arcRadii: [],
    segLengths: [dist(a, b)],
    sourceIds: [],
    blockName: "plan",
  }));

/** Without the openings that the user took away. What the user placed there later stays. */
export const withoutRemoved = (
  clusters: readonly OpeningCluster[],
  { removedOpenings }: InterpretationOverrides,
): OpeningCluster[] =>
  clusters.filter((cluster) => {
    const center = isManual(cluster) ? null : centerOf(cluster);
    return !center || !removedOpenings.some(({ x, y }) => dist(center, [x, y]) < 0.5);
  });

function centerOf({ points }: OpeningCluster): Point | null {
  const box = bboxOfPoints(points);
  return box && bboxCenter(box);
}

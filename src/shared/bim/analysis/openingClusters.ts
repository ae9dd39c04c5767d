import { bboxCenter, bboxOfPoints } from "../../geometry/box";
import { distPointSeg } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";
import type { InterpretationOverrides } from "../../interpretation/record";
import { isManual } from "../openings/placeOpenings";
import type { DoorArc, KnownPlan, OpeningCluster } from "../plan/types";
import type { WallGap } from "../walls/bridgeGaps";
import { along, wallDirection } from "../walls/measures";
import type { WallAxis } from "../walls/wallAxis";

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

/** An opening for each gap in a wall where no symbol stands. */
export function gapOpenings(
  gaps: readonly WallGap[],
  axes: readonly WallAxis[],
  exteriorRefs: ReadonlySet<number>,
  symbols: readonly OpeningCluster[],
  doorArcs: readonly DoorArc[],
): OpeningCluster[] {
  const symbolCenters = symbols.map(centerOf).filter((symbol) => symbol !== null);
  return gaps.flatMap((gap): OpeningCluster[] => {
    const { wallIndex, offset, width, center } = gap;
    const near = Math.max(0.6, width <= 1.6 ? width : width / 2);
    if (symbolCenters.some((symbol) => dist(symbol, center) < near)) return [];
    // Not from the offset: the corner joins have moved the wall's start since.
    const direction = wallDirection(axes[wallIndex]);
    const from = along(center, direction, -width / 2);
    const to = along(center, direction, width / 2);
    const hasSwing = doorArcs.some(
      (arc) => dist(arc.center, center) < width / 2 + 0.35 || distPointSeg(arc.center, from, to) < 0.35,
    );
    return [
      {
        kind: hasSwing || !exteriorRefs.has(wallIndex) ? "door" : "window",
        points: [from, to],
        arcRadii: [],
        segLengths: [width],
        sourceIds: [],
        blockName: `gap:${wallIndex}:${offset.toFixed(2)}`,
      },
    ];
  });
}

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

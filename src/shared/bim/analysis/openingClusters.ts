import { bboxCenter, bboxOfPoints } from "../../geometry/box";
import { distPointSeg } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";
import type { InterpretationOverrides, OpeningKind } from "../../interpretation/record";
import { isManual, nearestWall } from "../openings/placeOpenings";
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

/**
 * The symbols of a drawing, and an opening for each gap in a wall where none stands. The symbol of a door beside a
 * corner lies as near to one wall as to the other; one that reaches across a gap from jamb to jamb belongs there.
 */
export function fillGaps(
  symbols: readonly OpeningCluster[],
  gaps: readonly WallGap[],
  axes: readonly WallAxis[],
  exteriorRefs: ReadonlySet<number>,
  doorArcs: readonly DoorArc[],
): OpeningCluster[] {
  const placed = symbols.map(({ points }) => {
    const box = bboxOfPoints(points);
    return { center: box && bboxCenter(box), wall: box ? nearestWall(box, axes) : -1 };
  });
  const settled = new Set<number>();
  const open = gaps.filter(({ wallIndex, width, center }) => {
    const near = Math.max(0.6, width <= 1.6 ? width : width / 2);
    const symbol = placed.findIndex((s) => s.center && s.wall === wallIndex && dist(s.center, center) < near);
    settled.add(symbol);
    return symbol < 0;
  });

  const clusters = [...symbols];
  for (const gap of open) {
    const wall = axes[gap.wallIndex];
    const ends = gapEnds(gap, wall);
    const astray = symbols.findIndex(
      (symbol, i) => !settled.has(i) && !isManual(symbol) && reachesAcross(symbol, ends, wall.thickness),
    );
    if (astray >= 0) {
      settled.add(astray);
      clusters[astray] = { ...symbols[astray], points: ends };
    } else {
      const kind = hasSwing(gap, ends, doorArcs) || !exteriorRefs.has(gap.wallIndex) ? "door" : "window";
      clusters.push(gapOpening(gap, ends, kind));
    }
  }
  return clusters;
}

/** Not from the gap's offset: the corner joins have moved the wall's start since. */
function gapEnds({ center, width }: WallGap, wall: WallAxis): [Point, Point] {
  const direction = wallDirection(wall);
  return [along(center, direction, -width / 2), along(center, direction, width / 2)];
}

const reachesAcross = ({ points }: OpeningCluster, ends: readonly Point[], thickness: number): boolean =>
  ends.every((end) => points.some((p) => dist(p, end) <= thickness / 2 + 0.2));

const hasSwing = ({ center, width }: WallGap, [from, to]: [Point, Point], arcs: readonly DoorArc[]): boolean =>
  arcs.some((arc) => dist(arc.center, center) < width / 2 + 0.35 || distPointSeg(arc.center, from, to) < 0.35);

const gapOpening = ({ wallIndex, offset, width }: WallGap, points: Point[], kind: OpeningKind): OpeningCluster => ({
  kind,
  points,
  arcRadii: [],
  segLengths: [width],
  sourceIds: [],
  blockName: `gap:${wallIndex}:${offset.toFixed(2)}`,
});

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

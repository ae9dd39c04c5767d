/*
 * Turns the analysis of a drawing into the walls, openings and stairs that corrections start from.
 * Walls keep the order of the axes, because openings refer to them by index while `n` counts from
 * 1. Thicknesses pass unconverted, so `toLocal` may move points but must not scale them, and the
 * arcs must already be in its target coordinates.
 */
import type { PlanAnalysis } from "../../bim/analysis/types";
import { spanOf } from "../../bim/openings/openingPlace";
import { convexHull } from "../../geometry/hull";
import { dist, type Point } from "../../geometry/vector";
import type { CadArc, CadGeometry } from "./cadGeometry";
import type { PlanBase, WeldedOpening } from "./weldedPlan";

/** What was found in a drawing, for corrections; `toLocal` leads there from the metres of its model. */
export const drawnBase = (
  { axes, exteriorRefs, placed, col }: PlanAnalysis,
  toLocal: (p: Point) => Point,
  arcs: CadGeometry["doorArcs"] = [],
): PlanBase => ({
  walls: axes.map(({ start, end, thickness }, i) => ({
    a: toLocal(start),
    b: toLocal(end),
    thickness,
    exterior: exteriorRefs.has(i),
    n: i + 1,
  })),
  openings: placed.map((opening): WeldedOpening => {
    const { kind, wallIndex } = opening;
    const span = spanOf(opening, axes[wallIndex]);
    const [a, b] = [toLocal(span.a), toLocal(span.b)];
    const arc = kind === "door" ? swingBetween(a, b, arcs) : null;
    // Spreading null adds nothing, so an opening without a swing has no `arc` key.
    return { kind, a, b, wall: wallIndex, ...(arc && { arc }), from: "reading" };
  }),
  stairs: col.stairs.flatMap(({ points, segments }) => {
    const polygon = convexHull(points.map(toLocal));
    // Fewer than three corners enclose no area, so such a stair is left out together with its
    // lines.
    if (polygon.length < 3) return [];
    return [{ polygon, lines: segments.map(({ a, b }): [Point, Point] => [toLocal(a), toLocal(b)]) }];
  }),
});

/** The drawn swing that fits a door and hinges nearest to one of its ends. */
function swingBetween(a: Point, b: Point, arcs: readonly CadArc[]): CadArc | null {
  const width = dist(a, b);
  let nearest: CadArc | null = null;
  // Metres from hinge to door end; it shrinks to the best distance so far.
  let least = 0.4;
  for (const arc of arcs) {
    const away = Math.min(dist(arc.center, a), dist(arc.center, b));
    // A door of 0.9 accepts radii within 0.315 of its width, about 0.59 to 1.21; below roughly
    // 0.71 the fixed 0.25 takes over.
    if (Math.abs(arc.radius - width) > Math.max(0.25, 0.35 * width) || away > least) continue;
    // On a tie the earlier arc stays, while a first one at exactly 0.4 still counts.
    if (nearest && away === least) continue;
    nearest = arc;
    least = away;
  }
  return nearest;
}

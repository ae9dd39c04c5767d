import { angleDiff, segAngle } from "../../geometry/segment";
import { dist, dot, norm, perp, sub } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { PlanSegment } from "../plan/types";

/** Metres. */
const [SHORTEST, LONGEST] = [1.5, 6];
/** From the middle to either edge: panes lie nearer to the faces of their wall. */
const [SHALLOWEST, DEEPEST] = [0.2, 0.4];
const SAME = 0.015;

/**
 * The lines of two steps before a house, and of the bands between the pillars of its porch, where these are drawn like
 * walls: along a line of the house run two others, equally long, one step apart. More steps than two are a stair.
 */
export function dividedBands(lines: readonly PlanSegment[]): PlanSegment[] {
  const long = lines.filter(({ a, b }) => dist(a, b) > SHORTEST);
  const near = findByPlace(long, ({ a, b }) => boxOfLine(a, b));
  return long.flatMap((middle) => {
    const length = dist(middle.a, middle.b);
    if (length > LONGEST) return [];
    const way = norm(sub(middle.b, middle.a));
    const beside = near(boxOfLine(middle.a, middle.b), 2 * DEEPEST + SAME).flatMap((line) => {
      const [from, to] = [line.a, line.b].map((p) => dot(sub(p, middle.a), way)).sort((p, q) => p - q);
      const away = dot(sub(line.a, middle.a), perp(way));
      const runsAlong = angleDiff(segAngle(line), segAngle(middle)) < 0.01 && from < SAME && to > length - SAME;
      return runsAlong && Math.abs(away) > SAME ? [{ line, away, isLonger: to - from > length + 2 * SAME }] : [];
    });
    const at = (place: number) => beside.find(({ away }) => Math.abs(away - place) < SAME);
    const edge = beside.find(({ away, isLonger }) => !isLonger && Math.abs(away) < DEEPEST && at(-away)?.isLonger);
    const isBand = edge && !at(2 * edge.away) && beside.every(({ away }) => Math.abs(away) > SHALLOWEST);
    return isBand ? [middle, edge.line] : [];
  });
}

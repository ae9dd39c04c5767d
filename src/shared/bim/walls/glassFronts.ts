import { angleDiff, lineSignedDist, projParam, segAngle } from "../../geometry/segment";
import { dist, norm, type Point, perp, sub } from "../../geometry/vector";
import type { OpeningCluster, PlanSegment } from "../plan/types";
import { along, isNear, midpoint, pointBetween, wallAngle } from "./measures";
import { mergeCollinearSegments } from "./mergeSegments";
import type { WallAxis } from "./wallAxis";
import { WallIndex } from "./wallIndex";

const SHORTEST = 0.8;
const DEEPEST = 0.35;
const REACH = 0.35;

/** Gives a wall, all window, to glazing that stands in none: a curtain wall, a shop front, a glass partition. */
export function glassFronts(
  input: readonly WallAxis[],
  glazing: readonly PlanSegment[],
  isSolid: (p: Point) => boolean,
): { walls: WallAxis[]; symbols: OpeningCluster[] } {
  const index = new WallIndex(input);
  const isInWall = (line: PlanSegment) =>
    [0.2, 0.5, 0.8].filter((t) => {
      const p = pointBetween(line.a, line.b, t);
      return index
        .near(index.thickest + 0.35, p)
        .some((wall) => angleDiff(wallAngle(wall), segAngle(line)) < 0.1 && isNear(p, wall, wall.thickness / 2 + 0.3));
    }).length > 1;
  const runs = mergeCollinearSegments(
    glazing.filter((line) => !isInWall(line)),
    0.01,
    0.3,
  )
    .filter((line) => dist(line.a, line.b) >= SHORTEST && !isInWall(line))
    .sort((p, q) => dist(q.a, q.b) - dist(p.a, p.b));
  const fronts: { line: PlanSegment; low: number; high: number }[] = [];
  for (const line of runs) {
    const same = fronts.find((front) => {
      if (angleDiff(segAngle(front.line), segAngle(line)) > 0.02) return false;
      const offset = lineSignedDist(front.line.a, front.line.b, line.a);
      if (Math.max(offset, front.high) - Math.min(offset, front.low) > DEEPEST) return false;
      const s = [projParam(front.line.a, front.line.b, line.a), projParam(front.line.a, front.line.b, line.b)].sort(
        (v, w) => v - w,
      );
      const common = Math.min(s[1], dist(front.line.a, front.line.b)) - Math.max(0, s[0]);
      if (common < 0.5 * dist(line.a, line.b)) return false;
      front.low = Math.min(front.low, offset);
      front.high = Math.max(front.high, offset);
      return true;
    });
    if (!same) fronts.push({ line, low: 0, high: 0 });
  }
  const made = fronts.map(({ line, low, high }): WallAxis => {
    const side = perp(norm(sub(line.b, line.a)));
    const move = (p: Point) => along(p, side, (low + high) / 2);
    return {
      start: move(line.a),
      end: move(line.b),
      thickness: Math.max(0.06, Math.min(0.2, high - low)),
      ids: line.ids,
      partition: false,
      startExt: 0,
      endExt: 0,
    };
  });
  const all = new WallIndex([...input, ...made]);
  const holds = (p: Point, own: WallAxis) =>
    [0, 0.1, 0.2, 0.3].some((t) => isSolid(along(p, norm(sub(p, midpoint(own.start, own.end))), t))) ||
    all.near(REACH + all.thickest, p).some((wall) => wall !== own && isNear(p, wall, wall.thickness / 2 + REACH));
  const kept = made.filter((wall) => holds(wall.start, wall) && holds(wall.end, wall));
  const symbols = kept.map(
    (wall): OpeningCluster => ({
      kind: "window",
      points: [wall.start, wall.end],
      arcRadii: [],
      segLengths: [dist(wall.start, wall.end)],
      sourceIds: wall.ids,
      jambs: [wall.start, wall.end],
    }),
  );
  return { walls: kept, symbols };
}

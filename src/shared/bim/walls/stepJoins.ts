import { angleDiff } from "../../geometry/segment";
import { cross, dot, type Point, perp, sub } from "../../geometry/vector";
import type { OpeningCluster } from "../plan/types";
import { along, isNear, pointBetween, wallAngle } from "./measures";
import { symbolStretch } from "./symbolCover";
import type { WallAxis } from "./wallAxis";
import { isFreeEnd, outwardAt, type WallEnd } from "./wallEnds";
import { WallIndex } from "./wallIndex";

/** Two parallel walls whose free ends stand side by side, a little apart. */
interface Step {
  wall: WallAxis;
  end: WallEnd;
  /** Away from the wall. */
  outward: Point;
  next: WallAxis;
  nextEnd: WallEnd;
  /** Where the next wall's end lies, seen from this end: metres ahead, and metres to the left. */
  ahead: number;
  aside: number;
}

/** The short wall that closes a step. */
interface Return {
  step: Step;
  from: Point;
  to: Point;
  /** Share of it that the drawing fills as wall. */
  cover: number;
}

/**
 * Closes a façade that steps where the return between two parallel walls was lost to a column or a broken face line.
 * It is added where the drawing has wall, and both walls run to it. `added` counts the returns.
 */
export function stepJoins(
  input: readonly WallAxis[],
  inBody: (p: Point) => boolean,
  openings: readonly OpeningCluster[],
): { walls: WallAxis[]; added: number } {
  const drawn = input.map((wall) => ({ ...wall }));
  const index = new WallIndex(drawn);
  // The returns close the ends they meet, but never take part in a step themselves.
  const returns = new Set<WallAxis>();
  for (const wall of drawn) {
    for (const end of ["start", "end"] as const) {
      const best = bestReturn(findSteps(wall, end, index, returns, openings), inBody);
      if (!best) continue;
      const { step, from, to } = best;
      const { next, nextEnd } = step;
      wall[end] = from;
      next[nextEnd] = to;
      const thickness = Math.min(wall.thickness, next.thickness);
      const partition = wall.partition && next.partition;
      const added = { start: from, end: to, thickness, ids: [], partition, startExt: 0, endExt: 0 };
      returns.add(added);
      index.add(added);
      index.moved(wall);
      index.moved(next);
    }
  }
  return { walls: [...drawn, ...returns], added: returns.size };
}

function findSteps(
  wall: WallAxis,
  end: WallEnd,
  walls: WallIndex<WallAxis>,
  returns: ReadonlySet<WallAxis>,
  openings: readonly OpeningCluster[],
): Step[] {
  if (!isFreeEnd(wall, end, walls)) return [];
  const outward = outwardAt(wall, end);
  const angle = wallAngle(wall);
  const steps: Step[] = [];
  for (const next of walls.near(2.5, wall[end])) {
    if (next === wall || returns.has(next) || Math.abs(next.thickness - wall.thickness) > 0.06) continue;
    if (!isNear(wall[end], next, 2.5) || angleDiff(angle, wallAngle(next)) > 0.035) continue;
    for (const nextEnd of ["start", "end"] as const) {
      // The next wall goes on in the same direction.
      if (dot(outwardAt(next, nextEnd), outward) >= 0) continue;
      const offset = sub(next[nextEnd], wall[end]);
      const step = { wall, end, outward, next, nextEnd, ahead: dot(offset, outward), aside: cross(outward, offset) };
      if (Math.abs(step.aside) < 0.15 || Math.abs(step.aside) > 1.5 || step.ahead < -0.05 || step.ahead > 2) continue;
      if (!isFreeEnd(next, nextEnd, walls)) continue;
      if (step.ahead <= 1 || isOpening(step, openings)) steps.push(step);
    }
  }
  return steps;
}

/** One symbol alone covers most of the way to the next wall. */
const isOpening = ({ wall, end, outward, ahead }: Step, openings: readonly OpeningCluster[]): boolean =>
  openings.some(({ points }) => {
    const stretch = symbolStretch(points, wall[end], outward, ahead, 0.3);
    return stretch !== null && stretch[1] - stretch[0] >= 0.6 * ahead;
  });

/** The one that the drawing fills best; of equals the shortest. */
function bestReturn(steps: readonly Step[], inBody: (p: Point) => boolean): Return | null {
  let best: Return | null = null;
  for (const step of steps) {
    for (const position of returnPositions(step)) {
      const from = along(step.wall[step.end], step.outward, position);
      const to = along(from, perp(step.outward), step.aside);
      const cover = bodyShare(from, to, inBody);
      if (cover < 0.7) continue;
      const isBetter =
        !best ||
        cover > best.cover + 1e-9 ||
        (cover > best.cover - 1e-9 && Math.abs(step.aside) < Math.abs(best.step.aside));
      if (isBetter) best = { step, from, to, cover };
    }
  }
  return best;
}

/** Metres ahead of the wall's end: midway, at either end, or flush with one of the walls' faces. */
const returnPositions = ({ wall, next, ahead }: Step): number[] => [
  ahead / 2,
  0,
  ahead,
  ahead + next.thickness / 2,
  -wall.thickness / 2,
];

function bodyShare(from: Point, to: Point, inBody: (p: Point) => boolean): number {
  let filled = 0;
  for (let eighth = 1; eighth < 8; eighth++) {
    if (inBody(pointBetween(from, to, eighth / 8))) filled++;
  }
  return filled / 7;
}

import { cross, dist, dot, norm, type Point, sub } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { PlanSegment } from "../plan/types";

/** Where two lines end at each other. */
interface Corner {
  at: Point;
  /** The way along both lines. */
  arms: [Point, Point];
  lines: [PlanSegment, PlanSegment];
}

/** Metres. */
const TOUCH = 0.02;
const NARROWEST = 0.22;
const WIDEST = 0.4;
/** Metres by which steps differ in depth. */
const SAME_STEP = 0.02;
/** A landing and two steps. */
const FEWEST = 3;
/** Of all corners. Where more stand behind each other, the walls are drawn with a line in their middle. */
const MOST = 0.4;

/** Steps that run round a landing before a door: lines that turn the same corner, one a step farther out than the other. */
export function stepsRound(lines: readonly PlanSegment[]): PlanSegment[] {
  const corners = cornersOf(lines);
  const near = findByPlace(corners, ({ at }) => boxOfLine(at));
  const next = ({ at, arms }: Corner, narrowest: number, widest: number) =>
    near(boxOfLine(at), widest).find((other) => {
      const [step, aside] = arms.map((arm) => dot(sub(at, other.at), arm));
      const isAlike = arms.every((arm) => other.arms.some((one) => dot(arm, one) > 0.99));
      return isAlike && Math.abs(step - aside) < SAME_STEP && step > narrowest && step < widest;
    });
  const rows = corners.map((first) => {
    const row = [first];
    let [narrowest, widest] = [NARROWEST, WIDEST];
    for (let one = next(first, narrowest, widest); one; one = next(one, narrowest, widest)) {
      const step = dot(sub(row[row.length - 1].at, one.at), first.arms[0]);
      [narrowest, widest] = [step - SAME_STEP, step + SAME_STEP];
      row.push(one);
    }
    return row;
  });
  const turning = new Set(rows.filter((row) => row.length >= FEWEST).flat());
  return turning.size > MOST * corners.length ? [] : [...turning].flatMap((corner) => corner.lines);
}

function cornersOf(lines: readonly PlanSegment[]): Corner[] {
  const ends = lines.flatMap((line) =>
    dist(line.a, line.b) < NARROWEST
      ? []
      : [
          { line, at: line.a, arm: norm(sub(line.b, line.a)) },
          { line, at: line.b, arm: norm(sub(line.a, line.b)) },
        ],
  );
  const near = findByPlace(ends, ({ at }) => boxOfLine(at));
  return ends.flatMap(({ line, at, arm }) => {
    const other = near(boxOfLine(at), TOUCH).find((end) => end.line !== line && Math.abs(dot(end.arm, arm)) < 0.05);
    // Each corner once.
    return other && cross(arm, other.arm) > 0 ? [{ at, arms: [arm, other.arm], lines: [line, other.line] }] : [];
  });
}

import { dist, dot, norm, type Point, sub } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { PlanSegment } from "../plan/types";

/** Metres. */
const NARROWEST = 0.2;
const WIDEST = 0.8;
const TOUCH = 0.02;
const ALIKE = 0.06;
/** Cosines: what meets squarely is a corner of something else, and what runs straight on doesn't fold. */
const SQUARE = -0.3;
const STRAIGHT = -0.99;

/** The panels of folding doors: lines in pairs, about as long, that meet at an angle. */
export function foldedLeaves(lines: readonly PlanSegment[]): PlanSegment[] {
  const panels = lines.filter(({ a, b }) => dist(a, b) > NARROWEST && dist(a, b) < WIDEST);
  const ends = panels.flatMap((line) => [line.a, line.b].map((at) => ({ at, line })));
  const endsNear = findByPlace(ends, ({ at }) => boxOfLine(at));
  const farEnd = ({ a, b }: PlanSegment, at: Point) => (dist(a, at) > dist(b, at) ? a : b);
  return panels.filter((line) =>
    [line.a, line.b].some((fold) =>
      endsNear(boxOfLine(fold), TOUCH).some(({ at, line: other }) => {
        if (other === line || dist(at, fold) > TOUCH) return false;
        if (Math.abs(dist(line.a, line.b) - dist(other.a, other.b)) > ALIKE) return false;
        const turn = dot(norm(sub(farEnd(line, fold), fold)), norm(sub(farEnd(other, fold), fold)));
        return turn > STRAIGHT && turn < SQUARE;
      }),
    ),
  );
}

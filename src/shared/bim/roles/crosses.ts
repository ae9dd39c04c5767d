import { angleDiff, segAngle } from "../../geometry/segment";
import { dist } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import { dominantSegAngle } from "../geometry/mainDirection";
import type { PlanSegment } from "../plan/types";
import { midpoint } from "../walls/measures";

/** Radians between a diagonal and the walls, and between two diagonals. */
const SLANTED = 0.15;
/** Of a diagonal's length: by how much the other one may be longer, or have its middle elsewhere. */
const UNEQUAL = 0.1;

/**
 * The lines without the crosses that mark a shaft, a void, a shower or a cupboard: two diagonals with one middle. The
 * narrow triangles between them and the walls would be taken for wall.
 */
export function withoutCrosses(lines: readonly PlanSegment[]): PlanSegment[] {
  const main = dominantSegAngle(lines);
  const diagonals = lines.flatMap((line) => {
    const turn = angleDiff(segAngle(line), main);
    const isSlanted = turn > SLANTED && turn < Math.PI / 2 - SLANTED;
    return isSlanted ? [{ line, middle: midpoint(line.a, line.b), length: dist(line.a, line.b) }] : [];
  });
  const near = findByPlace(diagonals, ({ middle }) => boxOfLine(middle));
  const crossing = diagonals.filter(({ line, middle, length }) =>
    near(boxOfLine(middle), UNEQUAL * length).some(
      (other) =>
        dist(other.middle, middle) < UNEQUAL * length &&
        Math.abs(other.length - length) < UNEQUAL * length &&
        angleDiff(segAngle(other.line), segAngle(line)) > SLANTED,
    ),
  );
  const crosses = new Set(crossing.map(({ line }) => line));
  return lines.filter((line) => !crosses.has(line));
}

import { angleDiff, distPointSeg, type Segment, segAngle } from "../../geometry/segment";
import { dist } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { DoorArc, PlanSegment } from "../plan/types";

/** A leaf: drawn from the hinge to one end of the swing, as one line or as a thin board. */
export function withoutLeaves(segments: readonly PlanSegment[], swings: readonly DoorArc[]): PlanSegment[] {
  const near = findByPlace(swings, ({ center }) => boxOfLine(center));
  return segments.filter((line) => {
    const length = dist(line.a, line.b);
    if (length < 0.02) return true;
    // A wall beside an open door has a face just as long, but on its own layer.
    return !near(boxOfLine(line.a, line.b), 0.12).some(
      (swing) => swing.layer === line.layer && isLeafLine(line, length, swing),
    );
  });
}

/** Metres; no leaf is thicker. */
export const BOARD = 0.07;

function isLeafLine(line: Segment, length: number, { center, radius, ends }: DoorArc): boolean {
  return (ends ?? []).some((end) => {
    // Both ends of the line lie beside the leaf.
    if (distPointSeg(line.a, center, end) > BOARD || distPointSeg(line.b, center, end) > BOARD) {
      return false;
    }
    // Long: the leaf itself. Short: the board's end, at the tip.
    if (Math.abs(length - radius) < 0.1 && angleDiff(segAngle(line), segAngle({ a: center, b: end })) < 0.1)
      return true;
    return length <= BOARD && Math.min(dist(line.a, end), dist(line.b, end)) < BOARD;
  });
}

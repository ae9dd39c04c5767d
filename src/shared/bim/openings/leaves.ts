import { bboxOfPoints } from "../../geometry/box";
import { angleDiff, distPointSeg, joins, type Segment, segAngle } from "../../geometry/segment";
import { dist } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { DoorArc, PlanSegment } from "../plan/types";

/** A leaf: drawn from the hinge to one end of the swing, as one line or as a thin board. */
export function withoutLeaves(segments: readonly PlanSegment[], swings: readonly DoorArc[]): PlanSegment[] {
  const near = findByPlace(swings, ({ center, ends = [] }) => bboxOfPoints([center, ...ends]));
  const swingsAt = ({ a, b }: Segment) => near(boxOfLine(a, b), 0.12);
  const leafLayers = new Map(swings.map((swing) => [swing, new Set([swing.layer])]));
  for (const line of segments) {
    for (const swing of swingsAt(line)) {
      const isLeaf = swing.ends?.some((end) => joins(line, swing.center, end, EXACT));
      if (isLeaf) leafLayers.get(swing)?.add(line.layer);
    }
  }
  return segments.filter((line) => {
    const length = dist(line.a, line.b);
    if (length < 0.02) return true;
    // A wall beside an open door has a face just as long, but on its own layer.
    return !swingsAt(line).some((swing) => leafLayers.get(swing)?.has(line.layer) && isLeafLine(line, length, swing));
  });
}

/** Metres. Of all lines only a leaf ends at the hinge as well as at the end of the swing. */
const EXACT = 0.002;

/** Metres; no leaf is thicker. */
export const BOARD = 0.07;

/** Radians between a leaf and the end of its swing, where that is drawn by eye. */
const ASKEW = 0.15;
/** Metres between a leaf and the middle of its swing. */
const AT_HINGE = 0.02;

function isLeafLine(line: Segment, length: number, { center, radius, ends }: DoorArc): boolean {
  const isHinged = Math.min(dist(line.a, center), dist(line.b, center)) < AT_HINGE;
  return (ends ?? []).some((end) => {
    const turn = angleDiff(segAngle(line), segAngle({ a: center, b: end }));
    if (isHinged && Math.abs(length - radius) < 0.1 && turn < ASKEW) return true;
    // Both ends of the line lie beside the leaf.
    if (distPointSeg(line.a, center, end) > BOARD || distPointSeg(line.b, center, end) > BOARD) {
      return false;
    }
    // Long: the leaf itself. Short: the board's end, at the tip.
    if (Math.abs(length - radius) < 0.1 && turn < 0.1) return true;
    return length <= BOARD && Math.min(dist(line.a, end), dist(line.b, end)) < BOARD;
  });
}

import { bboxOfPoints } from "../../geometry/box";
import { distPointSeg } from "../../geometry/segment";
import { dist, dot, norm, type Point, sub } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { DoorArc } from "../plan/types";
import type { CoveredTest } from "./bridgeGaps";
import { midpoint } from "./measures";
import { symbolStretch } from "./symbolCover";

/** What in the drawing speaks for a doorway. */
export interface DoorwayEvidence {
  doorArcs: readonly DoorArc[];
  /** The points of each opening symbol. */
  openings: readonly (readonly Point[])[];
  /** Whether the drawing has wall at a point. Shows the nib between a corner and a door, too short for a wall. */
  inBody?: (p: Point) => boolean;
  /** Whether a column stands at a point. Walls end at columns in the open, too: a door must show there. */
  inColumn?: (p: Point) => boolean;
  /** Whether symbols fill the way between two points: beside a corner, too, a window may be wider than a door. */
  isCovered?: CoveredTest;
}

export type DoorTest = (from: Point, to: Point, thickness: number) => boolean;

/** Tells a doorway by a swing hinged on the stretch with a leaf as long as it, or by an opening symbol in it. */
export function doorTest({ doorArcs, openings }: DoorwayEvidence): DoorTest {
  const arcsNear = findByPlace(doorArcs, ({ center }) => boxOfLine(center));
  const openingsNear = findByPlace(openings, bboxOfPoints);
  return (from, to, thickness) => {
    const width = dist(from, to);
    const stretch = boxOfLine(from, to);
    const beside = thickness / 2 + 0.1;
    const direction = norm(sub(to, from));
    const center = midpoint(from, to);
    // What only stands at a jamb may belong to the next door.
    const standsIn = (points: readonly Point[]) => {
      const [start, end] = symbolStretch(points, from, direction, width, beside) ?? [0, 0];
      const isInside = (p: Point) => dist(p, center) < width / 2 - 0.1 && distPointSeg(p, from, to) <= beside;
      return end - start > width / 2 || points.every(isInside);
    };
    const isOpenLeaf = (points: readonly Point[]) =>
      Math.abs(leafLength(points) - width) < 0.25 && points.some((p) => distPointSeg(p, from, to) <= beside);
    return (
      arcsNear(stretch, 0.3).some(
        (arc) =>
          distPointSeg(arc.center, from, to) <= 0.3 && Math.abs(arc.radius - width) < 0.25 && swingsOver(arc, from, to),
      ) || openingsNear(stretch, beside).some((points) => standsIn(points) || isOpenLeaf(points))
    );
  };
}

/** Of a symbol that is only a leaf, drawn without its swing; 0 for any other. */
function leafLength([first, ...others]: readonly Point[]): number {
  const farthest = others.reduce((far, p) => (dist(p, first) > dist(far, first) ? p : far), first);
  return others.every((p) => distPointSeg(p, first, farthest) < 0.1) ? dist(first, farthest) : 0;
}

/** Not the door round the corner, which is hinged beside the stretch but closes another one. */
function swingsOver({ center, mid }: DoorArc, from: Point, to: Point): boolean {
  const [near, far] = dist(center, from) <= dist(center, to) ? [from, to] : [to, from];
  return dot(sub(mid, center), sub(far, near)) >= 0;
}

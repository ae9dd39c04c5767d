import type { Ring } from "../../geometry/polygon";
import { angleDiff, segAngle } from "../../geometry/segment";
import type { Point } from "../../geometry/vector";
import { distToRing, ringEdges } from "../geometry/ringEdges";
import type { PlanCollection, PlanSegment, StairCluster } from "../plan/types";
import { distToPolygon } from "../spaces";
import { extractFamily } from "../stairs/treadFamily";
import { midpoint } from "../walls/measures";
import { isNameless } from "./rooms";
import type { FaceSpace } from "./types";

/** Metres between an area beside the house and its wall. */
const TOUCHING = 0.4;

/**
 * What lines close beside a house: balconies, and the steps before its doors where a plan draws them like its walls. The
 * swing of the plot's gate is neither.
 */
export function besideHouse(areas: readonly FaceSpace[], houses: readonly Ring[], col: PlanCollection) {
  const isAtWall = (p: Point) => houses.some((house) => distToRing(p, house) < TOUCHING);
  const isAtHouse = (p: Point) => houses.some((house) => distToPolygon(p, house) < TOUCHING);
  const balconies: FaceSpace[] = [];
  const steps: StairCluster[] = [];
  for (const area of areas) {
    const side = ringEdges(area.polygon).find(({ a, b }) => [a, midpoint(a, b), b].every(isAtWall));
    const lines = side && isNameless(area) ? linesAlong([side.a, side.b], area, col) : [];
    if (extractFamily(lines)) {
      steps.push({
        segments: lines,
        points: lines.flatMap(({ a, b }) => [a, b]),
        ids: lines.flatMap(({ ids }) => ids),
      });
    } else if (!isNameless(area) || area.polygon.some(isAtHouse)) balconies.push(area);
  }
  return { balconies, steps };
}

/** The lines in an area that run along one of its sides, but for that side itself. */
const linesAlong = (
  [a, b]: Ring,
  { polygon }: FaceSpace,
  { wallSegments, looseSegments }: PlanCollection,
): PlanSegment[] =>
  [...wallSegments, ...looseSegments].filter(
    (line) =>
      angleDiff(segAngle(line), segAngle({ a, b })) < 0.05 &&
      distToRing(midpoint(line.a, line.b), [a, b]) > 0.1 &&
      [line.a, line.b].every((p) => distToPolygon(p, polygon) < 0.1),
  );

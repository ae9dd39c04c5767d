import type { Ring } from "../../geometry/polygon";
import { angleDiff, distPointSeg, segAngle } from "../../geometry/segment";
import type { Point } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import { distToRing, ringEdges } from "../geometry/ringEdges";
import type { PlanCollection, PlanSegment, StairCluster } from "../plan/types";
import { distToPolygon } from "../spaces";
import { extractFamily } from "../stairs/treadFamily";
import { midpoint } from "../walls/measures";
import { placesAlong } from "./aroundRooms";
import { isNameless } from "./rooms";
import type { FaceSpace } from "./types";

/** Metres between an area beside the house and its wall. */
const TOUCHING = 0.4;
/** Metres from the rim of an area to the line that closes it. */
const EDGE = 0.12;
/** Of a balcony's outline. A measure of the house, drawn beside it, ends in the open. */
const MOST_OPEN = 0.08;

/**
 * What lines close beside a house: balconies, and the steps before its doors where a plan draws them like its walls. The
 * swing of the plot's gate is neither.
 */
export function besideHouse(areas: readonly FaceSpace[], houses: readonly Ring[], col: PlanCollection) {
  const isAtWall = (p: Point) => houses.some((house) => distToRing(p, house) < TOUCHING);
  const isAtHouse = (p: Point) => houses.some((house) => distToPolygon(p, house) < TOUCHING);
  const lines = [...col.wallSegments, ...col.partitionSegments, ...col.looseSegments, ...col.clutter, ...col.glazing];
  const near = findByPlace(lines, ({ a, b }) => boxOfLine(a, b));
  const isDrawn = (p: Point) =>
    houses.some((house) => distToRing(p, house) < EDGE) ||
    near(boxOfLine(p), EDGE).some(({ a, b }) => distPointSeg(p, a, b) < EDGE);
  const isClosed = ({ polygon }: FaceSpace) => {
    const places = placesAlong(polygon);
    return places.filter((p) => !isDrawn(p)).length < MOST_OPEN * places.length;
  };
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
    } else if (!isNameless(area) || (area.polygon.some(isAtHouse) && isClosed(area))) balconies.push(area);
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

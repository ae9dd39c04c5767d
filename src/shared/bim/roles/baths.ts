import { bboxOfPoints } from "../../geometry/box";
import { type OrientedBox, orientedBBox } from "../../geometry/hull";
import { pointInPolygon } from "../../geometry/polygon";
import { dist } from "../../geometry/vector";
import { findByPlace } from "../geometry/boxIndex";
import type { PlanSegment } from "../plan/types";
import { midpoint } from "../walls/measures";
import { shapesOf } from "./letters";

/** Metres across: a pier is narrower, and a room is wider. */
const NARROWEST = 0.45;
const WIDEST = 1.2;
/** Metres. */
const LONGEST = 2.2;
/** Of the width; a toilet leaves more space in its cabin. */
const HOLLOW = 0.6;
/** Lines; a circle or an arc has more. */
const FEWEST_LINES = 6;

/**
 * The lines without bathtubs and basins that stand at walls: a box with a round hollow in it, nearly as wide. The rim
 * between them would be taken for wall.
 */
export function withoutBaths(lines: readonly PlanSegment[]): PlanSegment[] {
  const shapes = shapesOf(lines);
  const boxes = shapes.flatMap((own) => {
    const box = boxOf(own);
    return box ? [{ own, box }] : [];
  });
  if (boxes.length === 0) return [...lines];
  const roundNear = findByPlace(
    shapes.filter((own) => own.length >= FEWEST_LINES),
    (own) => bboxOfPoints(pointsOf(own)),
  );
  const baths = boxes.filter(({ box: { corners, width, height } }) =>
    roundNear(bboxOfPoints(corners)).some((own) => {
      const points = pointsOf(own);
      const hollow = orientedBBox(points);
      return (
        Math.max(hollow.width, hollow.height) > HOLLOW * Math.min(width, height) &&
        points.every((p) => pointInPolygon(p, corners))
      );
    }),
  );
  const rims = new Set(baths.flatMap(({ own }) => own));
  const bathsNear = findByPlace(baths, ({ box }) => bboxOfPoints(box.corners));
  const isInBath = ({ a, b }: PlanSegment) =>
    bathsNear(bboxOfPoints([a, b])).some(({ box }) =>
      [a, midpoint(a, b), b].every((p) => pointInPolygon(p, box.corners)),
    );
  return lines.filter((line) => !rims.has(line) && !isInBath(line));
}

const pointsOf = (lines: readonly PlanSegment[]) => lines.flatMap(({ a, b }) => [a, b]);

/** The rectangle that four lines are, as large as a bath. */
function boxOf(own: readonly PlanSegment[]): OrientedBox | null {
  if (own.length !== 4) return null;
  const points = pointsOf(own);
  const box = orientedBBox(points);
  const [narrow, long] = [box.width, box.height].toSorted((p, q) => p - q);
  const isBox = points.every((p) => box.corners.some((corner) => dist(corner, p) < 0.01));
  return isBox && narrow > NARROWEST && narrow < WIDEST && long < LONGEST ? box : null;
}

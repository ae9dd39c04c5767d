import { bboxOfPoints } from "../../geometry/box";
import { pointInPolygon } from "../../geometry/polygon";
import { dist, type Point, perp } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { PlanSegment } from "../plan/types";
import { along, isNear, midpoint, wallDirection } from "../walls/measures";
import { mergeCollinearSegments } from "../walls/mergeSegments";
import type { WallAxis } from "../walls/wallAxis";
import { WallIndex } from "../walls/wallIndex";
import type { FaceSpace } from "./types";

/** Metres. */
const SHORTEST = 0.5;
const BESIDE = 0.2;
const THICKNESS = 0.1;

/** The walls of which a drawing shows only one line: it parts two rooms, and no wall stands on it. */
export function partingWalls(
  lines: readonly PlanSegment[],
  rooms: readonly Pick<FaceSpace, "polygon">[],
  walls: readonly WallAxis[],
): WallAxis[] {
  const index = new WallIndex(walls);
  const near = findByPlace(rooms, ({ polygon }) => bboxOfPoints(polygon));
  const roomAt = (p: Point) => near(boxOfLine(p)).find(({ polygon }) => pointInPolygon(p, polygon));
  return mergeCollinearSegments(lines, 0.01, 0.05)
    .filter(({ a, b }) => {
      const middle = midpoint(a, b);
      if (dist(a, b) < SHORTEST) return false;
      if (index.near(index.thickest, middle).some((wall) => isNear(middle, wall, wall.thickness / 2 + BESIDE)))
        return false;
      const aside = perp(wallDirection({ start: a, end: b }));
      const [left, right] = [BESIDE, -BESIDE].map((away) => roomAt(along(middle, aside, away)));
      return left !== undefined && right !== undefined && left !== right;
    })
    .map(({ a, b, ids }) => ({ start: a, end: b, thickness: THICKNESS, ids, partition: true, startExt: 0, endExt: 0 }));
}

import { type BBox, bboxOfPoints } from "../../geometry/box";
import type { Point } from "../../geometry/vector";
import { DisjointSets } from "../geometry/disjointSets";

/**
 * Groups sets of points whose extents come within `tol` of each other, over any number of steps. Groups stand in the
 * order of their lowest members; sets without points belong to none.
 */
export function clusterByBBox(
  pointSets: readonly (readonly Point[])[],
  tol: number,
  mayJoin: (i: number, j: number) => boolean = () => true,
): number[][] {
  const boxes: { index: number; box: BBox }[] = [];
  pointSets.forEach((points, index) => {
    const box = bboxOfPoints(points);
    if (box) boxes.push({ index, box });
  });
  const sets = new DisjointSets(pointSets.length);
  // From left to right: once a box begins too far to the right, so do all that follow.
  const fromLeft = boxes.toSorted((p, q) => p.box.minX - q.box.minX);
  fromLeft.forEach(({ index, box }, i) => {
    for (let k = i + 1; k < fromLeft.length && fromLeft[k].box.minX - tol <= box.maxX; k++) {
      const other = fromLeft[k];
      if (other.box.minY - tol > box.maxY || box.minY - tol > other.box.maxY) continue;
      if (mayJoin(index, other.index)) sets.join(index, other.index);
    }
  });
  return sets.groups().filter(([first]) => pointSets[first].length > 0);
}

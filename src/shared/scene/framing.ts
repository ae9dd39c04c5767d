import { planCorners } from "../bim/assembly/extents";
import type { BimModel, Point3 } from "../bim/model";
import { type BBox, bboxCenter, bboxOfPoints } from "../geometry/box";
import { convexHull } from "../geometry/hull";
import { len, mul, norm, type Point, perp, sub } from "../geometry/vector";
import { FRAME_ASPECT, fromCamera, NEAR, type View } from "./frameProjection";

/** Of the picture's width or height. */
const FILLED = 0.8;

/** What a picture of the whole building has to hold. */
export function solidOf(bim: BimModel): Point3[] {
  const { minX, minY, maxX, maxY } = bim.bbox;
  // Of what came as meshes only the extents are known.
  const outline = bim.imported?.length ? [] : convexHull(planCorners(bim));
  const corners = outline.length > 2 ? outline : [minX, maxX].flatMap((x) => [minY, maxY].map((y): Point => [x, y]));
  return corners.flatMap(([x, y]) => [bim.groundLevel ?? 0, bim.bbox3.max[2]].map((z): Point3 => [x, y, z]));
}

/** Turned to where as much air is left on either side of what is seen. */
export function centred(view: View, solid: readonly Point3[]): View {
  const [x, y] = view.position;
  let { target } = view;
  // Turning up or down shifts what is near more than what is far: three times come close enough.
  for (let i = 0; i < 3; i++) {
    const seen = solid.map((p) => fromCamera({ ...view, target }, p));
    const slopes = seen.map(([right, up, ahead]): Point => [right / Math.max(1, ahead), up / Math.max(1, ahead)]);
    const [right, up] = bboxCenter(bboxOfPoints(slopes) as BBox);
    const level: Point = sub([target[0], target[1]], [x, y]);
    const distance = Math.hypot(...level, target[2] - view.position[2]);
    const aside = mul(perp(norm(level)), -right * distance);
    target = [target[0] + aside[0], target[1] + aside[1], target[2] + (up * distance ** 2) / len(level)];
  }
  return { ...view, target };
}

/** Whether all of it is seen, with some air round it. */
export function holds(view: View, solid: readonly Point3[]): boolean {
  const half = FILLED * Math.tan((view.fov * Math.PI) / 360);
  return solid.every((p) => {
    const [x, y, ahead] = fromCamera(view, p);
    return ahead > NEAR && Math.abs(x) <= half * FRAME_ASPECT * ahead && Math.abs(y) <= half * ahead;
  });
}

/** The first view that holds all of it, stepping back from so many metres on. */
export function nearestView(from: number, viewAt: (away: number) => View, solid: readonly Point3[]): View {
  let away = from;
  while (away < 100 * from && !holds(viewAt(away), solid)) away *= 1.03;
  return viewAt(away);
}

import { makePointMap, type PlanTransform, type PointMap } from "../bim/plan/flatten";
import { bboxCenter } from "../geometry/box";
import { dist, rotate, sub } from "../geometry/vector";
import type { Floor } from "./project";

/** What the points of a drawing do between two placements in the model. */
export interface Motion {
  place: PointMap;
  /** Degrees. */
  turnedBy: number;
  grown: number;
}

export const STILL: Motion = { place: ([x, y]) => [x, y], turnedBy: 0, grown: 1 };

type Placed = Pick<Floor, "dxf" | "interpretation" | "offset" | "rotationDeg">;

/** Another drawing was laid where the last one lay: nothing moves with it. */
export function motionOf(from: Placed, to: Placed): Motion {
  const [old, now] = [from, to].map(transformOf);
  const isSame = old.scale === now.scale && old.rotationDeg === now.rotationDeg && dist(old.offset, now.offset) === 0;
  if (isSame || from.dxf !== to.dxf) return STILL;
  const turnedBy = now.rotationDeg - old.rotationDeg;
  const grown = now.scale / old.scale;
  const [origin, moved] = [old, now].map((transform) => makePointMap(transform)(transform.center));
  return {
    turnedBy,
    grown,
    place: (p) => {
      const [x, y] = rotate(sub(p, origin), (turnedBy * Math.PI) / 180);
      return [moved[0] + x * grown, moved[1] + y * grown];
    },
  };
}

/** A plan is turned about the middle of its drawing. */
export const transformOf = ({ dxf, interpretation, offset, rotationDeg }: Placed): PlanTransform => ({
  scale: interpretation.units?.toMeters || 1,
  offset,
  rotationDeg,
  center: dxf.bbox ? bboxCenter(dxf.bbox) : [0, 0],
});

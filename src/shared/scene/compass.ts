export { type BBox, bboxCenter, bboxOfPoints, bboxSize, bboxUnion } from "../geometry/box";
export {
  angDiff,
  bearingOf,
  COMPASS_EN,
  COMPASS_GR,
  COMPASS8,
  type Compass,
  compassOf,
} from "../geometry/compass";
export { arcPoints, bulgePolyline } from "../geometry/curve";
export { convexHull, type OrientedBox, orientedBBox } from "../geometry/hull";
export { ccw, cleanRing, pointInPolygon, polygonArea, polygonCentroid, type Ring } from "../geometry/polygon";
export {
  angleDiff,
  closestPointOnSeg,
  distPointSeg,
  lineIntersect,
  lineSignedDist,
  projParam,
  type Segment,
  segAngle,
} from "../geometry/segment";
export { add, cross, dist, dot, len, mul, norm, type Point, perp, rotate, round, sub } from "../geometry/vector";

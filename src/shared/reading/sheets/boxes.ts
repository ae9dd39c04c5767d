import { type BBox, bboxCenter, bboxSize, isInBox } from "../../geometry/box";

/** The distance between two boxes; 0 when they touch. */
export function bboxGap(a: BBox, b: BBox): number {
  const dx = Math.max(0, a.minX - b.maxX, b.minX - a.maxX);
  const dy = Math.max(0, a.minY - b.maxY, b.minY - a.maxY);
  return Math.hypot(dx, dy);
}

export const bboxInside = (inner: BBox, outer: BBox, tolerance: number): boolean =>
  inner.minX >= outer.minX - tolerance &&
  inner.minY >= outer.minY - tolerance &&
  inner.maxX <= outer.maxX + tolerance &&
  inner.maxY <= outer.maxY + tolerance;

/** The longer side. */
export const bboxSide = (box: BBox): number => Math.max(...bboxSize(box));

export const bboxArea = (box: BBox): number => (box.maxX - box.minX) * (box.maxY - box.minY);

export const holdsCenter = (outer: BBox, inner: BBox): boolean => isInBox(bboxCenter(inner), outer);

/** Things on a sheet row by row from the top, each row from the left; a row is `share` of the tallest thing high. */
export function inRows<Thing extends { bbox: BBox }>(things: readonly Thing[], share: number): Thing[] {
  const tallest = things.reduce((most, { bbox }) => Math.max(most, bbox.maxY - bbox.minY), 1);
  const row = ({ bbox }: Thing) => Math.round(-bboxCenter(bbox)[1] / (share * tallest));
  return things.toSorted((a, b) => row(a) - row(b) || a.bbox.minX - b.bbox.minX);
}

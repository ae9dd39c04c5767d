import { bboxOfPoints } from "./box";
import type { Ring } from "./polygon";
import { dist, type Point } from "./vector";

type Span = readonly [from: number, to: number];

const ROWS = 12;

/** Where a box of this size lies wholly within the ring, its middle as near to `wanted` as can be; null where it has no room. */
export function boxInRing(ring: Ring, wanted: Point, width: number, height: number): Point | null {
  const around = bboxOfPoints(ring);
  if (!around) return null;
  const lowest = around.minY + height / 2;
  const highest = around.maxY - height / 2;
  if (lowest > highest) return null;
  const rows = [Math.min(highest, Math.max(lowest, wanted[1]))];
  for (let i = 0; i <= ROWS; i++) rows.push(lowest + ((highest - lowest) * i) / ROWS);

  let best: Point | null = null;
  for (const y of rows) {
    // A hair within the box, since crossings on a corner count for one of its sides only.
    const lines = [y - 0.49 * height, y, y + 0.49 * height].map((at) => spansAt(ring, at));
    for (const [from, to] of lines.reduce(common)) {
      if (to - from < width) continue;
      const place: Point = [Math.min(to - width / 2, Math.max(from + width / 2, wanted[0])), y];
      if (!best || dist(place, wanted) < dist(best, wanted)) best = place;
    }
  }
  return best;
}

/** The stretches of a horizontal line that lie within the ring. */
export function spansAt(ring: Ring, y: number): Span[] {
  const crossings = ring
    .flatMap(([ax, ay], i) => {
      const [bx, by] = ring[(i + 1) % ring.length];
      return ay > y === by > y ? [] : [ax + ((y - ay) / (by - ay)) * (bx - ax)];
    })
    .sort((a, b) => a - b);
  return crossings.flatMap((from, i) => (i % 2 === 0 ? [[from, crossings[i + 1]] as const] : []));
}

const common = (some: readonly Span[], others: readonly Span[]): Span[] =>
  some.flatMap(([from, to]) =>
    others.flatMap(([a, b]) =>
      Math.max(from, a) < Math.min(to, b) ? [[Math.max(from, a), Math.min(to, b)] as const] : [],
    ),
  );

import { boxOfLine, findByPlace } from "../bim/geometry/boxIndex";
import type { Ring } from "../geometry/polygon";
import type { Segment } from "../geometry/segment";
import { dist, type Point } from "../geometry/vector";

/** Rings of loose lines whose ends meet within `tol`. A line belongs to one chain at most, a chain that ends openly is lost. */
export function chainLoops(segments: readonly Segment[], tol: number): Ring[] {
  const meet = (a: Point, b: Point) => dist(a, b) <= tol;
  const segmentsNear = findByPlace(segments, ({ a, b }) => boxOfLine(a, b));
  const free = new Set(segments);
  const loops: Ring[] = [];
  for (const first of segments) {
    if (!free.delete(first)) continue;
    const chain = [first.a, first.b];
    for (;;) {
      const end = chain[chain.length - 1];
      if (chain.length > 2 && meet(end, chain[0])) {
        chain.pop();
        if (chain.length >= 3) loops.push(chain);
        break;
      }
      const next = segmentsNear(boxOfLine(end), tol).find(
        (segment) => free.has(segment) && (meet(segment.a, end) || meet(segment.b, end)),
      );
      if (!next) break;
      free.delete(next);
      chain.push(meet(next.a, end) ? next.b : next.a);
    }
  }
  return loops;
}

import { angleDiff, type Segment, segAngle } from "../../geometry/segment";
import { dist } from "../../geometry/vector";

/** Lines: the shaft with its end, two barbs and the tip. */
const MOST_LINES = 7;
/** Radians between the shaft and the sides of the tip. */
const SLANTED = 0.15;
/** Metres. */
const TOUCH = 0.01;

/** Whether lines that hang together are an arrow with a broad shaft: two long sides, and two slanted lines that meet. */
export function isArrow(lines: readonly Segment[]): boolean {
  if (lines.length > MOST_LINES) return false;
  const [side, other, ...rest] = lines.toSorted((p, q) => dist(q.a, q.b) - dist(p.a, p.b));
  const turnOf = (line: Segment) => angleDiff(segAngle(side), segAngle(line));
  const tip = rest.filter((line) => turnOf(line) > SLANTED && turnOf(line) < Math.PI / 2 - SLANTED);
  if (tip.length !== 2 || turnOf(other) > SLANTED) return false;
  const [one, next] = tip;
  return [one.a, one.b].some((p) => Math.min(dist(p, next.a), dist(p, next.b)) < TOUCH);
}

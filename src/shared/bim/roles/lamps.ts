import { bboxCenter, bboxOfPoints, bboxSize } from "../../geometry/box";
import { dist, type Point } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { PlanSegment } from "../plan/types";
import { shapesOf } from "./letters";

/** Metres across. */
const LARGEST = 0.6;
/** Metres from the wall to a lamp. */
const LONGEST_STEM = 0.8;
/** A circle is drawn with more lines. */
const FEWEST_LINES = 8;
/** Of the radius. */
const UNROUND = 0.05;

interface Circle {
  own: PlanSegment[];
  middle: Point;
  radius: number;
}

/**
 * The lines without lamps, sockets and drains: small circles to which only short lines lead. To a round column lead
 * walls, or nothing.
 */
export function withoutLamps(lines: readonly PlanSegment[]): PlanSegment[] {
  const circles = shapesOf(lines).flatMap((own) => circleOf(own) ?? []);
  if (circles.length === 0) return [...lines];
  const near = findByPlace(lines, ({ a, b }) => boxOfLine(a, b));
  const spare = circles.flatMap(({ own, middle, radius }) => {
    const reach = radius * (1 + UNROUND);
    const leading = near(boxOfLine(middle), reach).filter(
      (line) => !own.includes(line) && Math.min(dist(line.a, middle), dist(line.b, middle)) < reach,
    );
    const isLamp = leading.length > 0 && leading.every(({ a, b }) => dist(a, b) < LONGEST_STEM);
    return isLamp ? [...own, ...leading] : [];
  });
  const lamps = new Set(spare);
  return lines.filter((line) => !lamps.has(line));
}

function circleOf(own: PlanSegment[]): Circle | null {
  const box = own.length < FEWEST_LINES ? null : bboxOfPoints(own.flatMap(({ a, b }) => [a, b]));
  if (!box) return null;
  const middle = bboxCenter(box);
  const radius = Math.max(...bboxSize(box)) / 2;
  const isRound = own.every(({ a }) => Math.abs(dist(a, middle) - radius) < UNROUND * radius);
  return isRound && 2 * radius < LARGEST ? { own, middle, radius } : null;
}

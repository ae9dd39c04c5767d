import { bboxCenter, bboxOfPoints, bboxSize } from "../../geometry/box";
import { dist } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { PlanSegment } from "../plan/types";

/** Metres. */
const LARGEST = 0.6;
/** Outlines with fewer lines may be piers. */
const FEWEST_LINES = 7;
/** Other letters of the word; a round column stands alone. */
const FEWEST_BESIDE = 2;

/** Leaves out texts that were drawn as the outlines of their letters: many short lines each, close to each other. */
export function withoutLetters(lines: readonly PlanSegment[]): PlanSegment[] {
  const small = shapesOf(lines).flatMap((own) => {
    const box = own.length < FEWEST_LINES ? null : bboxOfPoints(own.flatMap(({ a, b }) => [a, b]));
    const size = box ? Math.max(...bboxSize(box)) : 0;
    return box && size < LARGEST ? [{ own, size, middle: bboxCenter(box) }] : [];
  });
  if (small.length <= FEWEST_BESIDE) return [...lines];
  const near = findByPlace(small, ({ middle }) => boxOfLine(middle));
  const letters = small.filter(({ middle, size }) => {
    const reach = 2.5 * size;
    return near(boxOfLine(middle), reach).filter((other) => dist(other.middle, middle) < reach).length > FEWEST_BESIDE;
  });
  const left = new Set(letters.flatMap(({ own }) => own));
  return left.size > 0 ? lines.filter((line) => !left.has(line)) : [...lines];
}

/** The lines of each entity. */
export function shapesOf(lines: readonly PlanSegment[]): PlanSegment[][] {
  const shapes = new Map<number, PlanSegment[]>();
  for (const line of lines) {
    const own = shapes.get(line.ids[0]);
    if (own) own.push(line);
    else shapes.set(line.ids[0], [line]);
  }
  return [...shapes.values()];
}

import { bboxOfPoints, bboxSize } from "../../geometry/box";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { PlanCollection, PlanSegment } from "../plan/types";
import { shapesOf } from "./letters";

/** "+3.20", "±0.00", "0+8100". */
const LEVEL = /^\s*0?\s?[+\-±]\s?\d[\d.,]*\s*m?\s*$/;
/** Metres. No room is as narrow. */
const DEEPEST = 0.7;

/** The lines without the boxes round levels: as deep as a pier, they stood as blocks in the middle of corridors. */
export function withoutLevelMarks(lines: readonly PlanSegment[], texts: PlanCollection["allTexts"]): PlanSegment[] {
  const levels = findByPlace(
    texts.filter(({ text }) => LEVEL.test(text)),
    ({ position }) => boxOfLine(position),
  );
  const isMark = (shape: readonly PlanSegment[]): boolean => {
    const box = shape.length === 4 ? bboxOfPoints(shape.flatMap(({ a, b }) => [a, b])) : null;
    return box !== null && Math.min(...bboxSize(box)) < DEEPEST && levels(box).length > 0;
  };
  const marks = new Set(shapesOf(lines).filter(isMark).flat());
  return lines.filter((line) => !marks.has(line));
}

import { dist } from "../../geometry/vector";
import type { PlanSegment } from "./types";

/**
 * The lines of what a plan cuts through: dashed ones lie below, above or behind, as footings and beams do. Where most
 * are dashed that says nothing.
 */
export function cutLines(lines: PlanSegment[]): PlanSegment[] {
  const full = lines.filter(({ dashed }) => !dashed);
  return full.length < lines.length && lengthOf(full) > lengthOf(lines) / 2 ? full : lines;
}

const lengthOf = (lines: readonly PlanSegment[]) => lines.reduce((sum, { a, b }) => sum + dist(a, b), 0);

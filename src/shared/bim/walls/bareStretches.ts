import { dist } from "../../geometry/vector";
import type { PlanSegment } from "../plan/types";
import { type Strip, wallStrips } from "../roles/wallStrips";
import { along, type Stretch, stretchOn, wallDirection } from "./measures";

/** The stretches of lines, longer than `shortest` metres, along which the other face of a wall is missing. */
export function bareStretches(
  lines: readonly PlanSegment[],
  shortest: number,
  strips: readonly Strip[] = wallStrips(lines),
): PlanSegment[] {
  const faced = new Map(lines.map((line): [PlanSegment, Stretch[]] => [line, []]));
  for (const { a, b, faces } of strips) {
    for (const line of faces.map((i) => lines[i])) {
      const stretch = stretchOn({ start: line.a, end: line.b }, { start: a, end: b });
      faced.set(line, [...(faced.get(line) ?? []), stretch]);
    }
  }
  return [...faced].flatMap(([line, stretches]) => {
    const length = dist(line.a, line.b);
    const bare: Stretch[] = [];
    let reached = 0;
    for (const [from, to] of [...stretches.toSorted(([p], [q]) => p - q), [length, length]]) {
      if (from - reached > shortest) bare.push([reached, from]);
      reached = Math.max(reached, to);
    }
    const direction = wallDirection({ start: line.a, end: line.b });
    return bare.map(([from, to]) => ({ ...line, a: along(line.a, direction, from), b: along(line.a, direction, to) }));
  });
}

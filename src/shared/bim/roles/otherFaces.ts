import { dist } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { PlanSegment } from "../plan/types";
import { commonThicknesses, THICKEST, THINNEST_WALL, wallStrips } from "./wallStrips";

/** Metres. What runs along a wall for less may be a step, a cupboard or a bench. */
const SHORTEST_FACE = 3;

/** Lines on layers that say nothing which are the other faces of walls that show only one. */
export function otherFaces(walls: readonly PlanSegment[], loose: readonly PlanSegment[]): PlanSegment[] {
  const strips = wallStrips(walls);
  const thickest = Math.max(...strips.filter(commonThicknesses(strips)).map(({ thickness }) => thickness)) + 0.01;
  const faced = new Set(strips.flatMap(({ faces }) => faces));
  const lone = walls.filter((line, i) => !faced.has(i) && dist(line.a, line.b) > SHORTEST_FACE);
  if (lone.length === 0) return [];
  const near = findByPlace(lone, ({ a, b }) => boxOfLine(a, b));
  const others = loose.filter(({ a, b }) => dist(a, b) > SHORTEST_FACE && near(boxOfLine(a, b), THICKEST).length > 0);
  const found = wallStrips([...lone, ...others]).flatMap((strip) => {
    const [face, other] = strip.faces.toSorted((p, q) => p - q);
    if (face >= lone.length || other < lone.length || strip.thickness < THINNEST_WALL || strip.thickness > thickest)
      return [];
    const line = others[other - lone.length];
    return strip.length > FACING * dist(line.a, line.b) ? [line] : [];
  });
  return [...new Set(found)];
}

/** Share of a face that runs along the other one. */
const FACING = 0.8;

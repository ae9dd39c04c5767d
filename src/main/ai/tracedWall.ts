import type { TraceWall } from "../../shared/reading/plan/planTrace";
import { type Fields, numberIn, pointIn } from "./clean";
import { flag, number, record } from "./schema";

/** A wall as the assistant is asked to give it: the ends of its centre line in grid metres. */
export const WALL = record({
  x1: number(),
  y1: number(),
  x2: number(),
  y2: number(),
  thickness: number("metres, as drawn"),
  exterior: flag("part of the building's outer envelope"),
});

/** A thickness that no wall has becomes the usual one, metres. */
const USUAL = { exterior: 0.25, interior: 0.1 };

export function wallIn(fields: Fields): TraceWall | null {
  const [a, b] = [pointIn(fields.x1, fields.y1), pointIn(fields.x2, fields.y2)];
  if (!a || !b) return null;
  const exterior = Boolean(fields.exterior);
  const given = numberIn(fields.thickness) ?? 0;
  const thickness = given > 0.03 && given < 1 ? given : USUAL[exterior ? "exterior" : "interior"];
  return { a, b, thickness, exterior };
}

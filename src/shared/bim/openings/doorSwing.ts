import { dist, dot, type Point, perp, sub } from "../../geometry/vector";
import type { DoorSwing } from "../model";
import type { DoorArc } from "../plan/types";
import { type Axis, along, wallDirection } from "../walls/measures";

/** Metres from the end of an opening to the hinge of its door. */
export const HINGE_REACH = 0.35;

/** How a door opens, read from its swing: the arc's centre is the hinge, and it bulges to where the leaf goes. */
export function doorSwing(
  opening: { offset: number; width: number },
  wall: Readonly<Axis>,
  arcs: readonly DoorArc[],
): DoorSwing | undefined {
  const direction = wallDirection(wall);
  const start = along(wall.start, direction, opening.offset);
  const end = along(start, direction, opening.width);
  const fromEnds = (p: Point) => Math.min(dist(p, start), dist(p, end));
  let swing: DoorArc | null = null;
  for (const arc of arcs) {
    if (Math.abs(arc.radius - opening.width) > Math.max(0.25, 0.35 * opening.width)) continue;
    if (fromEnds(arc.center) < (swing ? fromEnds(swing.center) : HINGE_REACH)) swing = arc;
  }
  if (!swing) return undefined;
  const { center, mid } = swing;
  return {
    hinge: dist(center, start) <= dist(center, end) ? "start" : "end",
    side: dot(sub(mid, center), perp(direction)) >= 0 ? "plus" : "minus",
    angleDeg: 90,
  };
}

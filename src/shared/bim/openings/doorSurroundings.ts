import type { Point } from "../../geometry/vector";
import type { PlanCollection } from "../plan/types";

export interface Surroundings extends Pick<PlanCollection, "swings" | "doorLines" | "glazing"> {
  /** Lines of walls, without door leaves. */
  walls: PlanCollection["wallSegments"];
  /** Lines on layers without a role. */
  loose: PlanCollection["looseSegments"];
  /** All lines among which leaves may be, drawn open. */
  leaves: PlanCollection["wallSegments"];
  /** Whether a wall or a column stands at a point. */
  isSolid: (p: Point) => boolean;
}

import type { Point } from "../../geometry/vector";
import type { ClosedDoor, PlanCollection } from "../plan/types";
import { plainDoors } from "./plainDoors";
import { swingDoors } from "./swingDoors";

export interface Surroundings extends Pick<PlanCollection, "swings" | "doorLines" | "glazing"> {
  /** Lines of walls, without door leaves. */
  walls: PlanCollection["wallSegments"];
  /** All lines among which leaves may be, drawn open. */
  leaves: PlanCollection["wallSegments"];
  /** Whether a wall or a column stands at a point. */
  isSolid: (p: Point) => boolean;
}

/** Where the doors of a plan are when they are closed: that is what parts its rooms, whatever the walls do there. */
export function closedDoors(col: PlanCollection, isSolid: Surroundings["isSolid"]): ClosedDoor[] {
  const { swings, doorLines, glazing, wallSegments, partitionSegments, looseSegments } = col;
  const walls = [...wallSegments, ...partitionSegments];
  const leaves = [...doorLines, ...walls, ...glazing, ...looseSegments];
  const around = { swings, doorLines, glazing, walls, leaves, isSolid };
  const swinging = swingDoors(around);
  return [...swinging, ...plainDoors(around, swinging)];
}

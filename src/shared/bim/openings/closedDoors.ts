import type { ClosedDoor, PlanCollection } from "../plan/types";
import type { Surroundings } from "./doorSurroundings";
import { plainDoors } from "./plainDoors";
import { swingDoors } from "./swingDoors";

/** Where the doors of a plan are when they are closed: that is what parts its rooms, whatever the walls do there. */
export function closedDoors(col: PlanCollection, isSolid: Surroundings["isSolid"]): ClosedDoor[] {
  const { swings, doorLines, glazing, wallSegments, partitionSegments, looseSegments } = col;
  const walls = [...wallSegments, ...partitionSegments];
  const leaves = [...doorLines, ...walls, ...glazing, ...looseSegments];
  const around = { swings, doorLines, glazing, walls, loose: looseSegments, leaves, isSolid };
  const swinging = swingDoors(around);
  return [...swinging, ...plainDoors(around, swinging)];
}

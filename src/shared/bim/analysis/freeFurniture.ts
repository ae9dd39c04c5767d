import { distToWall, isOfOneLine, wallLength } from "../walls/measures";
import type { WallAxis } from "../walls/wallAxis";
import { touches } from "../walls/wallEnds";
import { WallIndex } from "../walls/wallIndex";

/** Metres: what is less deep may be a wall that stands free in an open plan. */
const SHALLOWEST = 0.28;
/** Metres; desks, counters and steps are shorter. */
const LONGEST = 6;
/** Metres between the depths of two desks of one kind. */
const ALIKE = 0.03;
/** Metres between solids that meet. */
const TOUCH = 0.05;
/** Metres between two pieces of one wall. */
const DOORWAY = 1.3;
const ONE_LINE = { thickness: ALIKE, angle: 0.03, axis: 0.05 };

/** The walls without desks, counters and steps: they stand free, and are as deep as no wall that leads to another one. */
export function withoutFurniture(walls: readonly WallAxis[]): WallAxis[] {
  const index = new WallIndex(walls);
  const leadsOn = (wall: WallAxis) =>
    index
      .near(DOORWAY, wall.start, wall.end)
      .some((other) => other !== wall && (touches(wall, other, TOUCH) || goesOnIn(wall, other)));
  const isDeep = ({ thickness }: WallAxis) => thickness > SHALLOWEST;
  const known = walls.filter((wall) => isDeep(wall) && (wallLength(wall) > LONGEST || leadsOn(wall)));
  const isAsDeep = (wall: WallAxis) => known.some(({ thickness }) => Math.abs(thickness - wall.thickness) < ALIKE);
  return walls.filter((wall) => !isDeep(wall) || isAsDeep(wall));
}

const goesOnIn = (wall: WallAxis, other: WallAxis): boolean =>
  isOfOneLine(wall, other, ONE_LINE) && [other.start, other.end].some((end) => distToWall(end, wall) < DOORWAY);

import { type BBox, bboxOfPoints } from "../../geometry/box";
import { pointInPolygon } from "../../geometry/polygon";
import { dist } from "../../geometry/vector";
import { findByPlace } from "../geometry/boxIndex";
import type { PlacedOpening } from "../openings/placeOpenings";
import { statedOpenings } from "../openings/statedOpenings";
import type { CorrectedPlan, PlanCollection, StairCluster } from "../plan/types";
import { joinWalls } from "../walls/joinWalls";
import type { Axis } from "../walls/measures";
import { type WallAxis, wallPolygon } from "../walls/wallAxis";
import { type FloorRooms, withoutWalls } from "./floorRooms";
import { STATED_REACH, statedAxes } from "./knownWalls";
import { nameRooms } from "./rooms";
import type { FaceSpace, PlanAnalysis, PlanReading } from "./types";

export interface CorrectedReading extends PlanReading {
  stairs: StairCluster[];
  openingsOn(walls: readonly WallAxis[]): PlacedOpening[];
  /** Walls that came or went. */
  changed: WallAxis[];
}

/** Metres between two places that are one. */
const SAME = 0.001;

/** Whichever way they run. */
const isSameWall = (wall: Axis, { start, end }: Axis): boolean =>
  [
    [start, end],
    [end, start],
  ].some(([a, b]) => dist(wall.start, a) < SAME && dist(wall.end, b) < SAME);

/** What a corrected plan has in common with the drawn one isn't found again: it could change on the way. */
export function correctedPlan({ axes, reading, col, placed }: PlanAnalysis, stated: CorrectedPlan): CorrectedReading {
  const { found, floor, missing } = reading;
  const staying = new Set(axes.filter((wall) => stated.walls.some((other) => isSameWall(wall, other))));
  const stays = (wall: WallAxis) => staying.has(wall);
  const gone = axes.filter((wall) => !stays(wall));
  const drawn = found.axes.filter(stays);
  const fresh = statedAxes(stated.walls.filter((wall) => !axes.some((other) => isSameWall(wall, other))));
  const added = joinWalls([...drawn, ...fresh], STATED_REACH).slice(drawn.length);
  return {
    found: { ...found, axes: [...drawn, ...added], drawn: withoutWalls(found.drawn, gone) },
    floor: {
      ...floor,
      masonry: floor.masonry.filter(stays),
      fronts: new Map([...floor.fronts].filter(([front]) => stays(front))),
    },
    missing: missing.filter(stays),
    stairs: stated.stairs ?? col.stairs,
    openingsOn: (walls) =>
      statedOpenings(stated.openings, walls).map((opening) => {
        const { kind, wallIndex, offset, width } = opening;
        const isSame = (other: PlacedOpening) =>
          axes[other.wallIndex] === walls[wallIndex] &&
          Math.abs(other.offset - offset) < SAME &&
          Math.abs(other.width - width) < SAME;
        const drawn = placed.find(isSame);
        return drawn ? { ...drawn, kind, wallIndex } : opening;
      }),
    changed: [...gone, ...added],
  };
}

/** Metres. */
const BESIDE = 0.1;

/**
 * The floor of a corrected plan. Where the axes of the walls close as much of it as before, only the rooms beside a
 * changed wall are others; else it is looked at as a whole.
 */
export function correctedFloor(
  { floor, changed }: CorrectedReading,
  faces: readonly FaceSpace[],
  col: Pick<PlanCollection, "roomTexts" | "allTexts">,
  findFloor: () => FloorRooms,
): FloorRooms {
  if (changed.length === 0) return floor;
  const near = findByPlace(changed.map(wallPolygon), bboxOfPoints);
  const isBeside = ({ boundary }: FaceSpace) => near(bboxOfPoints(boundary) as BBox, BESIDE).length > 0;
  const before = floor.rooms.filter(isBeside);
  const others = floor.rooms.filter((room) => !before.includes(room));
  const now = faces.filter(isBeside);
  const isSameFloor = Math.abs(areaOf(now) - areaOf(before)) < 0.1 * areaOf(before);
  const isTaken = ({ centroid }: FaceSpace) => now.some(({ boundary }) => pointInPolygon(centroid, boundary));
  if (isSameFloor && !others.some(isTaken)) return { ...floor, rooms: nameRooms([...others, ...now], col) };
  const { rooms, closed } = findFloor();
  return { ...floor, rooms, closed };
}

const areaOf = (rooms: readonly FaceSpace[]): number => rooms.reduce((sum, { area }) => sum + area, 0);

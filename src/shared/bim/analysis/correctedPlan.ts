import { type BBox, bboxOfPoints } from "../../geometry/box";
import { pointInPolygon } from "../../geometry/polygon";
import { dist, type Point } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { PlacedOpening } from "../openings/placeOpenings";
import { statedOpenings } from "../openings/statedOpenings";
import type { CorrectedPlan, PlanCollection, StairCluster } from "../plan/types";
import { joinWalls } from "../walls/joinWalls";
import type { Axis } from "../walls/measures";
import { type WallAxis, wallPolygon } from "../walls/wallAxis";
import { withoutWalls } from "./floorRooms";
import { STATED_REACH, statedAxes } from "./knownWalls";
import { nameRooms } from "./rooms";
import type { FaceSpace, FloorRooms, PlanAnalysis, PlanReading } from "./types";

export interface CorrectedReading extends PlanReading {
  stairs: StairCluster[];
  openingsOn(walls: readonly WallAxis[]): PlacedOpening[];
  /** Walls that came or went. */
  changed: WallAxis[];
  /** The middles of all rooms. None goes with its door. */
  rooms: Point[];
}

/** Metres between two places that are one. */
const SAME = 0.001;

/** Tells the walls of a list that run from end to end of another one, whichever way. */
function sameIn<Wall extends Axis>(walls: readonly Wall[]): (other: Axis) => boolean {
  const near = findByPlace(walls, ({ start, end }) => boxOfLine(start, end));
  return ({ start, end }) =>
    near(boxOfLine(start, end), SAME).some(
      (wall) =>
        Math.min(dist(wall.start, start) + dist(wall.end, end), dist(wall.start, end) + dist(wall.end, start)) < SAME,
    );
}

/** What a corrected plan has in common with the drawn one isn't found again: it could change on the way. */
export function correctedPlan(
  { axes, reading, col, placed, faceSpaces }: PlanAnalysis,
  stated: CorrectedPlan,
): CorrectedReading {
  const { found, floor, missing } = reading;
  const staying = new Set(axes.filter(sameIn(stated.walls)));
  const stays = (wall: WallAxis) => staying.has(wall);
  const gone = axes.filter((wall) => !stays(wall));
  const drawn = found.axes.filter(stays);
  const isDrawn = sameIn(axes);
  const fresh = statedAxes(stated.walls.filter((wall) => !isDrawn(wall)));
  const added = joinWalls([...drawn, ...fresh], STATED_REACH).slice(drawn.length);
  return {
    ...reading,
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
    rooms: faceSpaces.map(({ centroid }) => centroid),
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

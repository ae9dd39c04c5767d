import type { Ring } from "../../geometry/polygon";
import type { Point } from "../../geometry/vector";
import type { PlacedOpening } from "../openings/placeOpenings";
import type { PlanCollection } from "../plan/types";
import type { ThicknessMode } from "../walls/thickness";
import type { WallAxis } from "../walls/wallAxis";
import type { FoundWalls } from "./drawnWalls";

/** What one plan tells about its storey, in model metres. Shared between builds: never change it. */
export interface PlanAnalysis {
  id: string;
  /** With the openings, door arcs and stairs that the analysis found on layers without a role. */
  col: PlanCollection;
  /** Everything below names a wall by its position in this list. */
  axes: WallAxis[];
  reading: PlanReading;
  /** Pieces too short to be walls. */
  piers: WallAxis[];
  /** Walls on the building's outline. */
  exteriorRefs: Set<number>;
  /** Walls round the plot; absent when there are none. */
  gardenWalls?: ReadonlySet<number>;
  /** The outline at the outer wall faces, for slabs and roof. */
  slabRing: Ring | null;
  /** One outline for each building, when the plan holds several. */
  slabRings?: Ring[];
  /** Present when the walls came from filled areas between face lines; the share of the linework they explain. */
  regionWalls?: { coverage: number };
  /** False: the outline bridges gaps, or is a convex hull. */
  footprintClosed: boolean;
  faceSpaces: FaceSpace[];
  placed: PlacedOpening[];
  /** Share of the wall lines that found their other face; slightly above 1 where lines serve twice. */
  pairCoverage: number;
  /** Most wall length first. */
  thicknessModes: ThicknessMode[];
  warnings: string[];
}

/** What the passes of the analysis have found, for a plan that is corrected later. */
export interface PlanReading {
  col: PlanCollection;
  found: FoundWalls;
  floor: FloorRooms;
  /** Short walls that the drawing lacks. */
  missing: WallAxis[];
}

export interface FloorRooms {
  rooms: FaceSpace[];
  /** What parts the rooms beside the walls that were read: solid blocks, such as chimneys, and single lines. */
  masonry: WallAxis[];
  /** Where rooms lie open to the outside, or to each other at a doorway. */
  fronts: OpenFronts;
  /** Clear outlines of those that nothing leads to but an opening that is still to be found. */
  closed: ReadonlySet<Ring>;
}

/** Walls, and the rooms behind them. */
export type OpenFronts = ReadonlyMap<WallAxis, Pick<FaceSpace, "name">>;

/** A closed room. */
export interface FaceSpace {
  name: string;
  /** At the inner wall faces. */
  polygon: Ring;
  /** The same room on the wall axes. */
  boundary: Ring;
  /** Of the clear polygon, m². */
  area: number;
  centroid: Point;
}

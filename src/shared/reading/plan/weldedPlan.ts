import type { Segment } from "../../geometry/segment";
import type { Point } from "../../geometry/vector";
import type { OpeningKind } from "../../interpretation/record";
import type { CadArc } from "./cadGeometry";
import type { ReadOpening, TraceWall, UserOpenings } from "./planTrace";
import type { PlanStair } from "./stairFlights";
import type { WallRun } from "./wallRuns";

/** A wall by its centre line, in local metres like all of a welded plan. */
export interface WeldedWall extends TraceWall {
  /** The run that it came from; 0 for a short wall that joins two others. */
  n: number;
}

export interface WeldedOpening extends Segment {
  kind: OpeningKind;
  /** Its place in the plan's list of walls; `a` and `b` are the opening's ends on that wall's centre line. */
  wall: number;
  /** A door's swing. */
  arc?: CadArc;
  /** Who says so: someone who read or corrected the plan, a door's arc, lines in a gap, or a bare gap. */
  from: "reading" | "arc" | "lines" | "gap";
  /** The user's own word that put it there. */
  own?: ReadOpening;
}

/** Walls that hold together at their corners, every opening in one of them, and stairs with treads. */
export interface WeldedPlan {
  walls: WeldedWall[];
  openings: WeldedOpening[];
  stairs: PlanStair[];
  /** What it was welded from. */
  runs: readonly WallRun[];
  /** Ends of walls that touch no other wall. */
  free: Point[];
  stats: WeldStats;
}

export interface WeldStats {
  /** Gaps closed because lines of the drawing run through them. */
  bridged: number;
  /** Bare gaps made into doorways. */
  passages: number;
  windowsFromLines: number;
  doorsFromArcs: number;
  /** Ends that were moved onto other walls. */
  welded: number;
  connectors: number;
  freeEnds: number;
  /** Openings without a wall, or with too little room in it. */
  lostOpenings: number;
  /** Runs that corrections have added. */
  added: number;
  windowsOnCad: number;
}

/** Walls, openings and stairs that are known already, as the layers of a good drawing give them. */
export type PlanBase = Pick<WeldedPlan, "walls" | "openings" | "stairs">;

/** What is laid over a plan as it was read: the user's choice of walls, corrections in their order, his own openings. */
export interface PlanFix {
  choice?: WallChoice;
  steps: readonly FixStep[];
  own?: UserOpenings;
}

/** Numbered walls that the user has taken out, and runs that he has put in. */
export interface WallChoice {
  off: ReadonlySet<number>;
  on: readonly WallRun[];
}

export interface FixStep {
  addWalls: TraceWall[];
  /** Points strike every wall that they lie on. */
  removeWalls: Point[];
  /** Walls by their own ends: of two that run side by side, a point would strike both. */
  struckWalls?: Segment[];
  addOpenings: ReadOpening[];
  /** The middle of each opening. */
  removeOpenings: Point[];
  /** Outlines of single flights. */
  addStairs?: Point[][];
  removeStairs?: Point[];
}

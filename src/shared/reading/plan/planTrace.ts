import type { Point } from "../../geometry/vector";
import type { OpeningKind } from "../../interpretation/record";

/*
 * How a floor plan reads to someone who only sees it: walls as centre lines, good to a few decimetres. All lengths are
 * metres in the drawing's local frame: its origin is the lower-left corner of the drawing's extents, y goes up.
 */

export interface TraceWall {
  /** The ends of the centre line, which runs on through doors and windows. */
  a: Point;
  b: Point;
  thickness: number;
  exterior: boolean;
}

export interface ReadOpening {
  kind: OpeningKind;
  /** The middle of the opening. */
  position: Point;
  width: number;
  /** Placed by the user's own hand: it stays where it is and isn't moved to what the drawing shows nearby. */
  exact?: boolean;
}

/** What the user says of a plan's openings. */
export interface UserOpenings {
  /** The middles of openings that were struck out. */
  remove: Point[];
  add: ReadOpening[];
}

export interface PlanTrace {
  /** The size of the building's outline. */
  widthM: number;
  depthM: number;
  walls: TraceWall[];
  openings: ReadOpening[];
  rooms: { name: string; position: Point }[];
  /** Single flights, those of one staircase in the order in which they are climbed; `foot` where a flight starts. */
  stairs: { polygon: Point[]; foot?: Point }[];
  balconies: { polygon: Point[] }[];
  columns: { position: Point; width: number; depth: number }[];
  /** What fixed the scale, for the user. */
  scaleEvidence: string;
  /** 0 to 1. */
  confidence: number;
  notes: string;
  /** The AI model that read the plan. */
  model: string;
}

/** What a numbered bar on the picture of a plan's walls can lie on. */
export const REVIEW_KINDS = ["wall", "furniture", "stair", "opening", "outside", "nothing", "unsure"] as const;
export type ReviewKind = (typeof REVIEW_KINDS)[number];

/** The second look at a plan, with the walls numbered that were found in its linework. */
export interface WallReview {
  /** Numbers of walls that are none. */
  wrong: number[];
  /** Numbers of proposals that are walls. */
  accept: number[];
  /** Walls without a number. */
  missing: TraceWall[];
  verdicts: { n: number; is: ReviewKind }[];
  notes: string;
  model: string;
}

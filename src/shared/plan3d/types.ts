import type { Annotation } from "../bim/annotation";
import type { DxfModel } from "../dxf/model";
import type { Point } from "../geometry/vector";
import type { FurnitureCandidate } from "../reading/furniture/candidates";
import type { PieceEdit, PlanPiece } from "../reading/furniture/labels";
import type { PlanTrace, TraceWall, UserOpenings, WallReview } from "../reading/plan/planTrace";
import type { PlanFix } from "../reading/plan/weldedPlan";

/** Metres above the floor at which a new 3D plan is cut. */
export const DEFAULT_WALL_HEIGHT = 1.1;

/** The plans of a furnished, cut-away 3D plan. */
export interface Plan3DData {
  /** Metres above the floor at which every plan is cut. */
  wallHeight: number;
  /** Present when the rooms get a ceiling; the walls then stand at full height. */
  ceiling?: boolean;
  /** In reading order. */
  sheets: Plan3DSheet[];
  /** What is pinned on the floors that aren't on show, by their ids. */
  notes?: Record<string, Annotation[]>;
}

/**
 * One plan. What was read, what was corrected and what the user says are kept apart, and laid over each other whenever
 * its floor is assembled. Points and sizes are metres from the lower-left corner of the drawing's extents, y up.
 */
export interface Plan3DSheet {
  /** "p1", "p2" …; its floor has the same. */
  id: string;
  title: string;
  /** The user has typed the title. */
  isNamed?: true;
  /** The drawing file's name. */
  file: string;
  /** 0 the ground floor, basements below; null when unknown. */
  storey: number | null;
  /** The plan's own drawing, without what else its file holds. */
  src: DxfModel;
  /** Metres per drawing unit. */
  toMeters: number;
  /** Whether its walls come from the drawing's layers, or were read by sight. */
  mode: "layers" | "claude";
  /** Its layers promise little: the user may have to draw walls. */
  weakLayers?: boolean;
  /** The user's word on numbered walls that were read. */
  wallChoice: Readonly<Record<string, boolean>>;
  /** Walls that the user drew. */
  extraWalls: TraceWall[];
  /** The numbered objects of the drawing, and what each one is. Without a label it is no furniture. */
  cands: FurnitureCandidate[];
  labels: Readonly<Record<string, string>>;
  /** Pieces that are no numbered object. */
  extraFurniture: PlanPiece[];
  /** How the plan was read and checked, for the user. */
  notes: string[];
  reading?: PlanTrace;
  /** Null when the review failed. */
  review?: WallReview | null;
  fix?: SheetFix;
  /** What the user changed of the pieces that numbered objects became. */
  pieces?: Readonly<Record<string, PieceEdit>>;
  userOpenings?: UserOpenings;
  roomNames?: UserRoomName[];
}

/** What the checks of the model over its drawing have corrected, one step a round. */
export interface SheetFix extends PlanFix {
  notes: string;
  /** The last round. */
  rounds: number;
  /** The AI model of the last round. */
  model: string;
}

export interface UserRoomName {
  at: Point;
  name: string;
  /** The places of the drawing's own names that make way. */
  replaces: Point[];
}

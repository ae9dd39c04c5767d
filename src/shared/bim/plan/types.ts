import type { Point } from "../../geometry/vector";
import type { BlockRole, LayerRole } from "../../interpretation/layerRoles";
import type { FurniturePiece, OpeningKind } from "../../interpretation/record";

/**
 * One floor's drawing, sorted by what its layers and blocks mean. Everything is in model metres, angles in radians.
 * Nothing is decided yet: walls are still face lines, openings and stairs are clusters of linework.
 */
export interface PlanCollection {
  wallSegments: PlanSegment[];
  partitionSegments: PlanSegment[];
  wallArcs: WallArc[];
  openings: OpeningCluster[];
  columnPolys: PlanPolygon[];
  furniture: FurnitureCluster[];
  /** Furniture that was placed piece by piece; null when the floor has none of its own. */
  furnitureItems: FurniturePiece[] | null;
  /** Walls and openings that need no finding; null when they are to be read from the linework. */
  plan: KnownPlan | null;
  /** The same of a plan whose linework was read, and then corrected. */
  corrected: CorrectedPlan | null;
  roomTexts: { name: string; position: Point }[];
  allTexts: PlanText[];
  stairs: StairCluster[];
  balconyPolys: PlanPolygon[];
  /** Outer edges of balconies that only the house closes: round its corner, or from one end of its front to the other. */
  balconyEdges: Point[][];
  railingPaths: PlanPath[];
  doorArcs: DoorArc[];
  /** Lines on layers without a role: stairs and openings may hide among them. */
  looseSegments: PlanSegment[];
  /** What lies on layers of hatches, furniture and slabs: the face of a wall may be among it. */
  otherSegments: PlanSegment[];
  looseArcs: DoorArc[];
  /** Lines on wall layers that belong to no wall: furniture, but parapets, too. */
  clutter: PlanSegment[];
  /** Dashed lines on wall layers: windows above the height of the plan, but footings and beams, too. */
  dashedSegments: PlanSegment[];
  /** Lines on window layers and in window blocks. */
  glazing: PlanSegment[];
  /** Every arc that a door leaf may draw, half open ones too. */
  swings: DoorArc[];
  /** Lines on door layers and in door blocks. */
  doorLines: PlanSegment[];
  beamSegments: PlanSegment[];
  parapetPaths: PlanPath[];
  fencePaths: PlanPath[];
  kitchenPolys: PlanPolygon[];
  wardrobePolys: PlanPolygon[];
  pergolaPolys: PlanPolygon[];
  chimneyPolys: PlanPolygon[];
  skylightPolys: PlanPolygon[];
  poolPolys: PlanPolygon[];
  planterPolys: PlanPolygon[];
  pavingPolys: PlanPolygon[];
  levels: LevelMark[];
  roles: Map<string, LayerRole>;
  blockRoles: Map<string, BlockRole>;
}

export interface PlanText {
  text: string;
  /** Where it begins, ends or is centred. */
  position: Point;
  /** The middle of its first line, as far as the number of its letters tells. */
  middle: Point;
  /** In which its lines run. */
  angle: number;
  /** Of its letters. */
  height: number;
  layer: string;
}

/** One straight piece. */
export interface PlanSegment {
  a: Point;
  b: Point;
  /** Source entities; empty for pieces of an explicit plan. */
  ids: number[];
  /** "" for pieces of an explicit plan. */
  layer: string;
  /** Its line has gaps. */
  dashed?: true;
}

/** An arc drawn on a wall layer, counter-clockwise from `a0` to `a1`. */
export interface WallArc {
  center: Point;
  radius: number;
  a0: number;
  a1: number;
  id: number;
  partition: boolean;
}

/** The swing of a door leaf. */
export interface DoorArc {
  center: Point;
  radius: number;
  /** Below 0 for the arcs of an explicit plan. */
  id: number;
  /** The middle of the swing. */
  mid: Point;
  ends?: [Point, Point];
  layer?: string;
  /** On a layer that says nothing of doors: only its leaf tells it from any other arc. */
  isLoose?: boolean;
}

/** A doorway from jamb to jamb, told by the leaves that close it. */
export interface ClosedDoor {
  a: Point;
  b: Point;
  /** The swings of its leaves; none for a door that slides or folds. */
  arcs: DoorArc[];
}

/** The geometry of one opening symbol. */
export interface OpeningCluster {
  kind: OpeningKind;
  points: Point[];
  /** Only radii that a door leaf could have. */
  arcRadii: number[];
  segLengths: number[];
  sourceIds: number[];
  /** On a layer that holds openings of both kinds. */
  mayBeDoor?: true;
  /**
   * The block's name, or where else the cluster comes from: "manual:" and the override's id, "plan",
   * or "gap:" and the wall's index, a colon and the offset along it.
   */
  blockName?: string;
  /** The ends of the gap in the wall that the opening fills, where the symbol itself would put it elsewhere. */
  jambs?: [Point, Point];
}

/** The linework of one stair. */
export interface StairCluster {
  segments: PlanSegment[];
  points: Point[];
  ids: number[];
  /** Where one steps on, as far as the plan tells. */
  foot?: Point;
  /** Start and end as fractions of the storey's rise; only known for explicit plans. */
  level?: [number, number];
}

/** A ring that does not repeat its first point. */
export interface PlanPolygon {
  points: Point[];
  ids: number[];
}

export interface PlanPath {
  points: Point[];
  closed: boolean;
  ids: number[];
}

/** One placement of a furniture, fixture, column or tree block. */
export interface FurnitureCluster {
  /** The block's name. */
  name: string;
  points: Point[];
  ids: number[];
  role: BlockRole;
}

/** A written height such as "+3.00". */
export interface LevelMark {
  value: number;
  position: Point;
  text: string;
}

export interface KnownPlan {
  walls: { start: Point; end: Point; thickness: number; exterior: boolean }[];
  openings: { kind: OpeningKind; a: Point; b: Point }[];
}

export interface CorrectedPlan extends KnownPlan {
  /** Null where no correction was made in them. */
  stairs: StairCluster[] | null;
}

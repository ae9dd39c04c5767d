import type { UnitGuess } from "../dxf/units";
import type { Point } from "../geometry/vector";
import type { BlockRole, LayerRole } from "./layerRoles";

export { type DrawingUnit, UNIT_TO_METERS, type UnitGuess } from "../dxf/units";

export interface LayerAssignment {
  name: string;
  role: LayerRole;
  /** 0 to 1; 1 once the user has set the role. */
  confidence: number;
  note?: string;
}

export interface BlockAssignment {
  name: string;
  role: BlockRole;
  note?: string;
}

export interface RoomLabel {
  name: string;
  /** Drawing units. */
  position: Point;
}

export interface UserQuestion {
  id: string;
  label: string;
  type: "number" | "select" | "text" | "boolean";
  default?: string | number | boolean;
  options?: string[];
  unit?: string;
  reason?: string;
}

export type OpeningKind = "door" | "window";

export interface AddedOpening {
  /** Its time, and two may be equal: never use it as a key. */
  id: string;
  kind: OpeningKind;
  x: number;
  y: number;
  width: number;
}

/** The user's corrections of what was read; positions are model metres. Applied again on every rebuild. */
export interface InterpretationOverrides {
  extraOpenings: AddedOpening[];
  removedOpenings: { x: number; y: number }[];
  roomNames: { x: number; y: number; name: string }[];
  ignoredEntityIds: number[];
  openingKinds?: { x: number; y: number; kind: OpeningKind }[];
}

export const emptyOverrides = (): InterpretationOverrides => ({
  extraOpenings: [],
  removedOpenings: [],
  roomNames: [],
  ignoredEntityIds: [],
});

/** A plan whose walls are already known: lengths in drawing units, but `thickness` always in metres. */
export interface ExplicitPlan {
  walls: { a: Point; b: Point; thickness: number; exterior?: boolean }[];
  openings: {
    kind: OpeningKind;
    a: Point;
    b: Point;
    /** `mid` is the middle of the swing. */
    arc?: { center: Point; radius: number; mid: Point };
  }[];
  stairs?: {
    polygon: Point[];
    lines: [Point, Point][];
    foot?: Point;
    /** Start and end as fractions of the storey's rise. */
    level?: [number, number];
  }[];
  /** Nobody stated the plan: it was found in the drawing's lines because the layers gave no rooms. */
  found?: true;
}

/** A placed piece of furniture, in drawing units except for `height` (metres). */
export interface FurniturePiece {
  id: string;
  kind: string;
  center: Point;
  /** Length and depth. */
  size: Point;
  /** Radians. */
  angle: number;
  look?: string;
  label?: string;
  height?: number;
}

/** What a floor's drawing means for the building. Part of the project file. */
export interface Interpretation {
  units: UnitGuess;
  layers: LayerAssignment[];
  blocks: BlockAssignment[];
  rooms: RoomLabel[];
  /** Metres; for walls drawn as one line. */
  wallThicknessHints: { exterior: number; interior: number };
  buildingType: string;
  storeysGuess: number;
  questions: UserQuestion[];
  notes: string;
  source: "heuristic" | "claude" | "user";
  /** The AI model that made the record. */
  model?: string;
  overrides?: InterpretationOverrides;
  plan?: ExplicitPlan;
  /** The plan as someone has corrected it. What it has in common with the drawing stays as it was found there. */
  corrected?: ExplicitPlan;
  furnitureItems?: FurniturePiece[];
  /** Wall lines are wall axes. */
  axisWalls?: boolean;
}

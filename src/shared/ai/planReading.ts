import type { Point } from "../geometry/vector";
import type { OpeningKind } from "../interpretation/record";
import type { SheetKind } from "../interpretation/sheetKinds";
import type { FurnitureLabel, NamedKind } from "../reading/furniture/vocabulary";
import type { ReadOpening, TraceWall } from "../reading/plan/planTrace";
import type { Compass } from "../scene/compass";

/*
 * What the page asks the assistant about drawings, and what comes back. Pictures are PNG in base64, without the head of
 * a data URL. They carry a grid of metres in the plan's local frame (origin lower left, y up), and every coordinate here
 * is of that grid. `model` is the AI model to ask; without one the settings decide.
 */

/** A floor's layers and blocks are to be given their meaning. */
export interface InterpretRequest {
  model?: string;
  /** Each layer in its own colour, with a legend. */
  imageBase64?: string;
  /** Layers, blocks and texts in words. */
  summary: string;
  hints?: string;
}

/** A plan is to be redrawn as walls, openings, rooms and stairs. */
export interface TracePlanRequest {
  name: string;
  title: string;
  /** Either a PDF with its page, or a picture. */
  pdfBase64?: string;
  page?: number;
  imageBase64?: string;
  /** Of the picture; "image/jpeg" when absent. */
  mediaType?: string;
  /** The picture was made from a CAD drawing and has the grid. */
  cad?: { widthM: number; depthM: number; gridStepM: number; texts: { text: string; x: number; y: number }[] };
  hints?: string;
  model?: string;
}

/** The plan alone, and the same view with numbered things over it. */
interface NumberedPlan {
  name: string;
  title: string;
  planImageBase64: string;
  imageBase64: string;
  gridStepM: number;
  hints?: string;
  model?: string;
}

/** Every wall that was found is to be looked at again. Walls and proposals share one count. */
export interface ReviewWallsRequest extends NumberedPlan {
  walls: {
    n: number;
    /** On two lines of the drawing, on one only, or where the first reading put it without any. */
    kind: "drawn" | "line" | "as-read";
    lengthM: number;
    thickness: number;
    envelope: boolean;
  }[];
  proposals: { n: number; lengthM: number; thickness: number; sure: boolean }[];
}

/** The finished model is to be compared with its drawing. */
export interface CheckPlanRequest extends NumberedPlan {
  /** 1 for the first look. */
  round?: number;
  walls: { n: number; lengthM: number; thickness: number }[];
  openings: {
    n: number;
    kind: OpeningKind;
    width: number;
    /** Number of the wall that it stands in. */
    wall: number;
    /** It is known to which side the door's leaf opens. */
    swing: boolean;
  }[];
  /** Closed rooms, with the plan's names inside them. */
  rooms: { area: number; x: number; y: number; names: string[] }[];
  /** Names of the plan that lie in no closed room. */
  outside: { name: string; x: number; y: number }[];
  freeEnds: { x: number; y: number }[];
  stairs: { n: number; x: number; y: number; steps: number }[];
  /** Where the walls came from. */
  source?: "layers" | "claude";
}

/** What has to change in the model; numbers are those of the request. */
export interface PlanCheck {
  /** Nothing has to. */
  ok: boolean;
  removeWalls: number[];
  addWalls: TraceWall[];
  removeOpenings: number[];
  addOpenings: ReadOpening[];
  removeStairs: number[];
  /** Outlines of flights. */
  addStairs: Point[][];
  notes: string;
  model: string;
}

/** Numbered boxes on a plan are to be given their names. */
export interface NameFurnitureRequest extends NumberedPlan {
  candidates: { n: number; long: number; short: number; block?: string }[];
  rooms?: { name: string; x: number; y: number }[];
}

export interface FurnitureNaming {
  items: { n: number; is: FurnitureLabel }[];
  /** Drawn furniture that has no box. */
  missing: PlacedFurniture[];
  notes: string;
  model: string;
}

export interface PlacedFurniture {
  kind: NamedKind;
  center: Point;
  /** Along x and y before the rotation. */
  size: Point;
  /** Counter-clockwise. */
  angleDeg: number;
}

/** Empty rooms are to be furnished. */
export interface FurnishRoomsRequest {
  title: string;
  imageBase64: string;
  gridStepM: number;
  rooms: { id: string; name: string; areaM2: number; polygon: Point[]; doors: Point[]; windows: Point[] }[];
  /** Names of the pieces that are there. */
  existing: string[];
  style?: string;
  model?: string;
}

export interface RoomFurnishing {
  /** `room` is an id of the request. Whether a piece fits its room is for the caller to see. */
  items: (PlacedFurniture & { room: string })[];
  notes: string;
  model: string;
}

/** The numbered pieces of a CAD file are to be put together to drawings. Sizes are in drawing units. */
export interface MapSheetsRequest {
  file: string;
  imageBase64: string;
  extentUnits: Point;
  unitGuess: string;
  pieces: { n: number; sizeUnits: Point; entities: number; texts: string[]; dimensions?: string }[];
  hints?: string;
  model?: string;
}

export interface SheetMap {
  drawings: MappedDrawing[];
  /** Pieces that are no drawing. */
  ignored: number[];
  notes: string;
  model: string;
}

export interface MappedDrawing {
  /** Each piece belongs to one drawing only. */
  pieces: number[];
  kind: SheetKind;
  /** Of a plan; 0 is the ground floor. */
  storey: number | null;
  title: string;
  /** Of an elevation. */
  facing: Compass | null;
  /** Present when the guessed unit is wrong. */
  metersPerUnit?: number;
  scaleNote?: string;
  use: boolean;
  confidence: number;
  note?: string;
}

import type { BBox } from "../geometry/box";
import type { Point } from "../geometry/vector";
import type { Point3 } from "../geometry/vector3";
import type { OpeningKind } from "../interpretation/record";

/**
 * The building model: plain data, stored in the project file. Metres; x and y in the plan's model frame, z up,
 * elevations counted from the floor of the ground storey (±0.00). Rings do not repeat their first point.
 */
export interface BimModel {
  /** Lowest first. */
  storeys: Storey[];
  walls: Wall[];
  openings: Opening[];
  slabs: Slab[];
  spaces: Space[];
  columns: Column[];
  furniture: Furniture[];
  stairs: Stair[];
  railings: Railing[];
  roof: Roof | null;
  // Imported models may lack these four; an absent list is an empty one.
  beams?: Beam[];
  casework?: Casework[];
  siteElements?: SiteElement[];
  levels?: ModelLevel[];
  /** Only in 3D-plan mode: the model is cut at `wallHeight`. */
  plan3d?: { wallHeight: number; ceiling?: true };
  bbox: BBox;
  bbox3: { min: Point3; max: Point3 };
  /** Where the earth round the house lies, as the steps before its doors tell. Absent: level with the ground floor. */
  groundLevel?: number;
  warnings: string[];
  stats: BimStats;
  site?: BimSite | null;
  imported?: ImportedMesh[];
  fileSays?: FilePlace;
}

/** What the file of an imported model says of its place. Its next version counts where it says something else. */
export interface FilePlace {
  /** Where the model's origin, on the ground floor, lies in the file's coordinates. */
  origin: Point3;
  northAngleDeg?: number;
  location?: { lat: number; lon: number; name: string };
}

export type { Point3 };

export type Rooms = Pick<BimModel, "storeys" | "spaces">;

export interface Storey {
  index: number;
  name: string;
  elevation: number;
  /** Floor to floor. */
  height: number;
  /** Imported models: what the walls enclose, where the slabs end elsewhere. Areas with their holes. */
  enclosed?: Point[][][];
}

export interface Wall {
  id: string;
  /** Roof parapets carry the number of storeys, a plinth -1. */
  storey: number;
  start: Point;
  end: Point;
  thickness: number;
  height: number;
  elevation: number;
  isExterior: boolean;
  isPartition: boolean;
  /** How far the solid runs beyond the axis ends, to fill corners. */
  startExt: number;
  endExt: number;
  openings: string[];
  sourceIds: number[];
  /** A plinth carries a raised ground floor. */
  kind?: "fence" | "parapet" | "plinth";
}

export interface Opening {
  id: string;
  kind: OpeningKind;
  wallId: string;
  /** Along the wall axis, from its start to the near end of the opening. */
  offset: number;
  width: number;
  /** Above the wall's base; 0 for doors. */
  sill: number;
  height: number;
  /** Where the symbol was found; not necessarily on the wall. */
  center: Point;
  sourceIds: number[];
  swing?: DoorSwing;
  /** Imported models: the sill before the opening was turned into a door. */
  sillBefore?: number;
  /** Imported models: what the file makes of it, where the user has turned it into the other kind. */
  kindInFile?: OpeningKind;
}

export interface DoorSwing {
  /** The end of the opening, by the wall's direction, that carries the hinge. */
  hinge: "start" | "end";
  /** "plus": the leaf opens to the left of the wall's direction. */
  side: "plus" | "minus";
  angleDeg: number;
}

export interface Slab {
  id: string;
  storey: number;
  /** Outer ring (counter-clockwise) first, then holes. */
  polygon: Point[][];
  thickness: number;
  /** The top surface. */
  elevation: number;
  kind: "floor" | "roof" | "balcony";
  /** What of a floor lies under the open sky, over a larger storey below: areas with their holes, as `polygon`. */
  terraces?: Point[][][];
  /** Where there are terraces: the outlines of what the storey's own walls enclose. */
  enclosed?: Point[][];
}

export interface Space {
  id: string;
  storey: number;
  name: string;
  /** Clear floor ring. */
  polygon: Point[];
  /** The same room on the wall axes. */
  boundary: Point[];
  area: number;
  centroid: Point;
  elevation: number;
  height: number;
  /** What the file of an imported model calls it, where the user has named it otherwise. */
  nameInFile?: string;
  /** A roof lies above, or what else came with an imported model, and no flat ceiling at its height. */
  withoutCeiling?: true;
  /** Under the open sky, as a roof terrace of an imported model. */
  isOpen?: true;
  /** Roofed, but open to the outside along its sides. */
  isPorch?: true;
  /** Its key among those of its name, in rooms that have moved since it got it. */
  key?: string;
  /** Its storey has got another plan since: only a room with its name can be the same one. */
  isReplaced?: true;
}

export interface Column {
  id: string;
  storey: number;
  polygon: Point[];
  elevation: number;
  height: number;
}

export interface Furniture {
  id: string;
  storey: number;
  name: string;
  kind: string;
  bbox: BBox;
  /** Radians. */
  rotation: number;
  elevation: number;
  height: number;
  /** The exact box of a piece of a furnished plan: length and depth in metres, angle in radians. */
  placed?: { center: Point; size: Point; angle: number };
  /** "volume", "plain" or a library model; absent: automatic. */
  look?: string;
  label?: string;
  part?: "sink" | "hob" | "plain";
}

export interface Stair {
  id: string;
  storey: number;
  polygon: Point[];
  steps: StairStep[];
  /** Walking direction of the first flight. */
  direction: Point;
  totalRise: number;
  riser: number;
  tread: number;
  width: number;
  sourceIds: number[];
}

export interface StairStep {
  polygon: Point[];
  elevation: number;
  height: number;
}

export interface Railing {
  id: string;
  storey: number;
  path: Point[];
  closed: boolean;
  elevation: number;
  height: number;
}

export interface Roof {
  id: string;
  type: "flat" | "gable" | "hip";
  /** The outline grown by the overhang. */
  footprint: Point[];
  /** The eaves plane. */
  elevation: number;
  pitchDeg: number;
  overhang: number;
  /** Above `elevation`. */
  ridgeHeight: number;
  faces: Point3[][];
  parts?: RoofPart[];
}

export interface RoofPart {
  footprint: Point[];
  ridgeHeight: number;
}

export interface Beam {
  id: string;
  storey: number;
  start: Point;
  end: Point;
  width: number;
  depth: number;
  /** The top of the beam. */
  elevation: number;
}

export interface Casework {
  id: string;
  storey: number;
  kind: "kitchen" | "wardrobe";
  polygon: Point[];
  elevation: number;
  height: number;
}

export interface SiteElement {
  id: string;
  storey: number;
  kind: "pergola" | "chimney" | "skylight" | "pool" | "planter" | "paving";
  polygon: Point[];
  elevation: number;
  /** A pool is dug down by it, everything else rises by it. */
  height: number;
}

export interface ModelLevel {
  value: number;
  position: Point;
  storey: number;
  text: string;
}

/** Open record of numbers: the elevation fit, the site and the importers add keys of their own. */
export type BimStats = Record<string, number>;

/** What a survey adds to the model; in model metres. Rebuilt, never changed in place. */
export interface BimSite {
  terrain: TerrainGrid | null;
  boundary: Point[] | null;
  /** m²; 0 without a boundary. */
  plotArea: number;
  /** Heights above ±0.00. */
  contours: { z: number; points: Point[] }[];
  /** The survey's outline of the building on the plot. */
  buildingOutline: Point[] | null;
  /** Their middle lines. */
  roads: Point[][];
  /** For each road, metres; 5 where older projects have none. */
  roadWidths?: number[];
  trees: { position: Point; radius: number }[];
  neighbours: Point[][];
  /** For each neighbour the height that the survey tells, metres; null where it tells none. */
  neighbourHeights?: (number | null)[];
  earthworks?: Earthworks | null;
}

/** What levelling the ground for the building moves: m³ dug out and filled in, over m² of disturbed ground. */
export interface Earthworks {
  cut: number;
  fill: number;
  area: number;
  /** Of the levelled ground, metres. */
  platformLevel: number;
  platform: Point[];
}

/** A height grid: node heights row by row from (minX, minY). */
export interface TerrainGrid {
  minX: number;
  minY: number;
  cellSize: number;
  cols: number;
  rows: number;
  /** Above ±0.00. */
  heights: number[];
  /** The ground before it was levelled for the building. */
  natural?: number[];
  /** The survey's height of ±0.00. */
  datum: number;
  /** The survey's lowest and highest height; both 0 when it has none. */
  zMin: number;
  zMax: number;
  /** How the heights between the surveyed ones were found. */
  method: "tin" | "idw" | "flat";
  triangles?: number;
}

/** A mesh of an imported model file. */
export interface ImportedMesh {
  id: string;
  name: string;
  ifcType: string;
  storey: number;
  /** Base64 of 32-bit floats: x, y, z per vertex. */
  positions: string;
  /** Base64 of 32-bit unsigned integers: three per triangle. */
  indices: string;
  materialSlot?: string;
  baseColor?: string;
  roughness?: number;
  metalness?: number;
  opacity?: number;
  triangles: number;
}

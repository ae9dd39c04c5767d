import type { BBox } from "../geometry/box";
import type { Point } from "../geometry/vector";

/**
 * The drawing model: a plain record that is stored inside saved projects and read back without the DXF text,
 * so the names and forms of these fields are a file format. Lengths are drawing units, angles radians.
 */
export interface DxfModel {
  fileName: string;
  /** $ACADVER, for example "AC1027". */
  version?: string;
  /** $INSUNITS: 1 inches, 2 feet, 4 millimetres, 5 centimetres, 6 metres, 0 unitless. */
  insUnits: number;
  /** Its lengths are written in feet and inches ($LUNITS), as only those of drawings in inches can be. */
  inFeetAndInches?: true;
  entities: DxfEntity[];
  /** Most used first. */
  layers: LayerInfo[];
  /** Names come from the file: look them up with `blockOf`, never by plain access. */
  blocks: Record<string, BlockDef>;
  bbox: BBox | null;
  texts: TextRecord[];
  dimensions: DimensionRecord[];
  stats: { entityCount: number; layerCount: number; blockCount: number };
}

export interface TextRecord {
  text: string;
  position: Point;
  layer: string;
  height: number;
}

export interface DimensionRecord {
  length: number;
  text?: string;
  layer: string;
}

export interface LayerInfo {
  name: string;
  colorIndex: number;
  color: string;
  frozen: boolean;
  counts: Partial<Record<EntityKind, number>>;
  total: number;
  /** Total length of its lines and polylines. */
  length: number;
  bbox: BBox | null;
  sampleTexts: string[];
}

export interface BlockDef {
  name: string;
  basePoint: Point;
  entities: DxfEntity[];
  bbox: BBox | null;
  /** Insertions in model space; those inside other blocks do not count. */
  insertCount: number;
  layersUsed: string[];
}

interface EntityBase {
  /** Position in the file's order of entities; user corrections and walls refer to it. */
  id: number;
  layer: string;
  /** Absent: by layer. 0 by block, 256 by layer. */
  colorIndex?: number;
  /** Its line has gaps, as what lies below, above or behind is drawn; or it has them where its insertion has. */
  dashed?: true | "by block";
  /** The block definition that holds the entity. */
  block?: string;
}

export interface LineEntity extends EntityBase {
  kind: "line";
  a: Point;
  b: Point;
  az?: number;
  bz?: number;
}

export interface PolylineEntity extends EntityBase {
  kind: "polyline";
  points: Point[];
  /** One per vertex, for the segment that starts at it; absent when all are 0. */
  bulges?: number[];
  closed: boolean;
  width?: number;
  elevation?: number;
  zs?: number[];
}

export interface ArcEntity extends EntityBase {
  kind: "arc";
  center: Point;
  radius: number;
  /** Counter-clockwise from start to end. */
  startAngle: number;
  endAngle: number;
}

export interface CircleEntity extends EntityBase {
  kind: "circle";
  center: Point;
  radius: number;
}

export interface TextEntity extends EntityBase {
  kind: "text";
  text: string;
  position: Point;
  height: number;
  rotation: number;
  /** The part of each line that lies at its position; absent: the start. */
  align?: "center" | "right";
  z?: number;
  /** The field of a block that it stands for: each insertion says there what it has in its attributes. */
  tag?: string;
}

export interface HatchEntity extends EntityBase {
  kind: "hatch";
  loops: Point[][];
  pattern: string;
}

export interface InsertEntity extends EntityBase {
  kind: "insert";
  name: string;
  position: Point;
  rotation: number;
  /** Never 0; negative mirrors. */
  scale: Point;
  z?: number;
  /** What this one says where its block leaves a field: a surveyed point's number and height, a room's name. */
  attributes?: { tag: string; text: string }[];
}

export interface PointEntity extends EntityBase {
  kind: "point";
  rawType: "POINT";
  position: Point;
  z?: number;
}

export interface DimensionEntity extends EntityBase {
  kind: "dimension";
  /** 0 linear, 1 aligned, the others measure no length. */
  dimType: number;
  p1: Point;
  p2: Point;
  line: Point;
  angle: number;
  measurement?: number;
  textOverride?: string;
}

export interface OtherEntity extends EntityBase {
  kind: "other";
  rawType: string;
}

export type DxfEntity =
  | LineEntity
  | PolylineEntity
  | ArcEntity
  | CircleEntity
  | TextEntity
  | HatchEntity
  | InsertEntity
  | PointEntity
  | DimensionEntity
  | OtherEntity;

export type EntityKind = DxfEntity["kind"];

export type Blocks = Readonly<DxfModel["blocks"]>;

/** The definition of that name, if the drawing has one of its own: a block may be called "constructor". */
export const blockOf = (blocks: Blocks, name: string): BlockDef | undefined =>
  Object.hasOwn(blocks, name) ? blocks[name] : undefined;

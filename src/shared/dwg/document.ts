import type { Point2, Point3 } from "./bits";
import type { HeaderUnits } from "./headerUnits";

/** What a DWG file holds of a drawing's layers, blocks and entities. Handles are the file's own numbers of objects. */
export interface DwgDocument {
  version: string;
  /** What its header says of them; null where that can't be read. */
  units: HeaderUnits | null;
  lineTypes: Map<number, LineTypeRecord>;
  layers: Map<number, LayerRecord>;
  blocks: Map<number, BlockRecord>;
  /** In the order of their handles, whatever space or block they belong to. */
  entities: DwgEntity[];
  stats: DocumentStats;
}

export interface DocumentStats {
  objects: number;
  /** Objects whose check sum is wrong, or that can't be framed at all. */
  crcBad: number;
  /** Entity objects of every type. */
  entities: number;
  parsed: number;
  failed: number;
  unknownTypes: Map<string, number>;
  /** By type and message. */
  errors: Map<string, number>;
  /** Entities whose layer is one of the document's. */
  layerResolved: number;
}

export interface LineTypeRecord {
  h: number;
  name: string;
  /** Lengths of its pattern, negative ones for gaps. */
  dashes: number[];
}

export interface LayerRecord {
  h: number;
  name: string;
  color: number;
  frozen: boolean;
  off: boolean;
  /** The handle of its line type; 0 where it can't be read. */
  lineType: number;
}

export interface BlockRecord {
  h: number;
  name: string;
  base: Point3;
  anonymous: boolean;
  /** Its content is another drawing's. */
  xref: boolean;
  /** As $INSUNITS; null where the file doesn't tell. */
  units: number | null;
}

export interface EntityCommon {
  h: number;
  /** 0 in a block, polyline or insertion, its `owner`; 1 paper space; 2 model space. */
  mode: number;
  /** 0 by block, 256 by layer. */
  color: number;
  invisible: boolean;
  owner: number | null;
  layer: number;
  /** 0 by layer, 1 by block, 2 without gaps, else the handle of its line type. */
  lineType: number;
  lineTypeScale: number;
}

export interface LineRecord extends EntityCommon {
  t: "LINE";
  p1: Point3;
  p2: Point3;
}

/** Angles are radians; `ext` is the direction that an entity's plane is seen from. */
export interface ArcRecord extends EntityCommon {
  t: "ARC";
  c: Point3;
  r: number;
  ext: Point3;
  a0: number;
  a1: number;
}

export interface CircleRecord extends EntityCommon {
  t: "CIRCLE";
  c: Point3;
  r: number;
  ext: Point3;
}

export interface PointRecord extends EntityCommon {
  t: "POINT";
  p: Point3;
}

export interface EllipseRecord extends EntityCommon {
  t: "ELLIPSE";
  c: Point3;
  /** End of the major axis, from the centre. */
  major: Point3;
  ext: Point3;
  ratio: number;
  a0: number;
  a1: number;
}

export interface LightPolylineRecord extends EntityCommon {
  t: "LWPOLYLINE";
  closed: boolean;
  elev: number;
  ext: Point3;
  pts: Point2[];
  /** One per vertex, or none. */
  bulges: number[];
  width: number;
}

/** An older polyline, whose vertices are entities of their own, which it owns. */
interface PolylineCommon extends EntityCommon {
  /** Handles of its vertices in their order, or of the first alone, which leads to the others. */
  vertices?: number[];
}
interface VertexCommon extends EntityCommon {
  flags: number;
  p: Point3;
  /** The vertex behind it, where the file links them: in AutoCAD 2000. */
  next?: number;
}

export interface Polyline2dRecord extends PolylineCommon {
  t: "POLYLINE2D";
  closed: boolean;
  elev: number;
  ext: Point3;
  curve: number;
  width: number;
}

export interface Polyline3dRecord extends PolylineCommon {
  t: "POLYLINE3D";
  closed: boolean;
}

export interface Vertex2dRecord extends VertexCommon {
  t: "VERTEX2D";
  bulge: number;
}

export interface Vertex3dRecord extends VertexCommon {
  t: "VERTEX3D";
}

export interface SplineFields {
  degree: number;
  closed: boolean;
  knots: number[];
  ctrl: Point3[];
  weights: number[] | null;
  fit: Point3[];
}
export interface SplineRecord extends EntityCommon, SplineFields {
  t: "SPLINE";
}

export interface TextFields {
  /** Its z is the elevation. */
  ins: Point3;
  align: Point2;
  ext: Point3;
  rot: number;
  height: number;
  text: string;
  halign: number;
  valign: number;
}
export interface TextRecord extends EntityCommon, TextFields {
  t: "TEXT";
}
export interface AttributeRecord extends EntityCommon, TextFields {
  t: "ATTRIB";
  tag: string;
}
export interface AttributeDefinitionRecord extends EntityCommon, TextFields {
  t: "ATTDEF";
  tag: string;
  prompt: string;
}

export interface ParagraphsRecord extends EntityCommon {
  t: "MTEXT";
  ins: Point3;
  /** Direction of its lines. */
  xdir: Point3;
  /** Of its frame, and of the first column in it. */
  width: number;
  column: number;
  height: number;
  attach: number;
  text: string;
}

export interface InsertRecord extends EntityCommon {
  t: "INSERT";
  ins: Point3;
  scale: Point3;
  rot: number;
  ext: Point3;
  block: number;
  attribs: number[];
  cols: number;
  rows: number;
  dcol: number;
  drow: number;
}

export interface DimensionRecord extends EntityCommon {
  t: "DIMENSION";
  /** 0 linear, 1 aligned. */
  dimType: number;
  ext: Point3;
  textMid: Point2;
  userText: string;
  measurement: number;
  p13: Point3;
  p14: Point3;
  p10: Point3;
  dimRot: number;
  block: number;
}

export interface HatchFields {
  solid: boolean;
  pattern: string;
  elev: number;
  ext: Point3;
  /** Rings of three points and more, in the hatch's plane. */
  loops: Point2[][];
}
export interface HatchRecord extends EntityCommon, HatchFields {
  t: "HATCH";
}

/** Solids and traces. */
export interface SolidRecord extends EntityCommon {
  t: "SOLID";
  pts: Point2[];
  elev: number;
  ext: Point3;
  trace: boolean;
}

export interface FaceRecord extends EntityCommon {
  t: "3DFACE";
  pts: Point3[];
}

export interface MultilineFields {
  closed: boolean;
  ext: Point3;
  /** For each of its parallel lines the points, vertex by vertex. */
  lines: Point3[][];
}
export interface MultilineRecord extends EntityCommon, MultilineFields {
  t: "MLINE";
}

export type DwgEntity =
  | LineRecord
  | ArcRecord
  | CircleRecord
  | PointRecord
  | EllipseRecord
  | LightPolylineRecord
  | Polyline2dRecord
  | Polyline3dRecord
  | Vertex2dRecord
  | Vertex3dRecord
  | SplineRecord
  | TextRecord
  | AttributeRecord
  | AttributeDefinitionRecord
  | ParagraphsRecord
  | InsertRecord
  | DimensionRecord
  | HatchRecord
  | SolidRecord
  | FaceRecord
  | MultilineRecord;

export type EntityOf<Kind extends DwgEntity["t"]> = Extract<DwgEntity, { t: Kind }>;

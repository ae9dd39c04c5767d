import { ellipsePoints, sweepAngle } from "../geometry/curve";
import { dist, type Point } from "../geometry/vector";
import { readHatchLoops } from "./hatch";
import { type LineTypes, showsPattern } from "./lineTypes";
import { isMirrored, isSeenFromBelow, turnOver } from "./mirrored";
import type { DxfEntity, InsertEntity, PolylineEntity, TextEntity } from "./model";
import { readMultiline } from "./multiline";
import { type DxfRecords, embedded } from "./records";
import { decodeDxfText, justification } from "./textCodes";

/** What the reading of one entity leaves to the next. */
export interface EntityContext {
  /** Every entity takes one, dropped ones too: saved projects point at these numbers. */
  nextId: number;
  /** The block definition being read. */
  blockName?: string;
  lineTypes?: LineTypes;
}

/** Reads the fields of one kind. Entities are written out as literals: spreading them doubles a drawing's memory. */
type Read = (record: DxfRecords, id: number, layer: string) => DxfEntity | null;

/**
 * Reads the current record, and with it the vertices or attributes that belong to it, and adds what the drawing model
 * keeps of it to `kept`.
 */
export function readEntity(record: DxfRecords, context: EntityContext, kept: DxfEntity[]): void {
  const id = context.nextId++;
  const layer = record.name(8) ?? "0";
  const colorIndex = record.has(62) ? record.whole(62) : undefined;
  const pattern = context.lineTypes?.patternOf(record, layer, context.blockName !== undefined);
  // Sheets hold entities of their own, and dynamic blocks those of the states that they don't show.
  const isDropped = record.whole(67) === 1 || record.whole(60) === 1;
  const mirrored = isMirrored(record);
  const first = kept.length;
  if (record.type !== "MLINE") {
    const read = READERS.get(record.type) ?? readOther;
    const entity = read(record, id, layer);
    if (entity && !isDropped) kept.push(mirrored ? turnOver(entity) : entity);
  } else if (!isDropped) {
    for (const { points, closed } of readMultiline(record)) {
      kept.push(polylineOf(context.nextId++, layer, points, closed));
    }
  }
  for (let i = first; i < kept.length; i++) {
    if (colorIndex !== undefined) kept[i].colorIndex = colorIndex;
    if (pattern === "by block") kept[i].dashed = pattern;
    else if (pattern && showsPattern(kept[i], pattern)) kept[i].dashed = true;
    if (context.blockName !== undefined) kept[i].block = context.blockName;
  }
}

const READERS: ReadonlyMap<string, Read> = new Map<string, Read>([
  ["LINE", readLine],
  ["LWPOLYLINE", readLightPolyline],
  ["POLYLINE", readPolyline],
  ["ARC", readArc],
  ["CIRCLE", readCircle],
  ["ELLIPSE", readEllipse],
  ["SPLINE", readSpline],
  ["SOLID", readFace],
  ["TRACE", readFace],
  ["3DFACE", readFace],
  ["INSERT", readInsert],
  ["TEXT", readText],
  ["ATTDEF", readText],
  ["MTEXT", readParagraphs],
  ["HATCH", readHatch],
  ["POINT", readPoint],
  ["DIMENSION", readDimension],
  ["ATTRIB", () => null],
  ["SEQEND", () => null],
  ["VERTEX", () => null],
  ["VIEWPORT", () => null],
]);

function readOther(record: DxfRecords, id: number, layer: string): DxfEntity {
  return { id, layer, kind: "other", rawType: record.type };
}

function readLine(record: DxfRecords, id: number, layer: string): DxfEntity {
  const line: DxfEntity = { id, layer, kind: "line", a: pointAt(record, 10), b: pointAt(record, 11) };
  if (record.has(30) || record.has(31)) {
    line.az = record.number(30);
    line.bz = record.number(31);
  }
  return line;
}

function readLightPolyline(record: DxfRecords, id: number, layer: string): DxfEntity {
  const xs = record.numbers(10);
  const ys = record.numbers(20);
  const count = Math.min(xs.length, ys.length);
  const line = polylineOf(id, layer, pairUp(xs.slice(0, count), ys), isClosed(record));
  if (record.has(42)) setBulges(line, bulgesByVertex(record, count));
  if (record.has(43)) line.width = record.number(43);
  if (record.has(38)) line.elevation = record.number(38);
  return line;
}

/** A bulge belongs to the vertex whose x it follows; vertices without one are straight. */
function bulgesByVertex(record: DxfRecords, count: number): number[] {
  const bulges = new Array<number>(count).fill(0);
  let vertex = -1;
  for (let i = 0; i < record.length; i++) {
    const code = record.codeAt(i);
    if (code === 10) vertex++;
    else if (code === 42 && vertex >= 0 && vertex < count) bulges[vertex] = record.numberAt(i);
  }
  return bulges;
}

const MESH = 16 | 64;
const NO_CURVE_POINT = 16 | 128;

/** The older form of polyline, whose vertices are records of their own. */
function readPolyline(record: DxfRecords, id: number, layer: string): DxfEntity | null {
  const line = polylineOf(id, layer, [], isClosed(record));
  const isMesh = (record.whole(70) & MESH) !== 0;
  if (record.has(40)) line.width = record.number(40);
  if (record.has(30)) line.elevation = record.number(30);
  const bulges: number[] = [];
  const zs: number[] = [];
  while (record.upcoming === "VERTEX") {
    record.next();
    if (record.lastNumber(70) & NO_CURVE_POINT) continue;
    line.points.push([record.lastNumber(10), record.lastNumber(20)]);
    bulges.push(record.lastNumber(42));
    zs.push(record.lastNumber(30));
  }
  if (record.upcoming === "SEQEND") record.next();
  if (isMesh || line.points.length < 2) return null;
  setBulges(line, bulges);
  setHeights(line, zs);
  return line;
}

function setBulges(line: PolylineEntity, bulges: number[]): void {
  if (bulges.some((bulge) => bulge !== 0)) line.bulges = bulges;
}

/** Heights of a three-dimensional polyline; one that lies flat only has an elevation. */
function setHeights(line: PolylineEntity, zs: number[]): void {
  if (zs.every((z) => z === 0)) return;
  let lowest = zs[0];
  let highest = zs[0];
  let sum = 0;
  for (const z of zs) {
    lowest = Math.min(lowest, z);
    highest = Math.max(highest, z);
    sum += z;
  }
  line.elevation = sum / zs.length;
  if (highest - lowest > 1e-6) line.zs = zs;
}

function readArc(record: DxfRecords, id: number, layer: string): DxfEntity {
  return {
    id,
    layer,
    kind: "arc",
    center: pointAt(record, 10),
    radius: record.number(40),
    startAngle: angleAt(record, 50),
    endAngle: angleAt(record, 51),
  };
}

function readCircle(record: DxfRecords, id: number, layer: string): DxfEntity {
  return { id, layer, kind: "circle", center: pointAt(record, 10), radius: record.number(40) };
}

/** Chords of a full ellipse. */
const ELLIPSE_CHORDS = 48;

function readEllipse(record: DxfRecords, id: number, layer: string): DxfEntity {
  const ratio = record.number(40, 1) * (isSeenFromBelow(record) ? -1 : 1);
  const start = record.number(41);
  const sweep = sweepAngle(start, record.number(42, 2 * Math.PI));
  const closed = Math.abs(sweep - 2 * Math.PI) < 1e-6;
  const chords = closed ? ELLIPSE_CHORDS : Math.max(8, Math.ceil((sweep / (2 * Math.PI)) * ELLIPSE_CHORDS - 1e-9));
  const points = ellipsePoints(pointAt(record, 10), pointAt(record, 11), ratio, start, sweep, chords);
  if (closed) points.pop();
  return polylineOf(id, layer, points, closed);
}

/** Through its fit points, or along its control points where it has none; the curve itself is not evaluated. */
function readSpline(record: DxfRecords, id: number, layer: string): DxfEntity | null {
  const fitted = pairUp(record.numbers(11), record.numbers(21));
  const points = fitted.length >= 2 ? fitted : pairUp(record.numbers(10), record.numbers(20));
  return points.length < 2 ? null : polylineOf(id, layer, points, isClosed(record));
}

/** Filled triangles and quadrilaterals. */
function readFace(record: DxfRecords, id: number, layer: string): DxfEntity | null {
  const corners = [10, 11, 12, 13]
    .filter((code) => record.has(code))
    .map((code) => ({ p: pointAt(record, code), z: record.number(code + 20) }));
  // Solids and traces store their corners crosswise: the last two change places.
  if (corners.length === 4 && record.type !== "3DFACE") corners.push(...corners.splice(2, 2).reverse());
  const distinct: typeof corners = [];
  for (const corner of corners) if (!distinct.some(({ p }) => dist(p, corner.p) <= 1e-9)) distinct.push(corner);
  if (distinct.length < 3) return null;
  const face = polylineOf(
    id,
    layer,
    distinct.map(({ p }) => p),
    true,
  );
  setHeights(
    face,
    distinct.map(({ z }) => z),
  );
  return face;
}

function readInsert(record: DxfRecords, id: number, layer: string): DxfEntity {
  const insert: InsertEntity = {
    id,
    layer,
    kind: "insert",
    name: record.name(2) ?? "",
    position: pointAt(record, 10),
    rotation: angleAt(record, 50),
    scale: [record.number(41) || 1, record.number(42) || 1],
  };
  const z = record.number(30);
  if (z !== 0) insert.z = z;
  if (record.whole(66) === 1) {
    const attributes = readAttributes(record);
    if (attributes.length > 0) insert.attributes = attributes;
    if (record.upcoming === "SEQEND") record.next();
  }
  return insert;
}

function readAttributes(record: DxfRecords): NonNullable<InsertEntity["attributes"]> {
  const attributes: NonNullable<InsertEntity["attributes"]> = [];
  while (record.upcoming === "ATTRIB") {
    record.next();
    const text = decodeDxfText(record.string(1) ?? "");
    if (text) attributes.push({ tag: record.name(2) ?? "", text });
  }
  return attributes;
}

const TEXT_HEIGHT = 0.2;

function readText(record: DxfRecords, id: number, layer: string): DxfEntity | null {
  const text = decodeDxfText(record.string(1) ?? "");
  if (!text) return null;
  // The 73 of an attribute's definition is the length of its field.
  const vertical = record.type === "ATTDEF" ? 74 : 73;
  const across = record.whole(72);
  const isAligned = record.has(11) && (across !== 0 || record.whole(vertical) !== 0);
  const entity: TextEntity = {
    id,
    layer,
    kind: "text",
    text,
    position: pointAt(record, isAligned ? 11 : 10),
    height: record.number(40, TEXT_HEIGHT),
    rotation: angleAt(record, 50),
  };
  // 3 and 5 fit a text between two points, of which this is the second.
  if (isAligned && across !== 0) entity.align = across === 1 || across === 4 ? "center" : "right";
  const z = record.number(30);
  if (z !== 0) entity.z = z;
  // A constant one says the same everywhere.
  if (record.type === "ATTDEF" && (record.whole(70) & 2) === 0) entity.tag = record.name(2) ?? "";
  return entity;
}

/** MTEXT: its text is cut into pieces, of which the last has another code. */
function readParagraphs(record: DxfRecords, id: number, layer: string): DxfEntity | null {
  const written = record.strings(3).join("") + (record.string(1) ?? "");
  const text = decodeDxfText(written, true);
  if (!text) return null;
  const [dx, dy] = pointAt(record, 11);
  const rotation = record.has(50) ? angleAt(record, 50) : Math.atan2(dy, dx);
  // Halves of the frame's width, from its left side: where it is attached, and where its lines are.
  const attached = (Math.max(1, record.whole(71)) - 1) % 3;
  const aligned = justification(written) ?? attached;
  const width = record.number(41);
  const shift = (aligned * (record.number(embedded(44)) || width) - attached * width) / 2;
  const [x, y] = pointAt(record, 10);
  const entity: TextEntity = {
    id,
    layer,
    kind: "text",
    text,
    position: [x + shift * Math.cos(rotation), y + shift * Math.sin(rotation)],
    height: record.number(40, TEXT_HEIGHT),
    rotation,
  };
  if (aligned !== 0) entity.align = aligned === 1 ? "center" : "right";
  return entity;
}

function readHatch(record: DxfRecords, id: number, layer: string): DxfEntity | null {
  const loops = readHatchLoops(record);
  return loops.length === 0 ? null : { id, layer, kind: "hatch", loops, pattern: record.name(2) ?? "" };
}

function readPoint(record: DxfRecords, id: number, layer: string): DxfEntity {
  const point: DxfEntity = { id, layer, kind: "point", rawType: "POINT", position: pointAt(record, 10) };
  if (record.has(30)) point.z = record.number(30);
  return point;
}

function readDimension(record: DxfRecords, id: number, layer: string): DxfEntity {
  const dimension: DxfEntity = {
    id,
    layer,
    kind: "dimension",
    dimType: record.whole(70) & 7,
    p1: pointAt(record, 13),
    p2: pointAt(record, 14),
    line: pointAt(record, 10),
    angle: angleAt(record, 50),
  };
  if (record.has(42)) dimension.measurement = record.number(42);
  // Dimensions use the codes of MTEXT.
  const text = decodeDxfText(record.string(1) ?? "", true);
  // "<>" stands for the measured length.
  if (text && text !== "<>") dimension.textOverride = text;
  return dimension;
}

function polylineOf(id: number, layer: string, points: Point[], closed: boolean): PolylineEntity {
  return { id, layer, kind: "polyline", points, closed };
}

const isClosed = (record: DxfRecords) => (record.whole(70) & 1) !== 0;
/** The point whose x has that code; its y has the code ten higher. */
const pointAt = (record: DxfRecords, code: number): Point => [record.number(code), record.number(code + 10)];
const angleAt = (record: DxfRecords, code: number) => (record.number(code) * Math.PI) / 180;
const pairUp = (xs: number[], ys: number[]): Point[] => xs.map((x, i) => [x, ys[i] ?? 0]);

import { boxOfLine, findByPlace } from "../../bim/geometry/boxIndex";
import { midpoint } from "../../bim/walls/measures";
import { explodeInsert } from "../../dxf/explode";
import type { DxfEntity, DxfModel, InsertEntity } from "../../dxf/model";
import { bboxOfPoints } from "../../geometry/box";
import { centreOf, pointInPolygon, polygonArea } from "../../geometry/polygon";
import { distPointSeg, lineSignedDist, type Segment } from "../../geometry/segment";
import { dist, type Point, round } from "../../geometry/vector";
import { shownDrawing } from "../../interpretation/hiddenLayers";
import { isLeafSwing } from "../plan/cadGeometry";
import type { Wall } from "../plan/openingsOnWalls";
import { strokeClusters } from "./clusters";
import { lineLoops } from "./lineLoops";
import { endsOf, lengthOf, segsOf } from "./linework";
import { type PieceBox, pieceBox } from "./pieceBox";

/** A drawn object that could be one piece of furniture, in local metres. */
export interface FurnitureCandidate extends PieceBox {
  /** Its number, from the top of the plan down, left to right. */
  n: number;
  source: "block" | "outline" | "cluster";
  /** The block's. */
  name?: string;
  /** The entities that it is made of. */
  ids: number[];
  /** Total length of its lines. */
  lengthM: number;
}

/** Where furniture can be, and what is none. */
export interface CandidateContext {
  walls: readonly Wall[];
  /** Outlines. */
  stairs?: readonly Point[][];
  skipLayers?: (layer: string) => boolean;
  skipBlocks?: (block: string) => boolean;
  /** By the middle of an object; without it, what lies at most 3 m outside the walls. */
  keep?: (p: Point) => boolean;
  max?: number;
}

const MOST_CANDIDATES = 90;

/** An object that may still turn out to be part of another. */
interface Body {
  source: FurnitureCandidate["source"];
  name?: string;
  box: PieceBox;
  ring: readonly Point[];
  area: number;
  ids: number[];
  length: number;
}

/** Linework outside blocks. */
interface Loose {
  id: number;
  segs: Segment[];
  ring?: Point[];
  length: number;
  center: Point;
}

/** Square metres. */
const LARGEST = 9.5;
const SMALLEST_OUTLINE = 0.05;

const fits = ({ size: [long, short] }: PieceBox): boolean =>
  short >= 0.18 && long >= 0.3 && long <= 4.6 && long * short <= LARGEST;

/** Every drawn object of a plan that could be one piece of furniture. */
export function furnitureCandidates(drawing: DxfModel, toMeters: number, ctx: CandidateContext): FurnitureCandidate[] {
  const dxf = shownDrawing(drawing);
  const { minX, minY } = dxf.bbox ?? { minX: 0, minY: 0 };
  const toLocal = ([x, y]: Readonly<Point>): Point => [(x - minX) * toMeters, (y - minY) * toMeters];
  const keep = ctx.keep ?? nearWalls(ctx.walls);
  const { isInWall, isThroughWall } = wallTests(ctx.walls);
  const bodies: Body[] = [];
  const loose: Loose[] = [];
  for (const entity of dxf.entities) {
    if (ctx.skipLayers?.(entity.layer)) continue;
    if (entity.kind === "insert") {
      const body = ctx.skipBlocks?.(entity.name) ? null : blockBody(entity, dxf, toLocal);
      if (!body || !fits(body.box) || !keep(body.box.center)) continue;
      if (!(body.box.size[1] < 0.6 && isInWall(body.box.center))) bodies.push(body);
    } else {
      const item = looseItem(entity, toLocal);
      const hinge = entity.kind === "arc" && isLeafSwing(entity, toMeters) ? toLocal(entity.center) : null;
      if (!item || isBuilding(item, hinge, ctx.stairs ?? [], isInWall)) continue;
      if (item.ring || !item.segs.some(isThroughWall)) loose.push(item);
    }
  }

  const isOutline = (box: PieceBox, area: number) => fits(box) && area >= SMALLEST_OUTLINE && keep(box.center);
  const { bodies: loops, others } = takeLoops(loose, isOutline);
  bodies.push(...loops);
  const rest: Loose[] = [];
  for (const item of others) {
    const { ring, id, length } = item;
    const area = ring ? Math.abs(polygonArea(ring)) : 0;
    const box = ring && pieceBox(ring);
    if (ring && box && isOutline(box, area)) bodies.push({ source: "outline", box, ring, area, ids: [id], length });
    else if (area <= LARGEST) rest.push(item);
  }
  const whole = absorbParts(bodies);
  const strays = absorbStrokes(whole, rest);
  const clusters = strokeClusters(strays.map(({ segs }) => segs)).flatMap((group) => {
    const body = clusterBody(group.map((i) => strays[i]));
    return body && keep(body.box.center) ? [body] : [];
  });
  return inReadingOrder(
    [...whole, ...clusters]
      .filter(({ box }) => !(box.size[1] < 0.5 && isInWall(box.center)))
      .sort((p, q) => q.length - p.length)
      .slice(0, ctx.max ?? MOST_CANDIDATES),
  );
}

/** Whether the point lies within so many metres of some wall's faces. */
export const inWallNear = (p: Point, walls: readonly Wall[], reach: number): boolean =>
  walls.some(({ a, b, thickness }) => distPointSeg(p, a, b) <= thickness / 2 + reach);

/** Metres beside a wall's faces in which lines are still the wall's. */
const AT_FACE = 0.035;

function wallTests(walls: readonly Wall[]) {
  const thickest = walls.reduce((most, { thickness }) => Math.max(most, thickness), 0);
  const near = findByPlace(walls, ({ a, b }) => boxOfLine(a, b));
  return {
    isInWall: (p: Point, reach = AT_FACE) => inWallNear(p, near(boxOfLine(p), thickest / 2 + reach), reach),
    isThroughWall: (line: Segment) => near(boxOfLine(line.a, line.b)).some((wall) => passesThrough(line, wall)),
  };
}

/** Metres. A counter may lie on a partition that ends below it. */
const TO_THE_CEILING = 0.14;

/** From one side to the other, as axes, dimensions and leaders go, and no furniture does. */
function passesThrough({ a, b }: Segment, wall: Wall): boolean {
  if (wall.thickness < TO_THE_CEILING) return false;
  const [before, behind] = [a, b].map((p) => lineSignedDist(wall.a, wall.b, p));
  const face = wall.thickness / 2 + AT_FACE;
  if (before * behind >= 0 || Math.min(Math.abs(before), Math.abs(behind)) < face) return false;
  return lineSignedDist(a, b, wall.a) * lineSignedDist(a, b, wall.b) < 0;
}

function nearWalls(walls: readonly Wall[]): (p: Point) => boolean {
  const box = bboxOfPoints(endsOf(walls));
  return ([x, y]) => !box || (x >= box.minX - 3 && x <= box.maxX + 3 && y >= box.minY - 3 && y <= box.maxY + 3);
}

function blockBody(insert: InsertEntity, { blocks }: DxfModel, toLocal: (p: Readonly<Point>) => Point): Body | null {
  const segs = explodeInsert(insert, blocks).flatMap((part) => segsOf(part, toLocal).segs);
  if (segs.length < 2) return null;
  const box = pieceBox(endsOf(segs), insert.rotation);
  const area = box.size[0] * box.size[1];
  return { source: "block", name: insert.name, box, ring: box.corners, area, ids: [insert.id], length: lengthOf(segs) };
}

function looseItem(entity: DxfEntity, toLocal: (p: Readonly<Point>) => Point): Loose | null {
  const { segs, ring } = segsOf(entity, toLocal);
  const length = lengthOf(segs);
  return length < 0.05 ? null : { id: entity.id, segs, ring, length, center: centreOf(endsOf(segs)) };
}

/** Whether the lines are part of a wall, of a stair or of a door. */
function isBuilding(
  { segs, length, center }: Loose,
  hinge: Point | null,
  stairs: readonly Point[][],
  isInWall: (p: Point, reach?: number) => boolean,
): boolean {
  if (hinge && isInWall(hinge, 0.3)) return true;
  const inside = segs.filter(({ a, b }) => isInWall(midpoint(a, b)) && (isInWall(a) || isInWall(b)));
  return lengthOf(inside) >= 0.6 * length || stairs.some((stair) => pointInPolygon(center, stair));
}

/** Closed figures of single lines. The lines of those that are no furniture are taken all the same. */
function takeLoops(
  loose: readonly Loose[],
  isOutline: (box: PieceBox, area: number) => boolean,
): { bodies: Body[]; others: Loose[] } {
  const single = loose.filter(({ ring, segs }) => !ring && segs.length === 1);
  const loops = lineLoops(single.map(({ segs }) => segs[0]));
  const taken = new Set(loops.flatMap(({ lines }) => lines.map((i) => single[i])));
  const bodies = loops.flatMap(({ lines, ring }): Body[] => {
    const box = pieceBox(ring);
    const area = Math.abs(polygonArea(ring));
    if (!isOutline(box, area)) return [];
    const items = lines.map((i) => single[i]);
    return [{ source: "outline", box, ring, area, ids: idsOf(items), length: totalOf(items) }];
  });
  return { bodies, others: loose.filter((item) => !taken.has(item)) };
}

const idsOf = (items: readonly Loose[]): number[] => items.map(({ id }) => id);
const totalOf = (items: readonly Loose[]): number => items.reduce((sum, { length }) => sum + length, 0);

/** Square metres. Larger objects are rather a carpet or a counter with others on them. */
const LARGEST_WHOLE = 4.6;

/** Joins smaller objects to the one that they lie in: the pillows to their bed, the chairs to their table. */
function absorbParts(bodies: readonly Body[]): Body[] {
  const largestFirst = bodies.map((body) => ({ ...body })).sort((p, q) => q.area - p.area);
  const places = new Map(largestFirst.map((body, i) => [body, i]));
  const near = findByPlace(largestFirst, ({ box }) => boxOfLine(box.center));
  const gone = new Set<Body>();
  largestFirst.forEach((body, i) => {
    if (gone.has(body) || body.area > LARGEST_WHOLE) return;
    for (const part of near(bboxOfPoints(body.ring))) {
      if (gone.has(part) || (places.get(part) ?? 0) <= i || !pointInPolygon(part.box.center, body.ring)) continue;
      if (part.area >= 0.55 * body.area && dist(part.box.center, body.box.center) >= 0.06) continue;
      gone.add(part);
      body.ids = [...body.ids, ...part.ids];
      body.length += part.length;
    }
  });
  return largestFirst.filter((body) => !gone.has(body));
}

/** Gives strokes to the smallest object that they lie in, and answers the others. */
function absorbStrokes(bodies: readonly Body[], strokes: readonly Loose[]): Loose[] {
  const near = findByPlace(
    bodies.filter(({ area }) => area <= LARGEST),
    ({ ring }) => bboxOfPoints(ring),
  );
  return strokes.filter(({ id, center, length }) => {
    let smallest: Body | null = null;
    for (const body of near(boxOfLine(center))) {
      if (pointInPolygon(center, body.ring) && (!smallest || body.area < smallest.area)) smallest = body;
    }
    if (!smallest) return true;
    smallest.ids.push(id);
    smallest.length += length;
    return false;
  });
}

function clusterBody(items: readonly Loose[]): Body | null {
  const segs = items.flatMap((item) => item.segs);
  const length = totalOf(items);
  if (segs.length < 3 || length < 0.9) return null;
  const box = pieceBox(endsOf(segs));
  const [long, short] = box.size;
  if (!fits(box) || (short < 0.25 && long > 1.2)) return null;
  return { source: "cluster", box, ring: box.corners, area: long * short, ids: idsOf(items), length };
}

/** Metres of a row: what lies about as high is read from left to right. */
const ROW = 1.5;

function inReadingOrder(bodies: readonly Body[]): FurnitureCandidate[] {
  const at = ([x, y]: Point): Point => [round(x, 3), round(y, 3)];
  const rowOf = ({ box }: Body) => Math.round(box.center[1] / ROW);
  return [...bodies]
    .sort((p, q) => rowOf(q) - rowOf(p) || p.box.center[0] - q.box.center[0])
    .map(({ box, source, name, ids, length }, i) => ({
      n: i + 1,
      center: at(box.center),
      size: at(box.size),
      angle: round(box.angle, 4),
      corners: box.corners.map(at),
      source,
      ...(name !== undefined && { name }),
      ids: [...new Set(ids)],
      lengthM: round(length, 2),
    }));
}

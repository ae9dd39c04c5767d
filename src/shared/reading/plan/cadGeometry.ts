import { BoxIndex, boxesOfLines } from "../../bim/geometry/boxIndex";
import { withoutCrowds } from "../../bim/plan/drawnOnce";
import { explodeInsert } from "../../dxf/explode";
import type { ArcEntity, DxfEntity, DxfModel } from "../../dxf/model";
import { type BBox, bboxSize } from "../../geometry/box";
import { arcPoints, bulgePolyline, sweepAngle } from "../../geometry/curve";
import type { Segment } from "../../geometry/segment";
import { dist, type Point, round } from "../../geometry/vector";
import { shownDrawing } from "../../interpretation/hiddenLayers";
import { perRecord } from "../../perRecord";

/**
 * The linework of one drawing, whatever its layers say, in metres from the lower-left corner of its extents, y up. Made
 * once for each drawing and never changed.
 */
export interface CadGeometry {
  segs: CadSegment[];
  /** Arcs that a door leaf could draw. */
  doorArcs: CadArc[];
  texts: { text: string; position: Point }[];
  /** The lower-left corner in drawing units. */
  origin: Point;
  toMeters: number;
  /** Size of the extents. */
  widthM: number;
  depthM: number;
}

export interface CadSegment extends Segment {
  /** The line or polyline that it is a piece of. */
  id: number;
  /** For what was drawn in a block: the diagonal of all that its outermost insertion brings. */
  blk?: number;
}

export interface CadArc {
  center: Point;
  radius: number;
  /** Its points at the start and at the end angle. */
  p0: Point;
  p1: Point;
  /** Degrees, counter-clockwise from a0 to a1, in no particular turn. */
  a0: number;
  a1: number;
  id: number;
}

const SHORTEST = 0.02;
const NARROWEST_LEAF = 0.5;
const WIDEST_LEAF = 1.4;

export function cadGeometry(dxf: DxfModel, toMeters: number): CadGeometry {
  const { bbox, entities, blocks } = shownDrawing(dxf);
  const { minX, minY } = bbox ?? { minX: 0, minY: 0 };
  const [width, depth] = bbox ? bboxSize(bbox) : [0, 0];
  const toLocal = (p: Readonly<Point>): Point => [(p[0] - minX) * toMeters, (p[1] - minY) * toMeters];
  const segs: CadSegment[] = [];
  const doorArcs: CadArc[] = [];
  const texts: CadGeometry["texts"] = [];

  const addLine = (a: Point, b: Point, id: number, blk: number | undefined) => {
    if (dist(a, b) > SHORTEST) segs.push(blk === undefined ? { a, b, id } : { a, b, id, blk });
  };
  const add = (entity: DxfEntity, blk?: number) => {
    switch (entity.kind) {
      case "line":
        addLine(toLocal(entity.a), toLocal(entity.b), entity.id, blk);
        break;
      case "polyline": {
        const path = bulgePolyline(entity.points, entity.bulges, entity.closed).map(toLocal);
        for (let i = 1; i < path.length; i++) addLine(path[i - 1], path[i], entity.id, blk);
        if (entity.closed && path.length > 2) addLine(path[path.length - 1], path[0], entity.id, blk);
        break;
      }
      case "arc":
        if (isLeafSwing(entity, toMeters)) doorArcs.push(cadArc(entity, toLocal, toMeters));
        break;
      case "text": {
        const text = entity.text.trim();
        if (text) texts.push({ text, position: toLocal(entity.position) });
        break;
      }
      case "insert": {
        const parts = explodeInsert(entity, blocks);
        const size = diagonalOf(parts) * toMeters;
        for (const part of parts) add(part, size);
        break;
      }
    }
  };
  for (const entity of entities) add(entity);
  return {
    segs: withoutCrowds(segs),
    doorArcs,
    texts,
    origin: [minX, minY],
    toMeters,
    widthM: round(width * toMeters, 3),
    depthM: round(depth * toMeters, 3),
  };
}

/** Whether a door leaf could draw the arc: 50 cm to 1.4 m wide, opening by 60° to 126°. */
export function isLeafSwing({ radius, startAngle, endAngle }: ArcEntity, toMeters: number): boolean {
  const meters = radius * toMeters;
  const sweep = sweepAngle(startAngle, endAngle);
  return meters >= NARROWEST_LEAF && meters <= WIDEST_LEAF && sweep > Math.PI / 3 && sweep < 0.7 * Math.PI;
}

function cadArc(arc: ArcEntity, toLocal: (p: Point) => Point, toMeters: number): CadArc {
  const { center, radius, startAngle, endAngle, id } = arc;
  const [p0, , p1] = arcPoints(center, radius, startAngle, endAngle, 2);
  return {
    center: toLocal(center),
    radius: radius * toMeters,
    p0: toLocal(p0),
    p1: toLocal(p1),
    a0: (startAngle * 180) / Math.PI,
    a1: (endAngle * 180) / Math.PI,
    id,
  };
}

/** Of the linework; a block that holds only texts and hatches has no size. */
function diagonalOf(parts: readonly DxfEntity[]): number {
  let [minX, minY, maxX, maxY] = [Infinity, Infinity, -Infinity, -Infinity];
  const add = ([x, y]: Point, reach = 0) => {
    minX = Math.min(minX, x - reach);
    minY = Math.min(minY, y - reach);
    maxX = Math.max(maxX, x + reach);
    maxY = Math.max(maxY, y + reach);
  };
  for (const part of parts) {
    if (part.kind === "line") {
      add(part.a);
      add(part.b);
    } else if (part.kind === "polyline") for (const p of part.points) add(p);
    else if (part.kind === "arc" || part.kind === "circle") add(part.center, part.radius);
  }
  return maxX < minX ? 0 : Math.hypot(maxX - minX, maxY - minY);
}

const segmentIndex = perRecord(({ segs }: CadGeometry) => new BoxIndex(boxesOfLines(segs), 1));

/** The segments that come within `reach` metres of an area, in their order. */
export const segsNear = (geo: CadGeometry, area: BBox, reach: number): CadSegment[] =>
  segmentIndex(geo)
    .near(area, reach)
    .map((i) => geo.segs[i]);

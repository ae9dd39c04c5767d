/*
 * Flattens a drawing entity into straight segments in local metres and, for a closed figure, also
 * gives its ring of points. Curves become points in the drawing's own coordinates first, then
 * toLocal moves each point and chain links neighbours. Kinds without a case of their own yield no
 * segments, so callers need not filter them.
 */
import type { DxfEntity } from "../../dxf/model";
import { arcPoints, bulgePolyline } from "../../geometry/curve";
import type { Segment } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";

/** An entity as straight pieces, in local metres. */
export interface Strokes {
  segs: Segment[];
  /** The points of a closed figure. */
  ring?: Point[];
}

/** Metres between the first and the last point of a figure that was meant to be closed. */
const CLOSED = 0.02;

export function segsOf(entity: DxfEntity, toLocal: (p: Readonly<Point>) => Point): Strokes {
  switch (entity.kind) {
    case "line":
      return { segs: chain([entity.a, entity.b].map(toLocal)) };
    case "polyline": {
      const path = bulgePolyline(entity.points, entity.bulges, entity.closed).map(toLocal);
      if (path.length < 2) return { segs: [] };
      const isRing = entity.closed || (path.length >= 4 && dist(path[0], path[path.length - 1]) <= CLOSED);
      // Only a polyline flagged as closed gets its first point again, to draw the last side. One
      // that merely ends within 2 cm of its start keeps that small gap.
      const segs = chain(entity.closed && path.length > 2 ? [...path, path[0]] : path);
      return isRing && path.length >= 3 ? { segs, ring: path } : { segs };
    }
    case "arc":
      return {
        segs: chain(arcPoints(entity.center, entity.radius, entity.startAngle, entity.endAngle, 10).map(toLocal)),
      };
    case "circle": {
      const path = arcPoints(entity.center, entity.radius, 0, 2 * Math.PI, 20).map(toLocal);
      // The full turn ends where it began, so the ring leaves out the repeated last point.
      return { segs: chain(path), ring: path.slice(0, -1) };
    }
    default:
      return { segs: [] };
  }
}

const chain = (path: readonly Point[]): Segment[] => path.slice(1).map((b, i) => ({ a: path[i], b }));

export const lengthOf = (segs: readonly Segment[]): number => segs.reduce((sum, { a, b }) => sum + dist(a, b), 0);

/**
 * A corner inside a chain appears twice, as the end of one segment and the start of the next.
 */
export const endsOf = (segs: readonly Segment[]): Point[] => segs.flatMap(({ a, b }) => [a, b]);

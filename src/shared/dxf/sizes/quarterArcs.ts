import { bulgeAngle, sweepAngle } from "../../geometry/curve";
import { cross, dist, dot, norm, type Point, perp, sub } from "../../geometry/vector";
import type { DxfEntity, PolylineEntity } from "../model";

/** An arc over about a quarter of a circle, as the leaf of a door draws it. */
export interface QuarterArc {
  center: Point;
  radius: number;
  ends: [Point, Point];
}

/** Radians: from a door that stands half open to one that opens a little too far. */
const isQuarter = (sweep: number): boolean => sweep > 0.6 && sweep < 1.9;

/** Arcs also hide in polylines: as bulges, and as rows of short lines. */
export function quarterArcs(entities: readonly DxfEntity[]): QuarterArc[] {
  const arcs: QuarterArc[] = [];
  for (const entity of entities) {
    if (entity.kind === "polyline") {
      for (const arc of entity.bulges ? bulgeArcs(entity) : flattenedArcs(entity)) arcs.push(arc);
    } else if (entity.kind === "arc" && isQuarter(sweepAngle(entity.startAngle, entity.endAngle))) {
      const { center, radius } = entity;
      const at = (angle: number): Point => [center[0] + radius * Math.cos(angle), center[1] + radius * Math.sin(angle)];
      arcs.push({ center, radius, ends: [at(entity.startAngle), at(entity.endAngle)] });
    }
  }
  return arcs;
}

function bulgeArcs({ points, bulges = [], closed }: PolylineEntity): QuarterArc[] {
  const ends = closed ? points : points.slice(0, -1);
  return ends.flatMap((a, i) => {
    const bulge = bulges[i] ?? 0;
    const sweep = Math.abs(bulgeAngle(bulge));
    if (!isQuarter(sweep)) return [];
    const b = points[(i + 1) % points.length];
    const radius = dist(a, b) / (2 * Math.sin(sweep / 2));
    const toCenter = perp(norm(sub(b, a)));
    const away = Math.sign(bulge) * radius * Math.cos(sweep / 2);
    const center: Point = [(a[0] + b[0]) / 2 + toCenter[0] * away, (a[1] + b[1]) / 2 + toCenter[1] * away];
    return [{ center, radius, ends: [a, b] }];
  });
}

/** Radians between two lines of one curve. */
const SMALLEST_TURN = 0.01;
const LARGEST_TURN = 0.65;
const FEWEST_LINES = 3;

/** Runs of short lines that turn to one side and whose points lie on one circle. */
function flattenedArcs({ points, closed }: PolylineEntity): QuarterArc[] {
  const count = closed ? points.length : points.length - 1;
  if (count < FEWEST_LINES) return [];
  const at = (i: number) => points[(i + points.length) % points.length];
  const turn = (i: number) => {
    const [before, after] = [sub(at(i + 1), at(i)), sub(at(i + 2), at(i + 1))];
    return Math.atan2(cross(before, after), dot(before, after));
  };
  // Where points are rounded, two lines of a curve may run straight on.
  const sideOf = (i: number) => {
    const [before, angle, after] = [turn(i - 1), turn(i), turn(i + 1)];
    if (Math.abs(angle) > SMALLEST_TURN) return Math.abs(angle) < LARGEST_TURN ? Math.sign(angle) : 0;
    return before * after > SMALLEST_TURN ** 2 ? Math.sign(before) : 0;
  };
  const arcs: QuarterArc[] = [];
  let from = 0;
  for (let i = 0; i < count; i++) {
    const side = i + 1 < count ? sideOf(i) : 0;
    if (side !== 0 && (i === from || side === sideOf(i - 1))) continue;
    if (i + 1 - from >= FEWEST_LINES) {
      const arc = arcThrough(Array.from({ length: i - from + 2 }, (_, k) => at(from + k)));
      if (arc) arcs.push(arc);
    }
    from = i + 1;
  }
  return arcs;
}

/** Of the radius. */
const OFF_CIRCLE = 0.04;

function arcThrough(points: readonly Point[]): QuarterArc | null {
  const [a, b, c] = [points[0], points[points.length >> 1], points[points.length - 1]];
  // Seen from a, so that a drawing in survey coordinates loses no digits.
  const [p, q] = [sub(b, a), sub(c, a)];
  const twice = 2 * cross(p, q);
  if (twice === 0) return null;
  const [pp, qq] = [dot(p, p), dot(q, q)];
  const center: Point = [a[0] + (pp * q[1] - qq * p[1]) / twice, a[1] + (qq * p[0] - pp * q[0]) / twice];
  const radius = dist(center, a);
  const sweep = 2 * Math.asin(Math.min(1, dist(a, c) / (2 * radius)));
  const isRound = points.every((point) => Math.abs(dist(point, center) / radius - 1) < OFF_CIRCLE);
  return isQuarter(sweep) && isRound ? { center, radius, ends: [a, c] } : null;
}

import type { DxfEntity } from "../../dxf/model";
import { type QuarterArc, quarterArcs } from "../../dxf/sizes/quarterArcs";
import { sweepAngle } from "../../geometry/curve";
import type { Segment } from "../../geometry/segment";
import { cross, dist, type Point, sub } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { PointMap } from "./flatten";
import type { DoorArc } from "./types";

/** Whether the entity is an arc that a door leaf could draw: 55 cm to 1.3 m wide, opening by 60° to 126°. */
export function isDoorArc(entity: DxfEntity, scale: number): boolean {
  if (entity.kind !== "arc") return false;
  const radius = entity.radius * scale;
  const sweep = sweepAngle(entity.startAngle, entity.endAngle);
  return radius >= 0.55 && radius <= 1.3 && sweep > Math.PI / 3 && sweep < 0.7 * Math.PI;
}

/** As a door's swing, but also of one drawn half open. */
export function swingOf(entity: DxfEntity, map: PointMap, scale: number): DoorArc | null {
  if (entity.kind !== "arc") return null;
  const radius = entity.radius * scale;
  const sweep = sweepAngle(entity.startAngle, entity.endAngle);
  if (radius < 0.4 || radius > 1.5 || sweep < Math.PI / 18 || sweep > 0.7 * Math.PI) return null;
  return arcWithEnds(entity, map, scale);
}

/** Radians. */
const HARDLY_OPEN = Math.PI / 7;
/** Metres between a leaf and its swing. */
const AT_LEAF = 0.15;

/** The swings without the shallow arcs that are none: a door that hardly stands open is told by its leaf. */
export function withoutShallowArcs(swings: readonly DoorArc[], lines: readonly Segment[]): DoorArc[] {
  const near = findByPlace(lines, ({ a, b }) => boxOfLine(a, b));
  const joins = ({ a, b }: Segment, p: Point, q: Point) =>
    (dist(a, p) < AT_LEAF && dist(b, q) < AT_LEAF) || (dist(a, q) < AT_LEAF && dist(b, p) < AT_LEAF);
  return swings.filter(({ center, radius, ends = [] }) => {
    const isShallow = ends.length === 2 && dist(ends[0], ends[1]) < 2 * radius * Math.sin(HARDLY_OPEN / 2);
    return !isShallow || ends.some((end) => near(boxOfLine(center), AT_LEAF).some((line) => joins(line, center, end)));
  });
}

function arcWithEnds(
  { center, radius, startAngle, endAngle, id, layer }: Extract<DxfEntity, { kind: "arc" }>,
  map: PointMap,
  scale: number,
): DoorArc {
  const at = (angle: number) => map([center[0] + radius * Math.cos(angle), center[1] + radius * Math.sin(angle)]);
  return {
    layer,
    center: map(center),
    radius: radius * scale,
    id,
    mid: at(startAngle + sweepAngle(startAngle, endAngle) / 2),
    ends: [at(startAngle), at(endAngle)],
  };
}

export function doorArcOf(entity: DxfEntity, map: PointMap, scale: number): DoorArc | null {
  if (entity.kind !== "arc" || !isDoorArc(entity, scale)) return null;
  const { center, radius, startAngle, endAngle, id } = entity;
  const middle = startAngle + sweepAngle(startAngle, endAngle) / 2;
  return {
    center: map(center),
    radius: radius * scale,
    id,
    mid: map([center[0] + radius * Math.cos(middle), center[1] + radius * Math.sin(middle)]),
  };
}

/** Of the radius: a leaf may be drawn from the face of its wall on. */
const AT_HINGE = 0.3;

/**
 * The arcs and lines of a polyline that draws the swing of a door, as a quarter circle or as a row of short lines: alone,
 * or in one go with the leaf, which comes near its centre. All else stays as it is.
 */
export function doorParts(entity: DxfEntity, scale: number): DxfEntity[] {
  if (entity.kind !== "polyline") return [entity];
  const { id, layer, points, closed } = entity;
  const isAlone = ([a, b]: readonly [Point, Point]) => !closed && a === points[0] && b === points[points.length - 1];
  const swings = quarterArcs([entity]).filter(
    ({ center, radius, ends }) =>
      radius * scale >= 0.55 &&
      radius * scale <= 1.3 &&
      (isAlone(ends) || points.some((p) => dist(p, center) < AT_HINGE * radius)),
  );
  if (swings.length === 0) return [entity];
  const parts: DxfEntity[] = [];
  const count = closed ? points.length : points.length - 1;
  for (let i = 0; i < count; ) {
    const swing = swings.find(({ ends }) => ends[0] === points[i]);
    const next = swing ? points.indexOf(swing.ends[1], i + 1) : i + 1;
    const [a, b] = [points[i], points[next % points.length]];
    parts.push(swing ? arcEntity(swing, { id, layer }) : { kind: "line", id, layer, a, b });
    i = next > i ? next : count;
  }
  return parts;
}

function arcEntity({ center, radius, ends: [a, b] }: QuarterArc, own: Pick<DxfEntity, "id" | "layer">): DxfEntity {
  const angle = (p: Point) => Math.atan2(p[1] - center[1], p[0] - center[0]);
  const [start, end] = cross(sub(a, center), sub(b, center)) > 0 ? [a, b] : [b, a];
  return { kind: "arc", ...own, center, radius, startAngle: angle(start), endAngle: angle(end) };
}

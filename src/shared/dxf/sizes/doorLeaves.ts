import { firstFrom } from "../../firstFrom";
import { bboxSize } from "../../geometry/box";
import { dist, type Point } from "../../geometry/vector";
import { perRecord } from "../../perRecord";
import type { DxfEntity, DxfModel } from "../model";
import { type Drawn, placements, straightLines } from "./placements";
import { type QuarterArc, quarterArcs } from "./quarterArcs";

/** A door's width in drawing units, and how often it is drawn. */
export interface DoorLeaf {
  width: number;
  count: number;
}

const MOST_ARCS = 1000;
/** Of the drawing's width; smaller arcs round off corners. */
const SMALLEST = 1 / 10_000;

/** The doors that open: an arc with a line, as long as its radius, from its centre to one of its ends. */
export const doorLeaves = perRecord((model: Drawn & Pick<DxfModel, "bbox">): DoorLeaf[] => {
  const smallest = (model.bbox ? Math.max(...bboxSize(model.bbox)) : 0) * SMALLEST;
  return placements(model).flatMap(({ entities, counts }) => {
    const largest = Math.max(...counts.keys());
    const arcs = singleArcs(
      quarterArcs(entities).filter(({ radius }) => radius * largest > smallest),
      entities,
    );
    if (arcs.length === 0) return [];
    const hasLeaf = leafTest(entities, arcs);
    return arcs
      .filter(hasLeaf)
      .flatMap(({ radius }) => [...counts].map(([factor, count]) => ({ width: radius * factor, count })));
  });
});

/** Without arcs that share centre and radius with others or a circle: these are the quarters of a marker. */
function singleArcs(arcs: readonly QuarterArc[], entities: readonly DxfEntity[]): QuarterArc[] {
  const counts = new Map<string, number>();
  const place = ({ center: [x, y], radius }: Pick<QuarterArc, "center" | "radius">) =>
    `${Math.round((10 * x) / radius)} ${Math.round((10 * y) / radius)} ${Math.round(20 * Math.log(radius))}`;
  const circles = entities.filter((entity) => entity.kind === "circle");
  const places = arcs.map(place);
  for (const one of [...places, ...circles.map(place)]) counts.set(one, (counts.get(one) ?? 0) + 1);
  return arcs
    .filter((_, i) => counts.get(places[i]) === 1)
    .sort((p, q) => q.radius - p.radius)
    .slice(0, MOST_ARCS);
}

/** Of the radius. */
const TOLERANCE = 0.08;

function leafTest(entities: readonly DxfEntity[], arcs: readonly QuarterArc[]): (arc: QuarterArc) => boolean {
  // Most lines are ruled out by their length, the others found by the place of their ends.
  const size = (length: number) => Math.round(Math.log(length) * 12);
  const sizes = new Set(arcs.flatMap(({ radius }) => [size(radius) - 1, size(radius), size(radius) + 1]));
  const ends: { p: Point; other: Point; length: number }[] = [];
  for (const { a, b, length } of straightLines(entities)) {
    if (sizes.has(size(length))) ends.push({ p: a, other: b, length }, { p: b, other: a, length });
  }
  ends.sort((one, next) => one.p[0] - next.p[0]);
  return ({ center, radius, ends: tips }) => {
    const near = TOLERANCE * radius;
    for (
      let i = firstFrom(ends, center[0] - near, ({ p }) => p[0]);
      i < ends.length && ends[i].p[0] <= center[0] + near;
      i++
    ) {
      const { p, other, length } = ends[i];
      const isLeaf = Math.abs(length - radius) < near && dist(p, center) < near;
      if (isLeaf && tips.some((tip) => dist(other, tip) < 1.5 * near)) return true;
    }
    return false;
  };
}

/** In drawing units; null without doors that open. */
export function typicalDoor(model: Parameters<typeof doorLeaves>[0]): number | null {
  const widths = doorLeaves(model).flatMap(({ width, count }) => Array<number>(Math.min(count, 50)).fill(width));
  return widths.length > 0 ? widths.sort((a, b) => a - b)[widths.length >> 1] : null;
}

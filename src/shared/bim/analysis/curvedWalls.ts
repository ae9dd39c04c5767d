import { arcPoints, sweepAngle } from "../../geometry/curve";
import { dist } from "../../geometry/vector";
import { turnBetween } from "../geometry/mainDirection";
import type { WallArc } from "../plan/types";
import { unionIds } from "../walls/measures";
import { THICKEST_PARTITION, type WallAxis } from "../walls/wallAxis";

/** A wall drawn as two concentric arcs. */
export type ArcPair = [WallArc, WallArc];

/** Each arc with the nearest one that has the same centre and the same ends. */
export function pairArcs(arcs: readonly WallArc[]): ArcPair[] {
  const used = new Set<WallArc>();
  const pairs: ArcPair[] = [];
  for (const arc of arcs) {
    if (used.has(arc)) continue;
    let partner: WallArc | null = null;
    for (const other of arcs) {
      if (other === arc || used.has(other) || !areFaces(arc, other)) continue;
      if (!partner || thickness(arc, other) < thickness(arc, partner)) partner = other;
    }
    if (!partner) continue;
    used.add(arc).add(partner);
    pairs.push([arc, partner]);
  }
  return pairs;
}

const thickness = (a: WallArc, b: WallArc): number => Math.abs(a.radius - b.radius);

const areFaces = (a: WallArc, b: WallArc): boolean =>
  dist(a.center, b.center) <= 0.03 &&
  thickness(a, b) >= 0.05 &&
  thickness(a, b) <= 0.75 &&
  turnBetween(a.a0, b.a0) <= 0.09 &&
  turnBetween(a.a1, b.a1) <= 0.09;

/** The wall between the arcs as straight pieces, each over at most 15° of the curve. */
export function curvedWall([arc, partner]: ArcPair): WallAxis[] {
  const { center, a0, a1 } = arc;
  const sweep = sweepAngle(a0, a1);
  // Less a hair: rounding must not add a piece.
  const pieces = Math.max(2, Math.ceil(sweep / (Math.PI / 12) - 1e-9));
  const points = arcPoints(center, (arc.radius + partner.radius) / 2, a0, a1, pieces);
  const wall = {
    thickness: thickness(arc, partner),
    ids: unionIds([arc.id], [partner.id]),
    partition: arc.partition && partner.partition && thickness(arc, partner) <= THICKEST_PARTITION,
    startExt: 0,
    endExt: 0,
  };
  return points.slice(1).map((end, i) => ({ ...wall, start: points[i], end }));
}

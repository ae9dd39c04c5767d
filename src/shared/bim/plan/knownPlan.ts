import type { ExplicitPlan, FurniturePiece } from "../../interpretation/record";
import { ringEdges } from "../geometry/ringEdges";
import type { PointMap } from "./flatten";
import type { DoorArc, KnownPlan, PlanSegment, StairCluster } from "./types";

/** Walls keep their thickness, which is written in metres. */
export const placePlan = ({ walls, openings }: ExplicitPlan, map: PointMap): KnownPlan => ({
  walls: walls.map(({ a, b, thickness, exterior }) => ({
    start: map(a),
    end: map(b),
    thickness,
    exterior: Boolean(exterior),
  })),
  openings: openings.map(({ kind, a, b }) => ({ kind, a: map(a), b: map(b) })),
});

/** Their ids lie below 0, apart from those of drawn arcs. */
export const doorArcsOf = ({ openings }: ExplicitPlan, map: PointMap, scale: number): DoorArc[] =>
  openings.flatMap(({ kind, arc }, i) =>
    kind === "door" && arc
      ? [{ center: map(arc.center), radius: arc.radius * scale, id: -1 - i, mid: map(arc.mid) }]
      : [],
  );

/** Null when the plan says nothing about stairs; an empty list says that there are none. */
export function stairsOf({ stairs }: ExplicitPlan, map: PointMap): StairCluster[] | null {
  if (!stairs) return null;
  return stairs.map(({ polygon, lines, foot, level }) => {
    const ring = polygon.map(map);
    const treads = lines.map(([a, b]): PlanSegment => ({ a: map(a), b: map(b), ids: [], layer: "" }));
    const edges = ringEdges(ring).map((edge): PlanSegment => ({ ...edge, ids: [], layer: "" }));
    return {
      segments: [...edges, ...treads],
      points: [...ring, ...treads.flatMap(({ a, b }) => [a, b])],
      ids: [],
      ...(foot && { foot: map(foot) }),
      ...(level && { level }),
    };
  });
}

export const placeFurniture = (
  items: readonly FurniturePiece[],
  map: PointMap,
  scale: number,
  rotation: number,
): FurniturePiece[] =>
  items.map(({ id, kind, center, size, angle, look, label, height }) => ({
    id,
    kind,
    center: map(center),
    size: [size[0] * scale, size[1] * scale],
    angle: angle + rotation,
    ...(look && { look }),
    ...(label && { label }),
    ...(height && { height }),
  }));

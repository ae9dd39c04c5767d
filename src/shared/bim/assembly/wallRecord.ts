import { round } from "../../geometry/vector";
import type { Wall } from "../model";
import type { PlanPath } from "../plan/types";
import type { WallAxis } from "../walls/wallAxis";

/** The model's record of a wall that stands on an axis. */
export const wallRecord = (
  axis: WallAxis,
  place: Pick<Wall, "id" | "storey" | "height" | "elevation" | "isExterior" | "isPartition" | "kind">,
  openings: string[] = [],
): Wall => ({
  id: place.id,
  storey: place.storey,
  start: axis.start,
  end: axis.end,
  thickness: round(axis.thickness, 3),
  height: place.height,
  elevation: place.elevation,
  isExterior: place.isExterior,
  isPartition: place.isPartition,
  startExt: round(axis.startExt, 3),
  endExt: round(axis.endExt, 3),
  openings,
  sourceIds: axis.ids,
  ...(place.kind && { kind: place.kind }),
});

/** A wall of the given thickness along each segment of a path. */
export const axesAlong = (path: PlanPath, thickness: number): WallAxis[] =>
  pathSegments(path).map(([start, end]) => ({
    start,
    end,
    thickness,
    ids: path.ids,
    partition: false,
    startExt: 0,
    endExt: 0,
  }));

/** Closed paths have a segment back to their start. */
export function pathSegments({ points, closed }: Pick<PlanPath, "points" | "closed">) {
  const ends = closed ? [...points.slice(1), points[0]] : points.slice(1);
  return ends.map((end, i) => [points[i], end] as const);
}

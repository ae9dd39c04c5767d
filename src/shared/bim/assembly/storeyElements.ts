import { ccw, cleanRing, pointInPolygon, polygonArea, type Ring } from "../../geometry/polygon";
import { dist, type Point, round } from "../../geometry/vector";
import type { PlanAnalysis } from "../analysis/types";
import { distToRing } from "../geometry/ringEdges";
import type { Beam, Casework, Railing, Space, Wall } from "../model";
import type { PlanPolygon } from "../plan/types";
import { outlines } from "./outlines";
import { footOf, type StoreyPlan } from "./storeys";
import { axesAlong, wallRecord } from "./wallRecord";

export const storeySpaces = ({ storey, plan, wallHeight }: StoreyPlan): Space[] =>
  plan.faceSpaces.map(({ name, polygon, boundary, area, centroid }, k) => ({
    id: `S${storey.index}-${k}`,
    storey: storey.index,
    name,
    polygon,
    boundary,
    area,
    centroid,
    elevation: storey.elevation,
    height: wallHeight,
  }));

export const storeyRailings = (level: StoreyPlan, height: number): Railing[] =>
  level.plan.col.railingPaths.map(({ points, closed }, k) => ({
    id: `RR${level.storey.index}-${k}`,
    storey: level.storey.index,
    path: points,
    closed,
    elevation: footOf(points, level),
    height,
  }));

/** Beams hang below the next floor. */
export const storeyBeams = ({ storey, plan, wallHeight }: StoreyPlan, slabThickness: number): Beam[] =>
  plan.col.beamSegments.flatMap(({ a, b }, k) =>
    dist(a, b) < 0.8 || ![a, b].every((end) => isCarried(end, plan))
      ? []
      : {
          id: `B${storey.index}-${k}`,
          storey: storey.index,
          start: a,
          end: b,
          width: 0.25,
          depth: 0.5,
          elevation: round(storey.elevation + wallHeight + slabThickness),
        },
  );

/** Whether the end of a beam lies under the house or on a column, and not in the air. */
function isCarried(end: Point, plan: PlanAnalysis): boolean {
  const bearings = [...outlines(plan), ...plan.col.columnPolys.map(({ points }) => points)];
  return (
    plan.slabRing === null || bearings.some((ring) => pointInPolygon(end, ring) || distToRing(end, ring) < BEARING)
  );
}

/** Metres. */
const BEARING = 0.5;

/** Solid parapets of balconies and terraces. */
export const storeyParapets = (level: StoreyPlan, height: number): Wall[] =>
  level.plan.col.parapetPaths.flatMap((path, k) =>
    axesAlong(path, 0.2).flatMap((axis, j) =>
      dist(axis.start, axis.end) < 0.15
        ? []
        : wallRecord(axis, {
            id: `PP${level.storey.index}-${k}-${j}`,
            storey: level.storey.index,
            height,
            elevation: footOf(path.points, level),
            isExterior: true,
            isPartition: false,
            kind: "parapet",
          }),
    ),
  );

export function storeyCasework({ storey, plan, wallHeight }: StoreyPlan): Casework[] {
  const built = (polygons: PlanPolygon[], prefix: string, kind: Casework["kind"], height: number) =>
    polygons.flatMap(({ points }, k) => {
      const polygon = ringWithin(points, 0.15, 25);
      return polygon
        ? {
            id: `${prefix}${storey.index}-${k}`,
            storey: storey.index,
            kind,
            polygon,
            elevation: storey.elevation,
            height: Math.min(height, wallHeight - 0.05),
          }
        : [];
    });
  return [
    ...built(plan.col.kitchenPolys, "KT", "kitchen", 0.9),
    ...built(plan.col.wardrobePolys, "WR", "wardrobe", 2.4),
  ];
}

/** The ring, clean and counter-clockwise; null when its area (m²) is out of range. */
export function ringWithin(points: Ring, smallest: number, largest: number): Ring | null {
  if (points.length < 3) return null;
  const ring = ccw(cleanRing(points));
  const area = polygonArea(ring);
  return area >= smallest && area <= largest ? ring : null;
}

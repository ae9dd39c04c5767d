import { polygonArea } from "../../geometry/polygon";
import { add, dist, dot, mul, norm, type Point, perp, sub } from "../../geometry/vector";
import type { Point3 } from "../../geometry/vector3";
import { pathSegments } from "../assembly/wallRecord";
import type { BimModel, Opening, Slab, Wall } from "../model";
import { outlineOf } from "../spaces";
import { along, wallDirection } from "../walls/measures";
import { wallPolygon } from "../walls/wallAxis";
import type { ElevationView } from "./views";

/** A flat piece of the building that an elevation can show. */
export interface ElevationFace {
  /** Its place in the list, from 1. */
  id: number;
  kind: "wall" | "opening" | "slab" | "roof" | "railing" | "chimney";
  /** The element of the model. */
  ref: string;
  pts: Point3[];
  /** Out of the building; a unit vector of the plan. Without one the face is seen from both sides. */
  normal?: Point;
}

/** Metres that an opening's face stands before its wall. */
const BEFORE_WALL = 0.003;
const SHORTEST_SIDE = 1e-4;
const LOWEST_WALL = 0.01;

type Drawn = Omit<ElevationFace, "id">;

export function elevationFaces(bim: BimModel): ElevationFace[] {
  const openingsOf = new Map<string, Opening[]>(bim.walls.map(({ id }) => [id, []]));
  for (const opening of bim.openings) openingsOf.get(opening.wallId)?.push(opening);
  const faces: Drawn[] = [
    ...bim.walls
      .filter(({ kind, height }) => kind !== "fence" && height > LOWEST_WALL)
      .flatMap((wall) => [
        ...wallFaces(wall),
        ...(openingsOf.get(wall.id) ?? []).flatMap((opening) => openingFaces(wall, opening)),
      ]),
    ...bim.slabs.flatMap(slabFaces),
    ...(bim.roof?.faces ?? [])
      .filter((pts) => pts.length >= 3)
      .map((pts): Drawn => ({ kind: "roof", ref: bim.roof?.id ?? "", pts })),
    ...bim.railings.flatMap(({ id, path, closed, elevation, height }) =>
      pathSegments({ points: path, closed }).map(
        ([p, q]): Drawn => ({
          kind: "railing",
          ref: id,
          pts: upright(p, q, elevation, elevation + height),
        }),
      ),
    ),
    ...(bim.siteElements ?? [])
      .filter(({ kind }) => kind === "chimney")
      .flatMap(({ id, polygon, elevation, height }) =>
        pathSegments({ points: polygon, closed: true }).map(
          ([p, q]): Drawn => ({
            kind: "chimney",
            ref: id,
            pts: upright(p, q, elevation, elevation + height),
          }),
        ),
      ),
  ];
  return faces.map((face, i) => ({ id: i + 1, ...face }));
}

function wallFaces(wall: Wall): Drawn[] {
  return sidesOf(wallPolygon(wall)).map(([p, q]) => ({
    kind: "wall",
    ref: wall.id,
    pts: upright(p, q, wall.elevation, wall.elevation + wall.height),
    normal: rightOf(p, q),
  }));
}

/** One on each side of the wall: the far one is hidden by the house. */
function openingFaces(wall: Wall, { id, offset, width, sill, height }: Opening): Drawn[] {
  const direction = wallDirection(wall);
  const toLeft = perp(direction);
  const [p, q] = [offset, offset + width].map((t) => along(wall.start, direction, t));
  const bottom = wall.elevation + sill;
  const top = Math.min(wall.elevation + wall.height, bottom + height);
  return [-1, 1].map((side) => {
    const out = mul(toLeft, side);
    const away = mul(out, wall.thickness / 2 + BEFORE_WALL);
    return { kind: "opening", ref: id, pts: upright(add(p, away), add(q, away), bottom, top), normal: out };
  });
}

function slabFaces(slab: Slab): Drawn[] {
  const { id, elevation, thickness } = slab;
  const outline = outlineOf(slab);
  if (outline.length < 3) return [];
  const outward = polygonArea(outline) < 0 ? -1 : 1;
  return sidesOf(outline).map(([p, q]) => ({
    kind: "slab",
    ref: id,
    pts: upright(p, q, elevation - thickness, elevation),
    normal: mul(rightOf(p, q), outward),
  }));
}

const sidesOf = (ring: readonly Point[]) =>
  pathSegments({ points: [...ring], closed: true }).filter(([p, q]) => dist(p, q) >= SHORTEST_SIDE);

/** The outside of a counter-clockwise ring. */
const rightOf = (p: Point, q: Point): Point => mul(perp(norm(sub(q, p))), -1);

const upright = ([px, py]: Point, [qx, qy]: Point, bottom: number, top: number): Point3[] => [
  [px, py, bottom],
  [qx, qy, bottom],
  [qx, qy, top],
  [px, py, top],
];

/** Metres on a view: `u` to the viewer's right, `z` the absolute level. */
export interface ViewExtent {
  u0: number;
  u1: number;
  z0: number;
  z1: number;
}

/** Railings don't count: those of a garden run far beyond the house. */
export function viewExtent(faces: readonly ElevationFace[], { u }: ElevationView): ViewExtent {
  return extentOf(
    faces.filter(({ kind }) => kind !== "railing").flatMap(({ pts }) => pts),
    u,
  );
}

export function extentOf(pts: readonly Point3[], u: Point): ViewExtent {
  if (pts.length === 0) return { u0: 0, u1: 1, z0: 0, z1: 1 };
  const extent = { u0: Infinity, u1: -Infinity, z0: Infinity, z1: -Infinity };
  for (const [x, y, z] of pts) {
    const at = dot([x, y], u);
    extent.u0 = Math.min(extent.u0, at);
    extent.u1 = Math.max(extent.u1, at);
    extent.z0 = Math.min(extent.z0, z);
    extent.z1 = Math.max(extent.z1, z);
  }
  return extent;
}

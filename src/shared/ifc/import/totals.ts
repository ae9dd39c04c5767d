import { coveredArea } from "../../bim/geometry/coveredArea";
import { groundOutlines } from "../../bim/groundOutlines";
import { groundStoreyIndex } from "../../bim/groundStorey";
import type { BimModel, BimStats, Storey } from "../../bim/model";
import { netArea } from "../../bim/spaces";
import { type BBox, bboxOfPoints } from "../../geometry/box";
import { convexHull } from "../../geometry/hull";
import { polygonArea } from "../../geometry/polygon";
import type { Box3 } from "../../geometry/triMesh";
import { type Point, round } from "../../geometry/vector";
import { isSite } from "../../meshes/meshNames";
import type { SourceStorey } from "./source";

/** Metres: a storey is no lower, and levels nearer than `SAME_LEVEL` tell no height. */
const LOWEST_STOREY = 2.2;
const SAME_LEVEL = 0.5;

/**
 * The storeys with heights from the ground floor. Nothing above tells the top storey's height: its walls do, or the flat
 * roof on them, not the parapets round that.
 */
export function storeysOf(
  storeys: readonly SourceStorey[],
  ground: number,
  { walls, slabs }: Pick<BimModel, "walls" | "slabs">,
  usualHeight: number,
): Storey[] {
  if (storeys.length === 0) return [{ index: 0, name: "Ισόγειο", elevation: 0, height: usualHeight }];
  const zero = storeys[ground].elevation;
  return storeys.map(({ name, elevation: own }, index) => {
    const elevation = own - zero;
    let height = (storeys[index + 1]?.elevation ?? own) - own;
    if (height <= SAME_LEVEL) {
      const own = walls.filter((wall) => wall.storey === index && !wall.kind);
      const roofs = slabs.filter((slab) => slab.storey === index && slab.kind === "roof");
      const tops = [...own.map((wall) => wall.elevation + wall.height), ...roofs.map((roof) => roof.elevation)];
      height = own.length ? tops.reduce((a, b) => Math.max(a, b)) - elevation : usualHeight;
    }
    return {
      index,
      name: name || (index === ground ? "Ισόγειο" : `Στάθμη ${index + 1}`),
      elevation: round(elevation, 3),
      height: round(Math.max(LOWEST_STOREY, height), 3),
    };
  });
}

type Elements = Pick<BimModel, "walls" | "openings" | "slabs" | "spaces" | "columns" | "imported" | "storeys">;

/** `boxes`: the extents of the imported meshes, in their order. */
export function boundsOf(
  { walls, slabs, imported = [] }: Elements,
  boxes: readonly Box3[],
): Pick<BimModel, "bbox" | "bbox3"> {
  let points: Point[] = [...walls.flatMap(({ start, end }) => [start, end]), ...slabs.flatMap((s) => s.polygon[0])];
  if (points.length === 0) {
    // A building of meshes alone, without its land.
    const own = boxes.filter((_, i) => !isSite(imported[i]));
    points = (own.length > 0 ? own : boxes).flatMap(({ min, max }): Point[] => [plan(min), plan(max)]);
  }
  const { minX, minY, maxX, maxY } = bboxOfPoints(points) ?? { minX: 0, minY: 0, maxX: 10, maxY: 10 };
  const bbox = { minX: round(minX, 3), minY: round(minY, 3), maxX: round(maxX, 3), maxY: round(maxY, 3) };
  let [bottom, top] = [0, 0];
  const reach = (low: number, high: number) => {
    bottom = Math.min(bottom, low);
    top = Math.max(top, high);
  };
  for (const { elevation, height } of walls) reach(elevation, elevation + height);
  for (const { elevation } of slabs) reach(0, elevation);
  for (const { min, max } of boxes) reach(min[2], max[2]);
  return {
    bbox,
    bbox3: { min: [bbox.minX, bbox.minY, round(bottom, 3)], max: [bbox.maxX, bbox.maxY, round(top, 3)] },
  };
}

const plan = ([x, y]: readonly number[]): Point => [x, y];

/** Share of what the walls enclose that a floor covers: landings alone tell nothing. */
const WHOLE_FLOOR = 0.25;

/** Of the ground floor, as in a drawn building; without one round its walls, or the box of one that is only meshes. */
function footprintArea(
  elements: Pick<Elements, "walls" | "slabs" | "columns" | "storeys">,
  { minX, minY, maxX, maxY }: BBox,
): number {
  const { walls, slabs } = elements;
  if (walls.length + slabs.length === 0) return (maxX - minX) * (maxY - minY);
  const ground = groundStoreyIndex(elements);
  const own = walls.filter(({ storey }) => storey === ground);
  const round = polygonArea(convexHull((own.length > 0 ? own : walls).flatMap(({ start, end }) => [start, end])));
  const covered = coveredArea(groundOutlines(elements).map((ring) => [ring]));
  return covered > WHOLE_FLOOR * round ? covered : round;
}

export function statsOf(
  { walls, openings, slabs, spaces, columns, imported = [], storeys }: Elements,
  bbox: BBox,
  stairs: number,
): BimStats {
  return {
    walls: walls.length,
    doors: openings.filter(({ kind }) => kind === "door").length,
    windows: openings.filter(({ kind }) => kind === "window").length,
    spaces: spaces.length,
    columns: columns.length,
    slabs: slabs.length,
    stairs,
    balconies: 0,
    storeys: storeys.length,
    plans: 0,
    footprintArea: round(footprintArea({ walls, slabs, columns, storeys }, bbox), 1),
    totalArea: netArea({ spaces, slabs }),
    pairCoverage: 1,
    importedMeshes: imported.length,
    importedTriangles: imported.reduce((sum, { triangles }) => sum + triangles, 0),
  };
}

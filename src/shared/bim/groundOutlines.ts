import { pointInPolygon, polygonArea, polygonCentroid, type Ring } from "../geometry/polygon";
import { unionRings } from "./geometry/ringUnion";
import { groundStoreyIndex } from "./groundStorey";
import type { BimModel, Column } from "./model";
import { outlineOf } from "./spaces";

/**
 * What a building's floors cover of the ground, the largest outline first where some of them stand on columns. `known` are
 * the outlines of a storey that count in place of its slabs.
 */
export function groundOutlines(
  { storeys, slabs, columns }: Pick<BimModel, "storeys" | "slabs" | "columns">,
  known: (storey: number) => Ring[] | undefined = () => undefined,
): Ring[] {
  const ground = groundStoreyIndex({ storeys });
  const floorsOf = (index: number) =>
    known(index) ?? slabs.filter(({ kind, storey }) => kind === "floor" && storey === index).map(outlineOf);
  const posts = columns.filter(({ storey }) => storey === ground);
  return withFloorsOnColumns(floorsOf(ground), floorsOf(ground + 1), posts);
}

/** The floors on the ground, and of those `above` what stands on columns beside them. */
export function withFloorsOnColumns(floors: Ring[], above: readonly Ring[], columns: readonly Column[]): Ring[] {
  const posts = columns.map(({ polygon }) => polygonCentroid(polygon));
  const beside = posts.filter((post) => !floors.some((floor) => pointInPolygon(post, floor)));
  const carried = above.filter((floor) => beside.some((post) => pointInPolygon(post, floor)));
  if (carried.length === 0) return floors;
  return unionRings([...floors, ...carried]).toSorted((a, b) => Math.abs(polygonArea(b)) - Math.abs(polygonArea(a)));
}

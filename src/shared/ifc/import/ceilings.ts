import type { Slab, Space } from "../../bim/model";
import { slabCovers } from "../../bim/spaces";
import { pointInPolygon } from "../../geometry/polygon";
import { add, mul, type Point, sub } from "../../geometry/vector";
import { heightsOf } from "../../meshes/heightsOf";
import type { MeshDraft } from "./source";

/** Metres above a room's floor from where on something may be its roof, and by which that must lie below its end. */
const LOWEST_ROOF = 0.5;
const BELOW = 0.05;

/**
 * Many programs draw the rooms of an attic as upright prisms through the roof, where a ceiling would float above the
 * house.
 */
export function withoutCeilingsAboveRoofs(
  spaces: readonly Space[],
  slabs: readonly Slab[],
  meshes: readonly MeshDraft[],
): Space[] {
  const plates = meshes.filter(({ product }) => /^IFC(ROOF|SLAB)/.test(product.type));
  const heightsAt = (p: Point) => [
    ...slabs.filter((slab) => slabCovers(slab, p)).map(({ elevation }) => elevation),
    ...plates.filter(({ box }) => isOver(box, p)).flatMap(({ mesh }) => heightsOf(mesh, p)),
  ];
  const endsInTheOpen = ({ polygon, centroid, elevation, height }: Space) =>
    polygon
      .map((corner) => add(centroid, mul(sub(corner, centroid), 0.8)))
      .filter((p) => pointInPolygon(p, polygon))
      .some((p) => {
        const heights = heightsAt(p).filter((z) => z > elevation + LOWEST_ROOF);
        return heights.length > 0 && heights.every((z) => z < elevation + height - BELOW);
      });
  return spaces.map((space) =>
    !space.withoutCeiling && endsInTheOpen(space) ? { ...space, withoutCeiling: true } : space,
  );
}

const isOver = ({ min, max }: MeshDraft["box"], [x, y]: Point): boolean =>
  x >= min[0] && x <= max[0] && y >= min[1] && y <= max[1];

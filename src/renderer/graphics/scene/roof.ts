import { DoubleSide, type Mesh } from "three";
import type { MaterialDef } from "../../../shared/scene/material";
import { faceGeometry } from "../kit/faceGroups";
import { gableWall, isEaves } from "../kit/gableWall";
import { wallName } from "../kit/names";
import { box, edgeInfo, onlyLit, solid } from "../kit/solids";
import type { SceneBuild } from "../kit/types";

/**
 * The slopes pass exactly through the upper edges of the building, which would show through them. More would leave a
 * gap that can be seen from below.
 */
const CLEARANCE = 0.006;

/** Of the faces that show a pitched roof from below. */
export const ROOF_UNDERSIDE = "roof:underside";

/** Tiles lie on a slope as rows of clay, never as on a bathroom's floor. */
const onSlopes = (roof: MaterialDef): MaterialDef =>
  roof.pattern === "tiles" ? { ...roof, pattern: "rooftile" } : roof;

/** The faces of a pitched roof and the boards along its eaves. A flat roof is a slab. */
export function addPitchedRoof({ bim: { roof }, setup, pool, root, geometries }: SceneBuild): void {
  if (!roof || roof.type === "flat") return;
  const tiles = pool.outdoors(onSlopes(setup.materials.roof));
  const soffit = pool.outdoors(setup.materials.ceiling);
  const plaster = pool.outdoors(setup.materials.exteriorWall, DoubleSide);
  for (const face of roof.faces) {
    const wall = gableWall(face, roof);
    const add = (mesh: Mesh, z = CLEARANCE) => {
      mesh.position.z = z;
      root.add(mesh);
    };
    if (wall) {
      const name = wallName({ id: roof.id, isExterior: true, isPartition: false });
      add(solid(faceGeometry(wall), plaster, geometries, name));
      continue;
    }
    add(solid(faceGeometry(face), tiles, geometries, "roof"));
    // Nobody sees the tiles from below.
    add(onlyLit(solid(faceGeometry(face.toReversed()), soffit, geometries, ROOF_UNDERSIDE)), CLEARANCE - 0.002);
  }

  const board = pool.outdoors(setup.materials.frames);
  const footprints = roof.parts?.map((part) => part.footprint) ?? [roof.footprint];
  for (const footprint of footprints) {
    for (const [i, start] of footprint.entries()) {
      const end = footprint[(i + 1) % footprint.length];
      const { length, angle, midpoint } = edgeInfo(start, end);
      if (length >= 0.05 && isEaves(start, end, roof))
        root.add(box(length, 0.04, 0.2, ...midpoint, roof.elevation - 0.08, board, geometries, angle));
    }
  }
}

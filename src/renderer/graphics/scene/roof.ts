import { DoubleSide } from "three";
import { faceGeometry } from "./faceGroups";
import { box, edgeInfo, solid } from "./solids";
import type { SceneBuild } from "./types";

/** The faces of a pitched roof and the boards along its eaves. A flat roof is a slab. */
export function addPitchedRoof({ bim: { roof }, setup, pool, root, geometries }: SceneBuild): void {
  if (!roof || roof.type === "flat") return;
  const tiles = pool.get(setup.materials.roof, DoubleSide);
  // The slopes pass exactly through the upper edges of the building, which would show through them.
  Object.assign(tiles, { polygonOffset: true, polygonOffsetFactor: -1, polygonOffsetUnits: -1 });
  for (const face of roof.faces) root.add(solid(faceGeometry(face), tiles, geometries, "roof"));

  const board = pool.get(setup.materials.frames);
  const footprints = roof.parts?.map((part) => part.footprint) ?? [roof.footprint];
  for (const footprint of footprints) {
    for (const [i, start] of footprint.entries()) {
      const { length, angle, midpoint } = edgeInfo(start, footprint[(i + 1) % footprint.length]);
      if (length >= 0.05)
        root.add(box(length, 0.04, 0.2, ...midpoint, roof.elevation - 0.08, board, geometries, angle));
    }
  }
}

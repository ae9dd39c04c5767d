import type { Scene } from "three";
import { offsetPolygon } from "../../../shared/bim/geometry/offsetPolygon";
import { ringEdges } from "../../../shared/bim/geometry/ringEdges";
import { unionRings } from "../../../shared/bim/geometry/ringUnion";
import { groundStoreyIndex } from "../../../shared/bim/groundStorey";
import { outlineOf } from "../../../shared/bim/spaces";
import { ccw } from "../../../shared/geometry/polygon";
import { plainMaterial } from "../kit/plainMaterial";
import { solid } from "../kit/solids";
import type { SceneBuild } from "../kit/types";
import { ownPlot } from "./ground";
import { groundHeightOf, groundWallGeometry } from "./onGround";
import { LAND_LAYER } from "./openLand";

const EARTH = plainMaterial("χώμα", "#5d4a38", 1);
/** Metres. */
const THICKNESS = 0.4;
/** Before the outer wall, so that the two faces don't flicker. */
const GAP = 0.02;
/** Below the surface. */
const SUNK = 0.03;

/**
 * Earth round storeys below the ground: their windows would show the sky, and let the sun in. As the open land it is no
 * element.
 */
export function addEarth(build: SceneBuild, scene: Scene): void {
  const { bim, pool, root, geometries } = build;
  const ground = groundStoreyIndex(bim);
  const slabs = bim.slabs.filter(({ kind, storey }) => kind === "floor" && storey < ground);
  if (slabs.length === 0 || ownPlot(bim) !== undefined) return;
  const depth = -Math.min(...slabs.map(({ elevation, thickness }) => elevation - thickness));
  const heightAt = groundHeightOf(bim);
  for (const house of unionRings(slabs.map(outlineOf))) {
    for (const { a, b } of ringEdges(offsetPolygon(ccw(house), GAP + THICKNESS / 2))) {
      const geometry = groundWallGeometry(a, b, THICKNESS, { height: -SUNK, depth }, heightAt);
      const wall = solid(geometry, pool.outdoors(EARTH), geometries);
      wall.rotation.copy(root.rotation);
      wall.layers.set(LAND_LAYER);
      scene.add(wall);
    }
  }
}

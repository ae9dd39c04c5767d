import { CylinderGeometry } from "three";
import { groundStoreyIndex } from "../../../shared/bim/groundStorey";
import { bboxCenter } from "../../../shared/geometry/box";
import { plainMaterial } from "../scene/plainMaterial";
import { box, solid, upright } from "../scene/solids";
import type { SceneBuild } from "../scene/types";
import { edgeBetween, edgesOf, pointOn } from "./edges";
import { detailSettings } from "./settings";

const GUTTER = plainMaterial("Υδρορροή", "#8c8f94", 0.45, { metalness: 0.8 });
const MARBLE = plainMaterial("Μαρμάρινο περιθώριο", "#e9e6df", 0.5);

/** Gutters under the eaves, and the cornice and plinth of classical styles. */
export function addRoofAndFacadeDetails(build: SceneBuild): void {
  const { level, gutters, cornice } = detailSettings(build.setup);
  if (level === "basic") return;
  if (gutters) addGutters(build);
  if (cornice) addCornice(build);
}

function addGutters({ bim: { roof }, params, pool, root, geometries }: SceneBuild): void {
  if (!roof || roof.type === "flat") return;
  const material = pool.get(GUTTER);
  const z = roof.elevation - 0.12;
  const height = Math.max(0.5, z - 0.1);
  for (const { footprint } of roof.parts ?? [roof]) {
    for (const [i, edge] of edgesOf(footprint).entries()) {
      const { length, angle } = edge;
      if (length < 0.3) continue;
      root.add(box(length, 0.12, 0.1, ...pointOn(edge, length / 2, 0.08), z, material, geometries, angle, "gutter"));
      if (i % 2 === 1) continue;
      const pipe = upright(solid(new CylinderGeometry(0.04, 0.04, height, 10), material, geometries, "downpipe"));
      const at = pointOn(edge, Math.min(length, 0.25), -params.roof.overhang - 0.06);
      pipe.position.set(...at, (z - 0.1) / 2 + 0.05);
      root.add(pipe);
    }
  }
}

function addCornice({ bim, params, pool, root, geometries }: SceneBuild): void {
  const marble = pool.get(MARBLE);
  const centre = bboxCenter(bim.bbox);
  const ground = groundStoreyIndex(bim);
  for (const { start, end, storey, isExterior, kind, thickness, elevation, height } of bim.walls) {
    if (!isExterior || kind) continue;
    const edge = edgeBetween(start, end, centre);
    const { length, angle } = edge;
    const top = elevation + height + params.slabThickness / 2;
    const band = pointOn(edge, length / 2, thickness / 2 + 0.06);
    root.add(box(length + 0.24, 0.12, 0.28, ...band, top, marble, geometries, angle, "cornice"));
    if (storey !== ground) continue;
    const foot = pointOn(edge, length / 2, thickness / 2 + 0.02);
    root.add(box(length + 0.08, 0.04, 0.6, ...foot, elevation + 0.3, marble, geometries, angle, "plinth"));
  }
}

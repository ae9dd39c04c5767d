import { DoubleSide, type Material, type Mesh, ShapeGeometry } from "three";
import { offsetPolygon } from "../../../shared/bim/geometry/offsetPolygon";
import type { Ring } from "../../../shared/geometry/polygon";
import { DEFAULT_MATERIALS } from "../../../shared/scene/defaultMaterials";
import type { MaterialDef } from "../../../shared/scene/material";
import type { SceneSetup } from "../../../shared/scene/setup";
import { STYLE_PRESETS } from "../../../shared/scene/stylePresets";
import { regroupTopBottom } from "../kit/faceGroups";
import { railingName, slabName, stepName } from "../kit/names";
import { box, edgeInfo, extrude, onlyLit, polygonShape, solid } from "../kit/solids";
import type { GeometryList, SceneBuild } from "../kit/types";

/** Metres that a terrace lies above its slab. */
const SURFACE = 0.006;

export function addSlabs({ bim, setup, pool, root, geometries }: SceneBuild): void {
  const edge = pool.outdoors(setup.materials.slabEdge);
  const plaster = pool.outdoors(setup.materials.exteriorWall);
  const below = pool.get(setup.materials.ceiling, DoubleSide);
  const floor = pool.get(setup.materials.floor);
  const isFlat = bim.roof?.type === "flat";
  const roof = isFlat && isRoofChosen(setup) ? pool.outdoors(setup.materials.roof) : edge;
  const tops = new Map([
    ["floor", floor],
    ["roof", roof],
  ]);
  for (const slab of bim.slabs) {
    const base = slab.elevation - slab.thickness;
    // A slab in the ground rises a little above the lawn: the plaster goes down over its edge.
    const faces = [tops.get(slab.kind) ?? edge, below, base < 0 ? plaster : edge];
    root.add(layered(slab.polygon, slab.thickness, faces, base, geometries, slabName(slab)));
    for (const [outline, ...holes] of slab.terraces ?? []) {
      const name = slabName({ id: slab.id, kind: isFlat ? "roof" : "floor" });
      const surface = onlyLit(solid(new ShapeGeometry(polygonShape(outline, holes), 1), roof, geometries, name));
      surface.position.z = slab.elevation + SURFACE;
      root.add(surface);
    }
  }
}

/** Clay tiles that came by themselves, at first or with a style, don't come to lie on a flat roof. */
function isRoofChosen({ materials: { roof }, presetId }: SceneSetup): boolean {
  const style = STYLE_PRESETS.find(({ id }) => id === presetId)?.materials.roof;
  const isGiven = (given?: Partial<MaterialDef>) =>
    given?.name === roof.name && given.baseColor === roof.baseColor && given.pattern === roof.pattern;
  const isTiled = roof.pattern === "tiles" || roof.pattern === "rooftile";
  return !!roof.textureSet || !isTiled || (!isGiven(DEFAULT_MATERIALS.roof) && !isGiven(style));
}

export function addStairs({ bim, setup, pool, root, geometries }: SceneBuild): void {
  const sides = pool.get(setup.materials.slabEdge);
  const faces = [pool.get(setup.materials.floor), sides, sides];
  for (const { id, steps } of bim.stairs) {
    for (const { polygon, elevation, height } of steps) {
      root.add(layered([polygon], height, faces, elevation, geometries, stepName(id)));
    }
  }
}

/** A prism with materials of its own for top, bottom and sides. */
function layered(
  [ring, ...holes]: readonly Ring[],
  height: number,
  faces: Material[],
  z: number,
  geometries: GeometryList,
  name: string,
): Mesh {
  const mesh = extrude(ring, height, faces, z, geometries, name, holes);
  regroupTopBottom(mesh.geometry);
  return mesh;
}

/** Metres: a column flush with its wall hides behind the plaster instead of flickering through it. */
const PLASTER = 0.006;

export function addColumns({ bim, setup, pool, root, geometries }: SceneBuild): void {
  for (const { id, polygon, elevation, height } of bim.columns) {
    root.add(
      extrude(
        offsetPolygon(polygon, -PLASTER),
        height,
        pool.get(setup.materials.columns),
        elevation,
        geometries,
        `column:${id}`,
      ),
    );
  }
}

const RAIL = 0.04;
const POST_SPACING = 1.2;

/** Three rails on posts. */
export function addRailings({ bim, setup, pool, root, geometries }: SceneBuild): void {
  const material = pool.get(setup.materials.frames);
  for (const { id, path, closed, elevation, height } of bim.railings) {
    const name = railingName(id);
    const corners = closed ? [...path, path[0]] : path;
    for (let i = 1; i < corners.length; i++) {
      const [start, end] = [corners[i - 1], corners[i]];
      const { length, angle, midpoint } = edgeInfo(start, end);
      if (length < 0.02) continue;
      for (const [share, thickness] of [
        [1, 0.05],
        [0.66, 0.025],
        [0.33, 0.025],
      ]) {
        const z = elevation + share * height - thickness / 2;
        root.add(box(length, RAIL, thickness, ...midpoint, z, material, geometries, angle, name));
      }
      const spans = Math.max(1, Math.ceil(length / POST_SPACING));
      // The first post of a segment is the last one of the segment before.
      for (let k = i === 1 ? 0 : 1; k <= spans; k++) {
        const x = start[0] + ((end[0] - start[0]) * k) / spans;
        const y = start[1] + ((end[1] - start[1]) * k) / spans;
        root.add(box(RAIL, RAIL, height, x, y, elevation + height / 2, material, geometries, angle, name));
      }
    }
  }
}

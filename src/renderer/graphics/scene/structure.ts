import { DoubleSide, type Material, type Mesh, ShapeGeometry } from "three";
import { offsetPolygon } from "../../../shared/bim/geometry/offsetPolygon";
import type { BimModel, Column, Stair } from "../../../shared/bim/model";
import { isIndoors } from "../../../shared/bim/outside/indoors";
import { isOnTerrace, slabCovers } from "../../../shared/bim/spaces";
import { polygonCentroid, type Ring } from "../../../shared/geometry/polygon";
import { DEFAULT_MATERIALS } from "../../../shared/scene/defaultMaterials";
import type { MaterialDef } from "../../../shared/scene/material";
import type { SceneSetup } from "../../../shared/scene/setup";
import { STYLE_PRESETS } from "../../../shared/scene/stylePresets";
import { regroupTopBottom } from "../kit/faceGroups";
import { railingName, slabName, stepName } from "../kit/names";
import { box, edgeInfo, extrude, onlyLit, polygonShape, solid } from "../kit/solids";
import type { GeometryList, SceneBuild } from "../kit/types";
import { PLASTER } from "./behindFacade";
import { footAt } from "./onGround";
import { cutFace } from "./wallFaces";

/** Metres that a terrace lies above its slab. */
const SURFACE = 0.006;

export function addSlabs({ bim, setup, pool, root, geometries }: SceneBuild): void {
  const edge = pool.outdoors(setup.materials.slabEdge);
  const plaster = pool.outdoors(setup.materials.exteriorWall);
  const below = pool.get(setup.materials.ceiling, DoubleSide);
  const floor = pool.get(setup.materials.floor);
  // A stairwell is seen from the rooms alone.
  const well = pool.indoors(setup.materials.interiorWall);
  const isFlat = bim.roof?.type === "flat";
  const roof = isFlat && isRoofChosen(setup) ? pool.outdoors(setup.materials.roof) : edge;
  const tops = new Map([
    ["floor", floor],
    ["roof", roof],
  ]);
  for (const slab of bim.slabs) {
    const base = slab.elevation - slab.thickness;
    // A slab in the ground rises a little above the lawn: the plaster goes down over its edge.
    const faces = [tops.get(slab.kind) ?? edge, below, base < 0 ? plaster : edge, well];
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

/** How far the treads of a flight that a plan cuts off lie below the cut walls, and within their own edges; metres. */
const BELOW_CUT = 0.006;
const TREAD_EDGE = 0.012;

/** No parquet lies in the rain. */
function isOutdoors({ storey, steps }: Stair, { slabs }: BimModel): boolean {
  const floors = slabs.filter((slab) => slab.kind === "floor" && slab.storey === storey);
  if (floors.length === 0 || steps.length === 0) return false;
  const middle = polygonCentroid(steps[Math.floor(steps.length / 2)].polygon);
  return !floors.some((slab) => slabCovers(slab, middle) && !isOnTerrace(slab, middle));
}

export function addStairs({ bim, setup, pool, root, geometries }: SceneBuild): void {
  const indoors = [pool.get(setup.materials.floor), pool.get(setup.materials.slabEdge)];
  const concrete = pool.outdoors(setup.materials.slabEdge);
  const cut = bim.plan3d ? bim.plan3d.wallHeight - 0.001 : Number.POSITIVE_INFINITY;
  for (const stair of bim.stairs) {
    const { id, storey, steps } = stair;
    const [tread, sides] = isOutdoors(stair, bim) ? [concrete, concrete] : indoors;
    const floor = bim.storeys.find(({ index }) => index === storey)?.elevation ?? 0;
    const add = (ring: Ring, height: number, top: Material, z: number) =>
      root.add(layered([ring], height, [top, sides, sides], z, geometries, stepName(id)));
    for (const { polygon, elevation, height } of steps) {
      if (elevation + height < floor + cut) {
        add(polygon, height, tread, elevation);
        continue;
      }
      // All in one plane: lines between them show where the treads are, as in a drawing.
      add(polygon, height - 2 * BELOW_CUT, cutFace(setup, pool, sides), elevation);
      add(offsetPolygon(polygon, -TREAD_EDGE), BELOW_CUT, tread, elevation + height - 2 * BELOW_CUT);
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
  regroupTopBottom(mesh.geometry, holes);
  return mesh;
}

/** A plan shows them cut, like the walls that they stand in. What of them is seen in a room is lit like its walls. */
export function addColumns({ bim, setup, pool, root, geometries }: SceneBuild): void {
  const { columns } = setup.materials;
  const isInRoom = ({ polygon, storey }: Column) =>
    offsetPolygon(polygon, 0.05).some((corner) => isIndoors(corner, storey, bim));
  // Under the cut of the walls that they stand in.
  const belowCut = bim.plan3d ? 0.002 : 0;
  for (const column of bim.columns) {
    const { id, polygon, elevation, height } = column;
    const foot = footAt(polygonCentroid(polygon), column, bim);
    const own = isInRoom(column) ? pool.indoors(columns) : pool.get(columns);
    const faces = [bim.plan3d ? cutFace(setup, pool, own) : own, own, own];
    const ring = offsetPolygon(polygon, -PLASTER);
    root.add(layered([ring], elevation + height - foot - belowCut, faces, foot, geometries, `column:${id}`));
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

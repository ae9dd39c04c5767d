import { ShapeGeometry } from "three";
import { offsetPolygon } from "../../../shared/bim/geometry/offsetPolygon";
import { unionRings } from "../../../shared/bim/geometry/ringUnion";
import { groundStoreyIndex } from "../../../shared/bim/groundStorey";
import type { BimModel, BimSite, SiteElement, TerrainGrid } from "../../../shared/bim/model";
import { outlineOf } from "../../../shared/bim/spaces";
import { groundHeight } from "../../../shared/bim/terrainHeight";
import { type BBox, bboxCenter, bboxSize } from "../../../shared/geometry/box";
import { pointInPolygon, polygonArea, type Ring } from "../../../shared/geometry/polygon";
import { meshBounds } from "../../../shared/geometry/triMesh";
import { dist, type Point } from "../../../shared/geometry/vector";
import { buffersOf, type Triangles } from "../../../shared/meshes/meshBuffers";
import { isSite } from "../../../shared/meshes/meshNames";
import { treeHeight } from "../../../shared/site/treeHeight";
import { ASPHALT, plainMaterial } from "../kit/plainMaterial";
import { onlyLit, polygonShape, solid } from "../kit/solids";
import type { SceneBuild } from "../kit/types";
import { type GroundHeight, groundHeightOf, groundWallGeometry, roadGeometry } from "./onGround";
import { farGroundGeometry, type Rim, terrainGeometry } from "./terrain";
import { treeAt, treesOnLawn } from "./trees";

const PLOT_WALL = plainMaterial("μαντρότοιχος", "#b9b3a8", 0.9, { pattern: "plaster" });

/** The surveyed site, or a level lawn where there is no survey. */
export function addGround(build: SceneBuild): void {
  const { bim, setup } = build;
  // The imported model brings its own.
  if (bim.imported?.some(({ ifcType, name }) => ifcType === "site" && /terrain|ground/i.test(name))) return;
  if (!setup.context.ground) return;
  if (bim.site?.terrain) addSite(build, bim.site, bim.site.terrain);
  else if (ownPlot(bim) === undefined) addLawn(build);
}

/** Where the land that came with an imported building is lowest, if it reaches round the house. */
export function ownPlot({ imported = [], bbox }: BimModel): number | undefined {
  const [width, depth] = bboxSize(bbox);
  const plots = imported.filter(isSite).map((mesh) => buffersOf(mesh));
  const heights = plots.flatMap((plot) => {
    const box = meshBounds(plot);
    const isRound = box && (box.max[0] - box.min[0]) * (box.max[1] - box.min[1]) > width * depth;
    return isRound ? [lowestGround(plot)] : [];
  });
  return heights.length > 0 ? Math.min(...heights) : undefined;
}

/** Of the faces that one could stand on: a plot may be a block of earth. */
function lowestGround({ positions: p, indices }: Triangles): number {
  let lowest = Number.POSITIVE_INFINITY;
  for (let i = 0; i + 2 < indices.length; i += 3) {
    const [a, b, c] = [3 * indices[i], 3 * indices[i + 1], 3 * indices[i + 2]];
    const up = (p[b] - p[a]) * (p[c + 1] - p[a + 1]) - (p[b + 1] - p[a + 1]) * (p[c] - p[a]);
    if (up > 1e-6) lowest = Math.min(lowest, p[a + 2], p[b + 2], p[c + 2]);
  }
  return lowest;
}

/** Metres that a surveyed surface lies below what stands on it. */
const SUNK = 0.01;

function addSite(build: SceneBuild, site: BimSite, terrain: TerrainGrid): void {
  const { bim, setup, pool, root, geometries } = build;
  const def = setup.materials.ground;
  const surface = solid(
    terrainGeometry(terrain, [...poolsOf(build).map(rimOf), ...cellarsOf(build).map((ring) => ({ ring }))]),
    pool.outdoors(def),
    geometries,
    "terrain",
  );
  // Without a gap round the terrain, nor one to the land beyond.
  const farGround = farGroundGeometry(terrain, horizonOf(build), horizonHeight(terrain) + SUNK);
  const farMaterial = pool.outdoors({ ...def, name: `${def.name} (far)` });
  const around = onlyLit(solid(farGround, farMaterial, geometries, "ground"));
  for (const part of [surface, around]) part.position.z = -SUNK;
  root.add(surface, around);

  const heightAt = groundHeightOf(bim);
  if (site.boundary && site.boundary.length >= 3) addPlotWalls(build, site.boundary, heightAt);
  for (const [i, line] of site.roads.entries()) {
    const road = roadGeometry(line, site.roadWidths?.[i] ?? 5, heightAt);
    if (road) root.add(onlyLit(solid(road, pool.outdoors(ASPHALT), geometries, `road:survey:${i}`)));
  }
  if (!setup.context.trees) return;
  for (const [i, { position, radius }] of site.trees.entries()) {
    const height = treeHeight(radius);
    const shape = {
      trunk: { top: 0.1, bottom: 0.16, height: 0.4 * height },
      crown: { radius, z: 0.4 * height + 0.8 * radius },
    };
    root.add(...treeAt(position, heightAt(...position), shape, `trees:survey:${i}`, pool, geometries));
  }
}

/** Where the land round a surveyed site ends, unless the survey goes on beyond it. */
export const horizonOf = ({ bim, setup }: Pick<SceneBuild, "bim" | "setup">): BBox =>
  squareRound(bboxCenter(bim.bbox), setup.context.groundSize);

/** Just below the mean along the whole border of the grid; corners count twice. */
export function horizonHeight({ cols, rows, heights }: TerrainGrid): number {
  let sum = 0;
  for (let column = 0; column < cols; column++) sum += heights[column] + heights[(rows - 1) * cols + column];
  for (let row = 0; row < rows; row++) sum += heights[row * cols] + heights[row * cols + cols - 1];
  return sum / (2 * (cols + rows)) - 0.3;
}

function addPlotWalls({ pool, root, geometries }: SceneBuild, boundary: Ring, heightAt: GroundHeight): void {
  for (const [i, start] of boundary.entries()) {
    const end = boundary[(i + 1) % boundary.length];
    if (dist(start, end) < 0.05) continue;
    const wall = groundWallGeometry(start, end, 0.2, { height: 0.5, depth: 0.1 }, heightAt);
    root.add(solid(wall, pool.outdoors(PLOT_WALL), geometries, `plotwall:${i}`));
  }
}

function addLawn(build: SceneBuild): void {
  const { bim, setup, pool, root, geometries } = build;
  const centre = bboxCenter(bim.bbox);
  const { minX, minY, maxX, maxY } = squareRound(centre, setup.context.groundSize / 2);
  const outline: Ring = [
    [minX, minY],
    [maxX, minY],
    [maxX, maxY],
    [minX, maxY],
  ];
  const level = groundHeight(bim, centre);
  const lawn = new ShapeGeometry(polygonShape(outline, openingsOfLand(build, level - 0.02)), 1);
  const mesh = onlyLit(solid(lawn, pool.outdoors(setup.materials.ground), geometries, "ground"));
  mesh.position.z = level - 0.02;
  root.add(mesh);
  if (!setup.context.trees) return;

  for (const [i, { place, shape }] of treesOnLawn(bim).entries()) {
    root.add(...treeAt(place, level, shape, `trees:auto:${i}`, pool, geometries));
  }
}

const poolsOf = ({ bim }: SceneBuild): SiteElement[] =>
  (bim.siteElements ?? []).filter(({ kind, polygon }) => kind === "pool" && polygon.length >= 3);

/** Where a house stands on storeys below the ground: earth would lie in its stairwell. */
function cellarsOf({ bim }: SceneBuild): Ring[] {
  const ground = groundStoreyIndex(bim);
  if (!bim.storeys.some(({ index }) => index < ground)) return [];
  return unionRings(bim.slabs.filter(({ kind, storey }) => kind === "floor" && storey === ground).map(outlineOf));
}

/** Metres from the outer face of a wall to where its house hides the land for certain. */
const UNDER_WALLS = 0.2;

/**
 * Where a house without a cellar lies on level land. Nobody sees the land there, and its few faces reach to the horizon:
 * so large ones are drawn with so rough a depth that grass came through the floors of an office.
 */
function housesOn({ bim }: SceneBuild, level: number): Ring[] {
  // The floors of imported models are drawn as their files have them.
  if (bim.imported?.length) return [];
  const ground = groundStoreyIndex(bim);
  const floors = bim.slabs
    .filter(({ kind, storey, polygon }) => kind === "floor" && storey === ground && polygon.length === 1)
    .filter(({ elevation, thickness }) => elevation > level && elevation - thickness < level)
    .map(outlineOf);
  const houses = unionRings(floors);
  const areaOf = (rings: readonly Ring[]) => rings.reduce((sum, ring) => sum + Math.abs(polygonArea(ring)), 0);
  // A court between them is seen.
  if (areaOf(houses) > areaOf(floors) + 0.5) return [];
  return houses.map((ring) => offsetPolygon(ring, -UNDER_WALLS));
}

/** What level land at this height leaves out: the house, and the pools round it, `rim` metres wider. */
export function openingsOfLand(build: SceneBuild, level: number, rim = 0): Ring[] {
  const cellars = cellarsOf(build);
  const houses = cellars.length > 0 ? cellars : housesOn(build, level);
  const isIndoors = ([corner]: Ring) => houses.some((house) => pointInPolygon(corner, house));
  const pools = poolsOf(build).map(({ polygon }) => (rim > 0 ? offsetPolygon(polygon, rim) : polygon));
  return [...pools.filter((pool) => !isIndoors(pool)), ...houses];
}

/** Under the outer edge of the coping. */
const rimOf = ({ polygon, elevation }: SiteElement): Rim => ({ ring: offsetPolygon(polygon, 0.3), z: elevation });

const squareRound = ([x, y]: Point, half: number): BBox => ({
  minX: x - half,
  minY: y - half,
  maxX: x + half,
  maxY: y + half,
});

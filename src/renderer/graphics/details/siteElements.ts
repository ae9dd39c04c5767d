import { Group, type Mesh, type Object3D } from "three";
import { offsetPolygon } from "../../../shared/bim/geometry/offsetPolygon";
import type { SiteElement } from "../../../shared/bim/model";
import { bboxOfPoints, bboxSize } from "../../../shared/geometry/box";
import { clipRing } from "../../../shared/geometry/clipRing";
import { pointInPolygon, polygonArea, type Ring } from "../../../shared/geometry/polygon";
import type { Point } from "../../../shared/geometry/vector";
import { foliage, leafy } from "../furniture/foliage";
import { furnitureMaterials } from "../furniture/palette";
import { sharedGeometry } from "../furniture/sharedGeometry";
import { plainMaterial } from "../kit/plainMaterial";
import { box, extrude, onlyLit, ringCentroid, solid } from "../kit/solids";
import type { SceneBuild } from "../kit/types";
import { footAt } from "../scene/onGround";
import { edgesOf } from "./edges";
import { layOn, slopeAt } from "./onSlope";

export const COPING = plainMaterial("Κάλυψη", "#d9d2c5", 0.6);
const WATER = plainMaterial("Νερό", "#2f93b8", 0.03, { transmission: 0.55, ior: 1.33 });
const POOL_TILES = plainMaterial("Πλακάκι πισίνας", "#9fd3e8", 0.25);
const SOIL = plainMaterial("Χώμα", "#4a3b2e", 0.95);
const PAVING = plainMaterial("Πλακόστρωση", "#b9b0a2", 0.85, {
  pattern: "tiles",
  patternScale: 0.6,
  accentColor: "#8f877b",
});

export function addSiteElements(build: SceneBuild): void {
  for (const element of build.bim.siteElements ?? []) {
    if (Object.hasOwn(BUILDERS, element.kind)) build.root.add(...BUILDERS[element.kind](element, build));
  }
}

const BUILDERS: Readonly<Record<SiteElement["kind"], (element: SiteElement, build: SceneBuild) => Object3D[]>> = {
  pergola,
  chimney,
  skylight,
  pool,
  planter,
  paving,
};

/** Of the stone round a pool. */
const COPING_WIDTH = 0.35;

/** Round the pools that lie in it, up to their coping. */
function paving({ id, polygon, elevation, height }: SiteElement, { bim, pool, geometries }: SceneBuild): Object3D[] {
  const pools = (bim.siteElements ?? [])
    .filter(({ kind }) => kind === "pool")
    .map((other) => offsetPolygon(clipRing(offsetPolygon(other.polygon, COPING_WIDTH), polygon), -0.004))
    .filter((hole) => Math.abs(polygonArea(hole)) > 0.1);
  return [extrude(polygon, height, pool.outdoors(PAVING), elevation + 0.002, geometries, `site:${id}`, pools)];
}

/** Posts and beams round the outline, and rafters across its shorter extent. */
function pergola(element: SiteElement, { bim, setup, pool, geometries }: SceneBuild): Object3D[] {
  const { id, polygon, elevation, height } = element;
  const wood = pool.get(furnitureMaterials(setup).woodDark);
  const group = new Group();
  group.name = `site:${id}`;
  for (const corner of polygon) {
    const [foot, top] = [footAt(corner, element, bim), elevation + height];
    group.add(box(0.14, 0.14, top - foot, ...corner, (foot + top) / 2, wood, geometries));
  }
  for (const { length, midpoint, angle } of edgesOf(polygon)) {
    group.add(box(length + 0.14, 0.12, 0.2, ...midpoint, elevation + height - 0.1, wood, geometries, angle));
  }
  const { long, short, isWide, pointAt } = extentOf(polygon);
  const spans = Math.max(2, Math.floor(long / 0.4));
  const rafter: Point = isWide ? [0.06, short + 0.3] : [short + 0.3, 0.06];
  for (let k = 0; k <= spans; k++) {
    group.add(box(...rafter, 0.12, ...pointAt(k / spans), elevation + height + 0.06, wood, geometries));
  }
  return [group];
}

/** From its storey's floor through the roof. */
function chimney({ id, storey, polygon, elevation, height }: SiteElement, build: SceneBuild): Object3D[] {
  const { bim, setup, pool, geometries } = build;
  const base = bim.storeys.find(({ index }) => index === storey)?.elevation ?? elevation;
  const top = roofElevation(build) + 0.6 * (bim.roof?.ridgeHeight ?? 0) + height;
  return [
    extrude(polygon, top - base, pool.get(setup.materials.exteriorWall), base, geometries, `site:${id}`),
    box(0.5, 0.5, 0.05, ...ringCentroid(polygon), top + 0.025, pool.outdoors(COPING), geometries),
  ];
}

/** Metres between a skylight and the ridges and hips of its roof. */
const BESIDE_RIDGE = 0.15;

function skylight({ id, polygon: drawn }: SiteElement, build: SceneBuild): Object3D[] {
  const { bim, setup, pool, geometries } = build;
  const { slabEdge, frames, glass } = setup.materials;
  const slope = bim.roof && bim.roof.type !== "flat" ? slopeAt(ringCentroid(drawn), bim.roof) : null;
  // Across a hip it would stand out over the other slope.
  const clipped = slope ? clipRing(drawn, offsetPolygon(slope.outline, -BESIDE_RIDGE)) : drawn;
  const polygon = clipped.length < 3 ? drawn : clipped;
  const z = slope ? 0 : roofSurface(polygon, build);
  const name = `site:${id}`;
  const curb = offsetPolygon(polygon, 0.08);
  const pane = offsetPolygon(polygon, -0.05);
  const parts = [
    extrude(curb, 0.25, pool.get(slabEdge), z, geometries, `${name}:curb`, [polygon]),
    extrude(polygon, 0.06, pool.get(frames), z + 0.25, geometries, `${name}:frame`, [offsetPolygon(polygon, -0.06)]),
    extrude(pane, 0.012, pool.get(glass), z + 0.27, geometries, `${name}:glass`),
  ];
  return slope ? parts.map((part) => layOn(part, slope)) : parts;
}

function pool({ id, polygon, elevation, height }: SiteElement, { pool, geometries }: SceneBuild): Object3D[] {
  const tiles = pool.outdoors(POOL_TILES);
  const inner = offsetPolygon(polygon, -0.02);
  const rim = offsetPolygon(polygon, COPING_WIDTH);
  const bottom = elevation - height;
  const name = `site:${id}`;
  return [
    extrude(polygon, height, tiles, bottom, geometries, `${name}:walls`, [inner]),
    extrude(inner, 0.05, tiles, bottom, geometries, `${name}:floor`),
    onlyLit(extrude(inner, 0.01, pool.outdoors(WATER), elevation - 0.15, geometries, `${name}:water`)),
    // A little higher than the paving that may lie round it.
    extrude(rim, 0.09, pool.outdoors(COPING), elevation, geometries, `${name}:coping`, [polygon]),
  ];
}

function planter(element: SiteElement, build: SceneBuild): Object3D[] {
  const { id, polygon, elevation, height } = element;
  const { pool, geometries } = build;
  const inner = offsetPolygon(polygon, -0.08);
  return [
    extrude(polygon, height, pool.outdoors(COPING), elevation, geometries, `site:${id}`, [inner]),
    extrude(inner, height - 0.08, pool.outdoors(SOIL), elevation, geometries, `site:${id}:soil`),
    ...shrubs(element, build),
  ];
}

function shrubs({ polygon, elevation, height }: SiteElement, { setup, pool, geometries }: SceneBuild): Mesh[] {
  const { long, short, pointAt } = extentOf(polygon);
  const radius = Math.min(0.45, 0.45 * short);
  const count = Math.max(1, Math.floor(long / 0.7));
  return Array.from({ length: count }, (_, k) => pointAt((k + 0.5) / count))
    .filter((at) => pointInPolygon(at, polygon))
    .map((at) => {
      const leaves = sharedGeometry(pool, geometries, `shrub ${radius}`, () => foliage(radius));
      const shrub = solid(leaves, leafy(pool.get(furnitureMaterials(setup).leaves)), []);
      shrub.position.set(...at, elevation + height + 0.6 * radius);
      shrub.scale.z = 0.8;
      return shrub;
    });
}

/** The extent of an outline along its longer and its shorter side; `pointAt` runs along the middle of the longer. */
function extentOf(polygon: Ring) {
  const extent = bboxOfPoints(polygon) ?? { minX: 0, minY: 0, maxX: 0, maxY: 0 };
  const [width, depth] = bboxSize(extent);
  const isWide = width >= depth;
  const pointAt = (share: number): Point =>
    isWide
      ? [extent.minX + share * width, extent.minY + depth / 2]
      : [extent.minX + width / 2, extent.minY + share * depth];
  return { long: Math.max(width, depth), short: Math.min(width, depth), isWide, pointAt };
}

const roofElevation = ({ bim }: SceneBuild): number => bim.roof?.elevation ?? bim.bbox3.max[2];

/** The record of a flat roof lies above its slab. */
function roofSurface(polygon: Ring, build: SceneBuild): number {
  const { roof, slabs } = build.bim;
  if (roof && roof.type !== "flat") return roof.elevation;
  const centre = ringCentroid(polygon);
  const below = slabs.filter(({ kind, polygon: [outline] }) => kind === "roof" && pointInPolygon(centre, outline));
  return below.length > 0 ? Math.max(...below.map((slab) => slab.elevation)) : roofElevation(build);
}

import { Group, type Material } from "three";
import { boxOfLine } from "../../../shared/bim/geometry/boxIndex";
import { offsetPolygon } from "../../../shared/bim/geometry/offsetPolygon";
import type { Casework, Point3 } from "../../../shared/bim/model";
import { modelIndex } from "../../../shared/bim/outside/modelIndex";
import { distPointSeg } from "../../../shared/geometry/segment";
import { furnitureMaterials } from "../furniture/palette";
import { plainMaterial } from "../kit/plainMaterial";
import { box, extrude } from "../kit/solids";
import type { SceneBuild } from "../kit/types";
import { type Edge, edgesOf, openingsBehind, pointOn, reachOf, type Stretch, stretchesBetween } from "./edges";

const WORKTOP = plainMaterial("Πάγκος", "#3a3a3d", 0.3);
const SPLASHBACK = plainMaterial("Πλακάκι πάγκου", "#e6e2d8", 0.35);

/** Upper cabinets, above the floor. */
const UPPER = { bottom: 1.5, top: 2.2, depth: 0.35 };

/** Built-in wardrobes and kitchens. */
export function addCasework(build: SceneBuild): void {
  for (const piece of build.bim.casework ?? []) {
    build.root.add(piece.kind === "wardrobe" ? wardrobe(piece, build) : kitchen(piece, build));
  }
}

const cabinetsOf = ({ setup, pool }: SceneBuild) =>
  pool.get(plainMaterial("Ντουλάπια", setup.presetId === "scandi-interior" ? "#e9e5dc" : "#d8d2c4", 0.55));

const darkWoodOf = ({ setup, pool }: SceneBuild) => pool.get(furnitureMaterials(setup).woodDark);

function wardrobe({ id, polygon, elevation, height }: Casework, build: SceneBuild): Group {
  const { geometries } = build;
  const group = new Group().add(
    extrude(polygon, height, cabinetsOf(build), elevation + 0.001, geometries, `casework:${id}`),
  );
  const front = edgesOf(polygon).reduce((longest, edge) => (edge.length > longest.length ? edge : longest));
  const doors = Math.max(2, Math.round(front.length / 0.5));
  for (let k = 1; k < doors; k++) {
    const at = pointOn(front, (front.length * k) / doors, 0.006);
    const joint = [0.012, 0.01, height - 0.1] as const;
    group.add(box(...joint, ...at, elevation + height / 2, darkWoodOf(build), geometries, front.angle));
  }
  return group;
}

function kitchen(piece: Casework, build: SceneBuild): Group {
  const { id, polygon, elevation, height } = piece;
  const { pool, geometries } = build;
  const name = `casework:${id}`;
  const plinth = offsetPolygon(polygon, -0.05);
  const worktop = offsetPolygon(polygon, 0.02);
  const group = new Group().add(
    extrude(plinth, 0.1, darkWoodOf(build), elevation + 0.001, geometries, `${name}:plinth`),
    extrude(polygon, height - 0.14, cabinetsOf(build), elevation + 0.1, geometries, `${name}:base`),
    extrude(worktop, 0.04, pool.get(WORKTOP), elevation + height - 0.04, geometries, `${name}:worktop`),
  );
  // Nothing hangs on the walls of a plan that is cut below.
  if (build.bim.plan3d && build.bim.plan3d.wallHeight < UPPER.top) return group;
  for (const edge of edgesOf(polygon)) {
    if (edge.length < 0.5 || !standsAtWall(piece, edge, build)) continue;
    const heights = [piece.elevation + UPPER.bottom, piece.elevation + UPPER.top] as const;
    const openings = openingsBehind(edge, piece.storey, heights, build.bim);
    for (const stretch of stretchesBetween(openings, edge.length)) {
      addUpperCabinets(group, piece, edge, stretch, build);
    }
  }
  return group;
}

/** A splashback above the worktop, and cabinets above that. */
function addUpperCabinets(
  group: Group,
  { id, elevation, height }: Casework,
  edge: Edge,
  [from, to]: Stretch,
  build: SceneBuild,
): void {
  const put = ([sx, sy, sz]: Point3, along: number, z: number, material: Material, depth: number, name?: string) =>
    group.add(box(sx, sy, sz, ...pointOn(edge, along, -depth), z, material, build.geometries, edge.angle, name));
  const length = to - from;
  const middle = (from + to) / 2;
  const tall = UPPER.top - UPPER.bottom;
  const z = elevation + UPPER.bottom + tall / 2;
  put([length, 0.012, 0.6], middle, elevation + height + 0.3, build.pool.get(SPLASHBACK), 0.006);
  put([length, UPPER.depth, tall], middle, z, cabinetsOf(build), UPPER.depth / 2, `casework:${id}:upper`);
  const doors = Math.max(1, Math.round(length / 0.6));
  for (let k = 1; k < doors; k++) {
    put([0.01, 0.01, tall - 0.04], from + (length * k) / doors, z, darkWoodOf(build), 0.36);
  }
}

function standsAtWall({ storey }: Casework, { midpoint }: Edge, { bim }: SceneBuild): boolean {
  const walls = modelIndex(bim).wallsNear(storey, boxOfLine(midpoint));
  return walls.some((wall) => !wall.kind && distPointSeg(midpoint, wall.start, wall.end) <= reachOf(wall));
}

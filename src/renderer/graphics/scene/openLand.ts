import { Float32BufferAttribute, RingGeometry, type Scene, ShapeGeometry } from "three";
import { groundHeight } from "../../../shared/bim/terrainHeight";
import { type BBox, bboxCenter, bboxGrown } from "../../../shared/geometry/box";
import type { Ring } from "../../../shared/geometry/polygon";
import { dist } from "../../../shared/geometry/vector";
import type { MaterialDef, Pattern } from "../../../shared/scene/material";
import { toV3 } from "../kit/axes";
import { plainMaterial } from "../kit/plainMaterial";
import { onlyLit, polygonShape, solid } from "../kit/solids";
import type { SceneBuild } from "../kit/types";
import { horizonHeight, horizonOf, openingsOfLand, ownPlot } from "./ground";
import { farGroundExtent } from "./terrain";

const NAME = "Τοπίο";
/** As the hills are in summer; it suits every style. */
const MEADOW = plainMaterial(NAME, "#86907a", 1, { pattern: "grass", patternScale: 2, accentColor: "#6f7f62" });

/** What lies round a plot as well as on it; nobody paves the land to the horizon. */
const GROWN: readonly Pattern[] = ["grass", "gravel", "none"];

/** Cameras that see this layer see the land. Drawings and maps of the building don't. */
export const LAND_LAYER = 1;

const SIDES = 64;

// Edges that only meet let specks of sky through, so the land runs on below what lies inside and outside of it.
/** Metres. */
const UNDER_SITE = 0.5;
/** Where the haze begins, as a share of the land's radius. */
const HAZE_BEGINS = 0.98;

/**
 * What a building stands on, as far as one sees: land that fades into the haze. It is no element,
 * so it stays out of the scene's root: picks and model files don't know it.
 */
export function addOpenLand(build: SceneBuild, scene: Scene, radius: number): void {
  const { bim, setup, pool, geometries, root } = build;
  const centre = bboxCenter(bim.bbox);
  // A surveyed site has its own land round it.
  const terrain = setup.context.ground ? bim.site?.terrain : null;
  const covered = terrain && cornersOf(bboxGrown(farGroundExtent(terrain, horizonOf(build)), -UNDER_SITE));
  // A hole that reached out of the circle would be filled: the land would lie over the site, and the house in it.
  const near = Math.max(10 * radius, ...(covered ?? []).map((corner) => 1.1 * dist(corner, centre)));
  const circle: Ring = Array.from({ length: SIDES }, (_, i) => {
    const angle = (2 * Math.PI * i) / SIDES;
    return [centre[0] + near * Math.cos(angle), centre[1] + near * Math.sin(angle)];
  });
  // Far enough below a lawn not to shine through it from afar.
  const belowLawn = Math.max(groundHeight(bim, centre), bim.bbox3.min[2]) - (setup.context.ground ? 0.3 : 0.02);
  const plot = ownPlot(bim);
  const z = terrain ? horizonHeight(terrain) : plot === undefined ? belowLawn : plot - 0.05;
  const holes = covered ? [covered] : openingsOfLand(build, z, 0.1);
  const def = landOf(setup);
  const land = solid(new ShapeGeometry(polygonShape(circle, holes), 1), pool.outdoors(def), geometries);

  const fading = pool.outdoors({ ...def, name: `${NAME} (far)` });
  Object.assign(fading, { transparent: true, vertexColors: true, depthWrite: false });
  const ring = new RingGeometry(HAZE_BEGINS * near, 4 * near, SIDES, 6);
  ring.setAttribute("color", fadingOut(ring));
  const haze = solid(ring, fading, geometries);
  // Behind the panes of windows, which are laid over what is there.
  haze.renderOrder = -1;

  haze.position.copy(toV3([...centre, z]));
  land.position.copy(toV3([0, 0, z]));
  for (const part of [land, haze].map(onlyLit)) {
    part.rotation.copy(root.rotation);
    part.layers.set(LAND_LAYER);
    scene.add(part);
  }
}

const cornersOf = ({ minX, minY, maxX, maxY }: BBox): Ring => [
  [minX, minY],
  [maxX, minY],
  [maxX, maxY],
  [minX, maxY],
];

/** A dry meadow, or what the plot is covered with: round paving, earth of its colour. */
function landOf({ context, materials: { ground } }: SceneBuild["setup"]): MaterialDef {
  if (!context.ground) return MEADOW;
  if (GROWN.includes(ground.pattern)) return ground;
  return plainMaterial(NAME, ground.baseColor, 1, { pattern: "plaster", patternScale: 7 });
}

/** White, opaque at the inner edge and gone at the outer one. */
function fadingOut(geometry: RingGeometry): Float32BufferAttribute {
  const { innerRadius, outerRadius } = geometry.parameters;
  const places = geometry.getAttribute("position");
  const uv = geometry.getAttribute("uv");
  const colors: number[] = [];
  for (let i = 0; i < places.count; i++) {
    const [x, y] = [places.getX(i), places.getY(i)];
    // Textures run in metres.
    uv.setXY(i, x, y);
    const distance = Math.hypot(x, y);
    colors.push(1, 1, 1, (outerRadius - distance) / (outerRadius - innerRadius));
  }
  return new Float32BufferAttribute(colors, 4);
}

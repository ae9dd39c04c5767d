import { Float32BufferAttribute, RingGeometry, type Scene, ShapeGeometry } from "three";
import { offsetPolygon } from "../../../shared/bim/geometry/offsetPolygon";
import { bboxCenter } from "../../../shared/geometry/box";
import type { Ring } from "../../../shared/geometry/polygon";
import { toV3 } from "./frames";
import { poolsOf } from "./ground";
import { plainMaterial } from "./plainMaterial";
import { onlyLit, polygonShape, solid } from "./solids";
import type { SceneBuild } from "./types";

const DRY_EARTH = plainMaterial("Τοπίο", "#a8977a", 1, { pattern: "plaster", patternScale: 7 });

/** Cameras that see this layer see the land. Drawings and maps of the building don't. */
export const LAND_LAYER = 1;

const SIDES = 64;

/**
 * What a building stands on where nobody has laid a ground: bare land that fades into the haze of the horizon. It is no
 * element, so it stays out of the scene's root: picks and model files don't know it.
 */
export function addOpenLand(build: SceneBuild, scene: Scene, radius: number): void {
  const { bim, setup, pool, geometries, root } = build;
  if (bim.site?.terrain && setup.context.ground) return;
  if (bim.imported?.some(({ ifcType }) => ifcType === "site")) return;

  const centre = bboxCenter(bim.bbox);
  const near = 10 * radius;
  const circle: Ring = Array.from({ length: SIDES }, (_, i) => {
    const angle = (2 * Math.PI * i) / SIDES;
    return [centre[0] + near * Math.cos(angle), centre[1] + near * Math.sin(angle)];
  });
  const holes = poolsOf(build).map(({ polygon }) => offsetPolygon(polygon, 0.1));
  const land = solid(new ShapeGeometry(polygonShape(circle, holes), 1), pool.outdoors(DRY_EARTH), geometries);

  const fading = pool.outdoors({ ...DRY_EARTH, name: `${DRY_EARTH.name} (far)` });
  Object.assign(fading, { transparent: true, vertexColors: true, depthWrite: false });
  const ring = new RingGeometry(near, 4 * near, SIDES, 6);
  ring.setAttribute("color", fadingOut(ring));
  const haze = solid(ring, fading, geometries);
  // Behind the panes of windows, which are laid over what is there.
  haze.renderOrder = -1;

  // Far enough below a lawn not to shine through it from afar.
  const z = Math.max(0, bim.bbox3.min[2]) - (setup.context.ground ? 0.3 : 0.02);
  haze.position.copy(toV3([...centre, z]));
  land.position.copy(toV3([0, 0, z]));
  for (const part of [land, haze].map(onlyLit)) {
    part.rotation.copy(root.rotation);
    part.layers.set(LAND_LAYER);
    scene.add(part);
  }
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

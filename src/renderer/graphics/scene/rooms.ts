import {
  BackSide,
  Color,
  DoubleSide,
  type Material,
  MeshPhysicalMaterial,
  PointLight,
  ShapeGeometry,
  SphereGeometry,
} from "three";
import { offsetPolygon } from "../../../shared/bim/geometry/offsetPolygon";
import { distToRing } from "../../../shared/bim/geometry/ringEdges";
import { sharedRings, unionRings } from "../../../shared/bim/geometry/ringUnion";
import type { BimModel, Space } from "../../../shared/bim/model";
import { isBalcony } from "../../../shared/bim/spaces";
import { bboxOfPoints, isInBox } from "../../../shared/geometry/box";
import { pointInPolygon, polygonArea, type Ring } from "../../../shared/geometry/polygon";
import type { MaterialDef } from "../../../shared/scene/material";
import { ceilingName, floorName } from "../kit/names";
import { onlyLit, polygonShape, solid } from "../kit/solids";
import type { BuiltScene, SceneBuild } from "../kit/types";
import { nightfall } from "./daylight";
import { lampPlaces } from "./lampPlaces";
import { BULB_COLOR, BULB_GLOW } from "./prepareScene";

/** Lights a room by night without bleaching it; candela for each metre of its width. */
const LAMP_POWER = 1.2;

/** Clear of the slabs that the surfaces lie on. */
const CLEARANCE = 0.006;

/** Floors, ceilings and lamps. A plan that is cut open has floors only. */
export function addRooms(build: SceneBuild): Pick<BuiltScene, "lamps" | "lampColor" | "bulb"> {
  const { bim, setup, pool, root, geometries } = build;
  const { floor, ceiling, slabEdge } = setup.materials;
  const overrides = new Map(Object.entries(setup.spaceFloorOverrides));
  const addSurface = ([ring, ...holes]: Ring[], z: number, material: Material, name: string) => {
    const mesh = onlyLit(solid(new ShapeGeometry(polygonShape(ring, holes), 1), material, geometries, name));
    mesh.position.z = z;
    root.add(mesh);
  };

  const lamps: PointLight[] = [];
  const lampColor = setup.interiorLights.colorTemperature > 4000 ? new Color(1, 0.98, 0.95) : new Color(1, 0.85, 0.62);
  const bulb = setup.night && setup.interiorLights.enabled ? glowingMaterial(build) : null;
  for (const space of bim.spaces) {
    const isOutdoors = isBalcony(space, bim.slabs);
    addSurface(
      areaOf(space, bim, 0),
      space.elevation + CLEARANCE,
      // No parquet lies in the rain.
      pool.get(asFloor(overrides.get(space.name) ?? (isOutdoors ? slabEdge : floor))),
      floorName(space.id),
    );
    if (bim.plan3d ? !bim.plan3d.ceiling : isOutdoors) continue;

    const height = bim.plan3d?.wallHeight ?? space.height;
    // Seen from below only, so that a plan shows its rooms from above.
    const material = bim.plan3d
      ? pool.get({ ...ceiling, name: `${ceiling.name} (κάτοψη)` }, BackSide)
      : (setup.night ? pool.get : pool.ceilings)(ceiling, DoubleSide);
    if (!space.withoutCeiling) {
      addSurface(areaOf(space, bim, 1), space.elevation + height - CLEARANCE, material, ceilingName(space.id));
    }
    if (setup.interiorLights.enabled) lamps.push(...addLamps(build, space, lampColor, bulb));
  }
  return { lamps, lampColor, bulb };
}

/** Rooms of some imported models have no outline on the wall axes. */
const outlineOf = ({ boundary, polygon }: Space): Ring => boundary ?? polygon;

/** Its outline and what is left out of it: smaller rooms within it, and the stairwells in its floor or, `up` 1, above. */
function areaOf(room: Space, { spaces, slabs }: BimModel, up: 0 | 1): Ring[] {
  const outline = outlineOf(room);
  const rooms = spaces.filter((other) => other.storey === room.storey && other.area < room.area).map(outlineOf);
  const wells = slabs
    .filter(({ kind, storey }) => kind === "floor" && storey === room.storey + up)
    .flatMap(({ polygon }) => polygon.slice(1))
    // It may go up along the walls, and on in the next room.
    .flatMap((well) => sharedRings(well, outline))
    .map((well) => offsetPolygon(well, -2 * CLEARANCE))
    .filter((well) => Math.abs(polygonArea(well)) > 0.1);
  const box = bboxOfPoints(outline);
  // Most rooms lie elsewhere, and the box tells by their first corner.
  const isWithin = (ring: Ring) =>
    ring.every((p) => !!box && isInBox(p, box) && pointInPolygon(p, outline) && distToRing(p, outline) > CLEARANCE);
  return [outline, ...unionRings([...rooms, ...wells].filter(isWithin))];
}

/** One board as wide as a room is for tables. */
const asFloor = (def: MaterialDef): MaterialDef => (def.pattern === "wood" ? { ...def, pattern: "planks" } : def);

function addLamps(
  { bim, setup, root, geometries }: SceneBuild,
  space: Space,
  color: Color,
  glow: Material | null,
): PointLight[] {
  const { intensity } = setup.interiorLights;
  const places = lampPlaces(space, bim);
  const width = Math.max(2, Math.sqrt(space.area / places.length));
  // Without shadows it would light the next rooms as well: it ends behind its own walls.
  const evening = setup.plan3d ? 1 : 1 + nightfall(setup.sun.elevationDeg);
  const power = LAMP_POWER * width * intensity * evening;
  const z = space.elevation + (space.withoutCeiling ? Math.min(2.5, space.height) : space.height) - 0.3;
  return places.map(([x, y]) => {
    const lamp = new PointLight(color, power, 1.1 * width + 1.5);
    lamp.position.set(x, y, z);
    root.add(lamp);
    if (glow) {
      const bulb = onlyLit(solid(new SphereGeometry(0.12, 12, 8), glow, geometries));
      bulb.position.set(x, y, z - 0.05);
      root.add(bulb);
    }
    return lamp;
  });
}

/** Of the bulbs that are seen at night. */
function glowingMaterial({ pool }: SceneBuild): MeshPhysicalMaterial {
  const glow = new MeshPhysicalMaterial({
    color: BULB_COLOR,
    emissive: new Color(1, 0.86, 0.6),
    emissiveIntensity: BULB_GLOW,
  });
  pool.all.push(glow);
  // The light stands within its bulb, and path tracers ask the material whether it lets light pass.
  return Object.assign(glow, { castShadow: false });
}

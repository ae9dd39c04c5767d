import { Color, RectAreaLight } from "three";
import type { BimModel, Space, Wall } from "../../../shared/bim/model";
import { isPorch } from "../../../shared/bim/outside/indoors";
import { modelIndex } from "../../../shared/bim/outside/modelIndex";
import { groundHeight } from "../../../shared/bim/terrainHeight";
import { pointInPolygon } from "../../../shared/geometry/polygon";
import { add, mul, norm, type Point, perp, sub } from "../../../shared/geometry/vector";
import { perRecord } from "../../../shared/perRecord";
import type { SceneSetup } from "../../../shared/scene/setup";
import { toV3 } from "../kit/axes";
import { isPatioDoor } from "../kit/patioDoors";
import type { SceneBuild } from "../kit/types";

/**
 * Sky and sunlit ground together, as a camera shows them that is set for white walls: wood and plaster make the light warm
 * before it comes to them.
 */
const DAYLIGHT = new Color(0.93, 0.97, 1);

/** How much light each square metre of a room's surfaces gets from all its windows together. */
const ROOM_LIGHT = 0.22;
/** Beyond this a small window would look like a floodlight. */
const BRIGHTEST = 30;

/** Inside the face of the wall, metres. */
const CLEARANCE = 0.02;

/**
 * The day that comes into each room, as panes of light in its windows. A picture that shows a room and the sunlit view
 * before it is never taken with one exposure; and path tracers find a pane of light, where the sky behind a small
 * window costs them thousands of rays. Realtime frames let the sky in through the walls.
 */
export function windowLights({ bim, setup }: Pick<SceneBuild, "bim" | "setup">): RectAreaLight[] {
  const strength = dayOf(setup);
  const windows = windowsOfRooms(bim);
  if (strength === 0 || bim.plan3d || windows.size === 0) return [];
  const lit = [...windows].flatMap(([room, own]) => {
    const glass = own.reduce((sum, { width, height }) => sum + width * height, 0);
    const light = Math.min(BRIGHTEST, (ROOM_LIGHT * surfaceOf(room)) / glass) * strength;
    return own.map((pane) => paneLight(pane, light));
  });
  const inner = bim.spaces.filter(
    (room) =>
      !windows.has(room) && !room.withoutCeiling && !isPorch(room, bim) && pointInPolygon(room.centroid, room.polygon),
  );
  return [...lit, ...inner.map((room) => ceilingLight(room, strength))];
}

/** Of the light of a room with windows. */
const INNER_ROOM = 0.6;

/** What comes through the doors of a room without windows, spread over its ceiling so that nobody sees it shine. */
function ceilingLight(room: Space, strength: number): RectAreaLight {
  const { area, centroid, elevation, height } = room;
  const side = 0.8 * Math.sqrt(area);
  const brightness = (INNER_ROOM * ROOM_LIGHT * surfaceOf(room) * strength) / side ** 2;
  const light = new RectAreaLight(DAYLIGHT, brightness, side, side);
  light.position.copy(toV3([...centroid, elevation + height - CLEARANCE]));
  light.rotation.x = -Math.PI / 2;
  light.updateMatrixWorld();
  return light;
}

/** Those through which the day comes in. */
export const windowsOfRooms = perRecord((bim: BimModel): ReadonlyMap<Space, Pane[]> => {
  const panes = new Map<Space, Pane[]>();
  for (const wall of bim.walls) {
    if (!wall.isExterior || wall.kind) continue;
    for (const pane of panesOf(wall, bim)) {
      const room = panes.get(pane.room);
      if (room) room.push(pane);
      else panes.set(pane.room, [pane]);
    }
  }
  return panes;
});

/** From 0 by night to 1 once the sun stands well above the horizon. */
export const dayOf = ({ night, sun }: SceneSetup): number =>
  night ? 0 : Math.min(1, Math.max(0, sun.elevationDeg / 15));

export interface Pane {
  room: Space;
  center: Point;
  z: number;
  width: number;
  height: number;
  /** Into the room. */
  inward: Point;
}

function panesOf(wall: Wall, bim: BimModel): Pane[] {
  const { start, end, thickness, storey, elevation } = wall;
  const along = norm(sub(end, start));
  const left = perp(along);
  const { openingsOfWall, roomAt } = modelIndex(bim);
  return (openingsOfWall.get(wall.id) ?? []).flatMap((opening) => {
    const { kind, offset, width, sill, height } = opening;
    if (kind !== "window" && !isPatioDoor(opening, wall, bim)) return [];
    const middle = add(start, mul(along, offset + width / 2));
    for (const inward of [left, mul(left, -1)]) {
      const center = add(middle, mul(inward, thickness / 2 + CLEARANCE));
      const room = roomAt(storey, add(center, mul(inward, 0.2)));
      const z = elevation + sill + height / 2;
      // There is earth before the windows of a cellar.
      if (room) return z > groundHeight(bim, middle) ? [{ room, center, z, width, height, inward }] : [];
    }
    return [];
  });
}

/** Of floor, ceiling and the walls of a room that is nearly square. */
const surfaceOf = ({ area, height }: Space): number => 2 * area + 4 * Math.sqrt(area) * height;

function paneLight({ center: [x, y], z, width, height, inward }: Pane, intensity: number): RectAreaLight {
  const light = new RectAreaLight(DAYLIGHT, intensity, width, height);
  light.position.copy(toV3([x, y, z]));
  light.lookAt(toV3([x + inward[0], y + inward[1], z]));
  light.updateMatrixWorld();
  return light;
}

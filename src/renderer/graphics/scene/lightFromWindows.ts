import { Vector2, Vector4 } from "three";
import type { BimModel, Space } from "../../../shared/bim/model";
import { isPorch } from "../../../shared/bim/outside/indoors";
import { bboxOfPoints, bboxSize } from "../../../shared/geometry/box";
import { pointInPolygon } from "../../../shared/geometry/polygon";
import { add, dot, len, mul, type Point, sub } from "../../../shared/geometry/vector";
import { perRecord } from "../../../shared/perRecord";
import { CHANNELS, evenDaylight, OUTSIDE, type RoomDaylight, roomDaylight } from "../kit/roomDaylight";
import type { SceneBuild } from "../kit/types";
import { dayOf, type Pane, windowsOfRooms } from "./windowLights";

/** Places of the map along each side of the plan. */
const SIDE = 96;
/** Metres: storeys begin at any height, levels of the map don't. */
const LEVEL = 0.5;
const MOST_LEVELS = 64;

/** Of a room without windows, in a house that has some. */
const INNER_ROOM = 0.72;
const [DARKEST, BRIGHTEST] = [0.65, 1.7];

/** In a plan that is cut open, by night, and without windows all rooms are evenly lit. */
export function lightFromWindows({ bim, setup }: Pick<SceneBuild, "bim" | "setup">): RoomDaylight {
  const isEven = bim.plan3d || dayOf(setup) === 0 || windowsOfRooms(bim).size === 0;
  if (isEven) return evenDaylight();
  const { bytes, levels, area, bottom } = mapOf(bim);
  const [width, depth] = bboxSize(area);
  return roomDaylight(
    { bytes, width: SIDE, height: levels * SIDE },
    new Vector4(area.minX, area.minY, 1 / width, 1 / depth),
    new Vector2(bottom, 1 / (levels * levelHeight(bim))),
  );
}

const levelHeight = ({ bbox3 }: BimModel): number => Math.max(LEVEL, (bbox3.max[2] - bbox3.min[2]) / MOST_LEVELS);

const mapOf = perRecord((bim: BimModel) => {
  const { bbox, bbox3, storeys, spaces } = bim;
  // No room reaches the edge, where levels of the map would run into each other.
  const area = { minX: bbox.minX - 1, minY: bbox.minY - 1, maxX: bbox.maxX + 1, maxY: bbox.maxY + 1 };
  const bottom = bbox3.min[2];
  const height = levelHeight(bim);
  const levels = Math.max(1, Math.ceil((bbox3.max[2] - bottom) / height));
  const floors = new Map(
    storeys.map(({ index }) => [
      index,
      floorMap(
        spaces.filter((room) => room.storey === index && (windowsOfRooms(bim).has(room) || !isPorch(room, bim))),
        windowsOfRooms(bim),
        area,
      ),
    ]),
  );
  const upwards = storeys.toSorted((a, b) => a.elevation - b.elevation);
  const bytes = new Uint8Array(levels * SIDE * SIDE * CHANNELS);
  for (let level = 0; level < levels; level++) {
    const middle = bottom + (level + 0.5) * height;
    const storey = upwards.findLast(({ elevation }) => elevation <= middle) ?? upwards[0];
    bytes.set(floors.get(storey?.index) ?? floorMap([], new Map(), area), level * SIDE * SIDE * CHANNELS);
  }
  return { bytes, levels, area, bottom };
});

function floorMap(
  rooms: readonly Space[],
  windows: ReadonlyMap<Space, Pane[]>,
  area: BimModel["bbox"],
): Uint8Array<ArrayBuffer> {
  const light = new Float32Array(SIDE * SIDE * 3);
  const isLit = new Uint8Array(SIDE * SIDE);
  const step = bboxSize(area).map((size) => size / SIDE);
  for (const room of rooms) {
    const box = bboxOfPoints(room.polygon);
    if (!box) continue;
    const panes = windows.get(room) ?? [];
    const places: { at: number; comes: Point; bright: number }[] = [];
    const first = (low: number, least: number, size: number) => Math.max(0, Math.floor((low - least) / size));
    for (let j = first(box.minY, area.minY, step[1]); j < SIDE && area.minY + j * step[1] < box.maxY; j++) {
      for (let i = first(box.minX, area.minX, step[0]); i < SIDE && area.minX + i * step[0] < box.maxX; i++) {
        const p: Point = [area.minX + (i + 0.5) * step[0], area.minY + (j + 0.5) * step[1]];
        if (pointInPolygon(p, room.polygon)) places.push({ at: j * SIDE + i, ...lightAt(p, panes) });
      }
    }
    const mean = places.reduce((sum, { bright }) => sum + bright, 0) / places.length;
    for (const { at, comes, bright } of places) {
      const share = panes.length === 0 ? INNER_ROOM : 0.45 + 0.55 * (bright / mean);
      light.set([...comes, Math.min(BRIGHTEST, Math.max(DARKEST, share))], 3 * at);
      isLit[at] = 1;
    }
  }
  return asBytes(light, isLit);
}

/** What a place gets from the windows of its room, and the direction that it comes from; shorter the more they face. */
function lightAt(p: Point, panes: readonly Pane[]): { comes: Point; bright: number } {
  let comes: Point = [0, 0];
  let bright = 0;
  for (const { center, width, height, inward } of panes) {
    const way = sub(center, p);
    const far = Math.max(0.1, len(way));
    const slant = Math.max(0.15, -dot(way, inward) / far);
    const light = (width * height * slant) / (far * far + 1.5);
    comes = add(comes, mul(way, light / far));
    bright += light;
  }
  return { comes: bright > 0 ? mul(comes, 1 / bright) : comes, bright };
}

/** Softened, and carried on into the walls. */
function asBytes(light: Float32Array, isLit: Uint8Array): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(SIDE * SIDE * CHANNELS);
  for (let j = 0; j < SIDE; j++) {
    for (let i = 0; i < SIDE; i++) {
      const sum = [0, 0, 0];
      let count = 0;
      for (let y = Math.max(0, j - 1); y <= Math.min(SIDE - 1, j + 1); y++) {
        for (let x = Math.max(0, i - 1); x <= Math.min(SIDE - 1, i + 1); x++) {
          const at = y * SIDE + x;
          if (!isLit[at]) continue;
          for (let k = 0; k < 3; k++) sum[k] += light[3 * at + k];
          count++;
        }
      }
      const [x, y, bright] = sum.map((value) => value / count);
      const color = count === 0 ? OUTSIDE : [127.5 * (1 + x), 127.5 * (1 + y), 127.5 * bright, 255];
      bytes.set(color.map(Math.round), CHANNELS * (j * SIDE + i));
    }
  }
  return bytes;
}

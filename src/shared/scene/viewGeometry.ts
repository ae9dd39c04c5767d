import type { BimModel, Opening, Space } from "../bim/model";
import type { BuildParams } from "../bim/params";
import { ROOM_FUNCTION_EN, roomFunctionOf } from "../bim/roomFunctions";
import { bboxCenter } from "../geometry/box";
import { add, dot, len, mul, type Point, round, sub } from "../geometry/vector";
import type { Camera, CameraType } from "./camera";
import { effectiveCamera, type RoomResolution } from "./cameraSemantics";
import { angDiff, bearingOf, COMPASS8, type Compass, compassOf } from "./compass";
import { dirVector } from "./directions";
import { FRAME_ASPECT } from "./frameProjection";
import { isUpperStorey, type Outside, outsideOfWall } from "./outsideOfWall";
import { type Edge, edgesOf, openingsIn, openingsOfStorey } from "./roomEdges";

/** What a camera geometrically sees. Goes into the AI requests of that view. */
export interface ViewGeometry {
  cameraId: string;
  cameraType: CameraType;
  /** Whole degrees clockwise from north. */
  bearing: number;
  /** Directions in or near the picture, from north on. */
  background: Compass[];
  left: Compass;
  right: Compass;
  behind: Compass;
  /** Of outside views; the one most turned to the camera first. */
  facades: SeenFacade[];
  /** Of a room's view; the one that shows most first. */
  walls: SeenWall[];

  // Interior views only.
  storey?: number;
  storeyName?: string;
  /** Metres above ±0.00. */
  floorLevel?: number;
  upperFloor?: boolean;
  storeysTotal?: number;
  storeysAbove?: number;

  // Interior views whose room is known.
  room?: string;
  /** Of the space: rooms may share their name. */
  roomId?: string;
  /** English. */
  roomFunction?: string;
  roomHow?: RoomResolution["how"];
  roomArea?: number;
}

export interface SeenFacade {
  facade: Facade;
  /** 0.2 to 1: how much it is turned to the camera. */
  weight: number;
}

export const FACADES = ["N", "E", "S", "W"] as const;
export type Facade = (typeof FACADES)[number];

export interface SeenWall {
  orientation: Compass;
  length: number;
  /** 0.15 to 1: the part that is in the picture. */
  share: number;
  openings: Opening["kind"][];
  /** Only of a wall with openings. */
  outside?: Outside;
  segment: [Point, Point];
}

/** Through whose openings one looks out of the house, not into another room. */
export const wallsLookingOut = ({ walls }: Pick<ViewGeometry, "walls">): SeenWall[] =>
  walls.filter(({ openings, outside }) => openings.length > 0 && outside?.kind !== "interior");

/** Rooms that aren't plain boxes have several walls towards one direction. */
export const isSameWall = (a: SeenWall, b: SeenWall): boolean =>
  a.segment.every((end, i) => Math.hypot(end[0] - b.segment[i][0], end[1] - b.segment[i][1]) < 0.01);

export function analyseView(camera: Camera, bim: BimModel, params: Pick<BuildParams, "northAngleDeg">): ViewGeometry {
  const north = params.northAngleDeg;
  const { cam, room } = effectiveCamera(camera, bim);
  const eye: Point = [cam.position[0], cam.position[1]];
  const bearing = bearingOf(cam.target[0] - eye[0], cam.target[1] - eye[1], north);
  const half = halfWidthDeg(cam.fov);

  const view: ViewGeometry = {
    cameraId: cam.id,
    cameraType: cam.type,
    bearing: round(bearing, 0),
    background: COMPASS8.filter((_, i) => angDiff(i * 45, bearing) <= half + 22.5),
    left: compassOf(bearing - 90),
    right: compassOf(bearing + 90),
    behind: compassOf(bearing + 180),
    facades: [],
    walls: [],
  };
  if (cam.type !== "interior") return { ...view, facades: facadesSeenFrom(eye, bim, north) };

  const storey = placeInBuilding(bim, room.space?.storey ?? room.storey);
  if (!room.space) return { ...view, ...storey };
  return {
    ...view,
    ...storey,
    room: room.space.name,
    roomId: room.space.id,
    roomFunction: ROOM_FUNCTION_EN[roomFunctionOf(room.space.name)],
    roomHow: room.how,
    roomArea: round(room.space.area, 1),
    walls: wallsSeenFrom(eye, { bearing, half, north }, room.space, storey.floorLevel, bim),
  };
}

/** Half of the horizontal field of view. Beyond 150° a picture is no longer one look. */
function halfWidthDeg(fov: number): number {
  const half = (Math.atan(Math.tan((fov * Math.PI) / 360) * FRAME_ASPECT) * 180) / Math.PI;
  return Math.min(75, half);
}

function facadesSeenFrom(eye: Point, bim: BimModel, north: number): SeenFacade[] {
  const fromCentre = sub(eye, bboxCenter(bim.bbox));
  const distance = len(fromCentre) || 1;
  return FACADES.map((facade) => ({ facade, turned: dot(fromCentre, dirVector(facade, north)) / distance }))
    .filter(({ turned }) => turned > 0.2)
    .map(({ facade, turned }) => ({ facade, weight: round(turned, 2) }))
    .sort((a, b) => b.weight - a.weight);
}

function placeInBuilding(bim: BimModel, index: number) {
  const storey = bim.storeys.find((one) => one.index === index);
  return {
    storey: index,
    storeyName: storey?.name ?? `storey ${index}`,
    floorLevel: round(storey?.elevation ?? 0, 2),
    upperFloor: isUpperStorey(bim, index),
    storeysTotal: bim.storeys.length,
    storeysAbove: bim.storeys.filter((one) => one.index > index).length,
  };
}

interface Look {
  bearing: number;
  half: number;
  north: number;
}

function wallsSeenFrom(eye: Point, look: Look, room: Space, floorLevel: number, bim: BimModel): SeenWall[] {
  const storeyOpenings = openingsOfStorey(bim, room.storey);
  const walls: SeenWall[] = [];
  for (const edge of edgesOf(room.polygon, look.north, 0.4)) {
    const share = shareInPicture(edge, eye, look);
    if (share < 0.15) continue;
    const openings = openingsIn(edge, storeyOpenings);
    const midpoint = mul(add(edge.a, edge.b), 0.5);
    walls.push({
      orientation: edge.orientation,
      length: edge.len,
      share: round(share, 2),
      openings,
      ...(openings.length > 0 && {
        outside: outsideOfWall(bim, room.storey, floorLevel, midpoint, edge.n, openings),
      }),
      segment: [edge.a, edge.b],
    });
  }
  return walls.sort((a, b) => b.share - a.share);
}

const SAMPLES = 13;

/** How much of a wall's inner face lies within the camera's angle; what stands before it doesn't count. */
function shareInPicture({ a, b, n }: Edge, eye: Point, { bearing, half, north }: Look): number {
  let seen = 0;
  for (let k = 0; k < SAMPLES; k++) {
    const [dx, dy] = sub(add(a, mul(sub(b, a), k / (SAMPLES - 1))), eye);
    const facing = dx * n[0] + dy * n[1] > 0;
    if (facing && angDiff(bearingOf(dx, dy, north), bearing) <= half) seen++;
  }
  return seen / SAMPLES;
}

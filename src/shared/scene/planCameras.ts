import type { BimModel, Point3 } from "../bim/model";
import { type BBox, bboxCenter, bboxOfPoints } from "../geometry/box";
import type { Point } from "../geometry/vector";
import type { Camera } from "./camera";

/** Width to height of a 3D plan's frame, on the screen and in its picture. */
export const PLAN_ASPECT = 4 / 3;

/** A long lens: the walls stay near upright, as in a drawing. */
const FOV = 28;
const TAN_V = Math.tan((FOV / 2) * (Math.PI / 180));
const TAN_H = TAN_V * PLAN_ASPECT;

/** Azimuth 0 looks from the front of the plan (drawing -y), positive from its right. */
const VIEWS = [
  { id: "plan-front", name: "3D κάτοψη · από μπροστά", azimuth: 0, pitch: 58 },
  { id: "plan-left", name: "3D κάτοψη · από αριστερά", azimuth: -38, pitch: 52 },
  { id: "plan-right", name: "3D κάτοψη · από δεξιά", azimuth: 38, pitch: 52 },
  { id: "plan-top", name: "3D κάτοψη · από πάνω", azimuth: 0, pitch: 84 },
];

/** Four views from above, each as near as the whole plan fits its frame. */
export function planCameras(bim: BimModel): Camera[] {
  const ends = bim.walls.flatMap((wall) => [wall.start, wall.end]);
  const pieces = bim.furniture.flatMap((piece) => corners(piece.bbox));
  const box = bboxOfPoints([...corners(bim.bbox), ...ends, ...pieces]) as BBox;
  const target: Point3 = [...bboxCenter(box), 0.3];

  const outline = [...ends, ...bim.slabs.flatMap((slab) => slab.polygon[0] ?? []), ...pieces];
  const framed = outline.length < 3 ? corners(box) : outline;

  return VIEWS.map(({ id, name, azimuth, pitch }) => ({
    id,
    name,
    type: "aerial",
    position: standBack(framed, target, azimuth * (Math.PI / 180), pitch * (Math.PI / 180)),
    target,
    fov: FOV,
  }));
}

/** The furniture and low walls rise to about this height. */
const CONTENT_HEIGHT = 1.2;

function standBack(framed: readonly Point[], target: Point3, azimuth: number, pitch: number): Point3 {
  const [sinA, cosA, sinP, cosP] = [Math.sin(azimuth), Math.cos(azimuth), Math.sin(pitch), Math.cos(pitch)];
  let distance = 3;
  for (const [px, py] of framed) {
    for (const pz of [0, CONTENT_HEIGHT]) {
      const [x, y, z] = [px - target[0], py - target[1], pz - target[2]];
      const right = Math.abs(x * cosA + y * sinA);
      const up = Math.abs((y * cosA - x * sinA) * sinP + z * cosP);
      const nearer = (x * sinA - y * cosA) * cosP + z * sinP;
      distance = Math.max(distance, nearer + right / TAN_H, nearer + up / TAN_V);
    }
  }
  distance *= 1.06;
  return [target[0] + distance * cosP * sinA, target[1] - distance * cosP * cosA, target[2] + distance * sinP];
}

const corners = (box: BBox): Point[] => [
  [box.minX, box.minY],
  [box.maxX, box.minY],
  [box.maxX, box.maxY],
  [box.minX, box.maxY],
];

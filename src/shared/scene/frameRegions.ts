import type { BimModel, Point3 } from "../bim/model";
import { dot, type Point, round } from "../geometry/vector";
import type { Compass } from "./compass";
import { dirVector } from "./directions";
import { FRAME_ASPECT, frameU, fromCamera, horizontalBand, NEAR, type View } from "./frameProjection";

export { dirVector as dirVec } from "./directions";

/** The stretch of a picture's width that something fills. */
export interface FrameRegion {
  /** Whole percent from the left, within the picture. */
  u0: number;
  u1: number;
  /** The part of the projected width that lies in the picture, 0 to 1. */
  visible: number;
  words: string;
}

/** The region that an upright face fills, given by its outline in order; null when none of it is in the picture. */
export function regionOf(outline: readonly Point3[], camera: View, aspect: number): FrameRegion | null {
  const seen = inFrontOf(outline.map((p) => fromCamera(camera, p)));
  if (seen.length < 2) return null;
  const us = seen.map(([x, , depth]) => round(frameU(camera, x / depth, aspect), 1));
  const least = Math.min(...us);
  const most = Math.max(...us);
  const u0 = Math.max(0, least);
  const u1 = Math.min(100, most);
  if (u1 <= u0) return null;
  return {
    u0: round(u0, 0),
    u1: round(u1, 0),
    visible: round((u1 - u0) / Math.max(1, most - least), 2),
    words: regionWords(u0, u1),
  };
}

/** The part of an outline ahead of the camera. The walls beside an interior camera begin behind it. */
function inFrontOf(outline: readonly Point3[]): Point3[] {
  const kept: Point3[] = [];
  outline.forEach((p, i) => {
    const next = outline[(i + 1) % outline.length];
    if (p[2] >= NEAR) kept.push(p);
    if (p[2] >= NEAR !== next[2] >= NEAR) {
      const t = (NEAR - p[2]) / (next[2] - p[2]);
      kept.push([p[0] + (next[0] - p[0]) * t, p[1] + (next[1] - p[1]) * t, NEAR]);
    }
  });
  return kept;
}

function regionWords(u0: number, u1: number): string {
  const band = horizontalBand((u0 + u1) / 2);
  if (u1 - u0 > 85) return "almost the whole width of the frame";
  if (u1 - u0 > 55) return `most of the frame (${band} and around)`;
  return `the ${band} (${round(u0, 0)}–${round(u1, 0)} % from the left)`;
}

/** Where a facade stands in the picture: the side of the plan's box that faces the compass direction most. */
export function facadeRegion(
  camera: View,
  bim: BimModel,
  facade: Compass,
  northAngleDeg: number,
  aspect = FRAME_ASPECT,
): FrameRegion | null {
  const { minX, minY, maxX, maxY } = bim.bbox;
  const sides: { outwards: Point; ends: [Point, Point] }[] = [
    {
      outwards: [0, 1],
      ends: [
        [minX, maxY],
        [maxX, maxY],
      ],
    },
    {
      outwards: [1, 0],
      ends: [
        [maxX, minY],
        [maxX, maxY],
      ],
    },
    {
      outwards: [0, -1],
      ends: [
        [minX, minY],
        [maxX, minY],
      ],
    },
    {
      outwards: [-1, 0],
      ends: [
        [minX, minY],
        [minX, maxY],
      ],
    },
  ];
  const wanted = dirVector(facade, northAngleDeg);
  const facing = sides.reduce((best, side) => (dot(side.outwards, wanted) > dot(best.outwards, wanted) ? side : best));
  const bottom = bim.bbox3.min[2];
  return wallRegion(camera, facing.ends, bottom, bim.bbox3.max[2] - bottom, aspect);
}

export function wallRegion(
  camera: View,
  [a, b]: readonly [Point, Point],
  floor: number,
  height: number,
  aspect = FRAME_ASPECT,
): FrameRegion | null {
  const top = floor + height;
  return regionOf(
    [
      [...a, floor],
      [...b, floor],
      [...b, top],
      [...a, top],
    ],
    camera,
    aspect,
  );
}

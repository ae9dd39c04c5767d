/*
 * Turns the settings of a film into one camera view per frame, either along the chosen cameras or
 * on a circle around the building, and foretells how many frames there will be and how long they
 * take. The views and the frame count branch on the same mode and draw on the same camera filter
 * and path options, so change these in one place for both. No state is kept: each result follows
 * from the arguments.
 */
import type { BimModel, Point3 } from "../../../shared/bim/model";
import { bboxCenter, bboxSize } from "../../../shared/geometry/box";
import type { Camera } from "../../../shared/scene/camera";
import { projectToCamera, type View } from "../../../shared/scene/frameProjection";
import { type CameraPathOptions, cameraPath, cameraPathLength, orbitPath } from "./cameraPaths";
import { freeFlight } from "./freeFlight";

export const VRES = [
  { label: "1280 × 720", width: 1280, height: 720 },
  { label: "1920 × 1080", width: 1920, height: 1080 },
  { label: "1080 × 1920 (κατακόρυφο)", width: 1080, height: 1920 },
] as const;

export interface WalkthroughSettings {
  /**
   * Decides which fields count: an orbit reads `orbitSeconds`, `fps` and `resolution`, a flight
   * the selection, `secondsPerLeg`, `hold`, `loop` and `fps`.
   */
  mode: "cameras" | "orbit";
  /** Camera ids in the order of the flight. */
  selected: readonly string[];
  secondsPerLeg: number;
  /** Seconds. */
  hold: number;
  loop: boolean;
  orbitSeconds: number;
  /** Index in `VRES`. */
  resolution: number;
  fps: number;
  quality: "realtime" | "pathtrace";
  /** Of each path-traced frame. */
  samples: number;
}

export const startSettings = (cameras: readonly Camera[]): WalkthroughSettings => ({
  mode: "cameras",
  selected: cameras.filter(({ type }) => type !== "aerial").map(({ id }) => id),
  secondsPerLeg: 4,
  hold: 0.8,
  loop: false,
  orbitSeconds: 12,
  resolution: 0,
  fps: 30,
  quality: "realtime",
  samples: 32,
});

/** One view for each frame. */
export function walkthroughViews(
  settings: WalkthroughSettings,
  cameras: readonly Camera[],
  bim: Pick<BimModel, "bbox" | "bbox3" | "walls" | "slabs">,
): View[] {
  if (settings.mode === "cameras") {
    return cameraPath(chosenCameras(settings, cameras), pathOptions(settings), freeFlight(bim));
  }
  return orbitRound(bim, settings);
}

/** Degrees. */
const ORBIT_FOV = 42;

function orbitRound({ bbox, bbox3 }: Pick<BimModel, "bbox" | "bbox3">, settings: WalkthroughSettings): View[] {
  const { orbitSeconds, fps, resolution } = settings;
  const [x, y] = bboxCenter(bbox);
  const top = bbox3.max[2];
  // `top` is measured from zero, not from the bottom of the box, because the orbit's foot starts
  // at zero too. A box of 10 by 8 with its top at 6 gives a span of 10, a height of 4.5 and a
  // first radius of 13.5.
  const span = Math.max(...bboxSize(bbox), top);
  const height = Math.max(3, 0.45 * span);
  const aspect = VRES[resolution].width / VRES[resolution].height;
  const corners = [bbox.minX, bbox.maxX].flatMap((cx) =>
    [bbox.minY, bbox.maxY].flatMap((cy) => [0, top].map((cz): Point3 => [cx, cy, cz])),
  );
  // Tries 24 views around the circle instead of every frame, each against all eight corners. The
  // aspect matters: an upright picture is narrower and may need a larger radius.
  const holdsAll = (foot: number, radius: number) =>
    orbitPath([x, y, foot], radius, height, 1, 24, ORBIT_FOV).every((view) =>
      corners.every((corner) => projectToCamera(view, corner, aspect).inFrame),
    );
  let [foot, radius] = [0, 1.35 * span];
  if (!holdsAll(foot, radius)) {
    // The view looks a quarter of its own height above the foot: that is half the building's now.
    foot = top / 2 - height / 4;
    // Grows by 5% a step. The bound ends the search even if some corner never comes into the
    // frame, and at once for a span of zero.
    while (!holdsAll(foot, radius) && radius < 10 * span) radius *= 1.05;
  }
  return orbitPath([x, y, foot], radius, height, orbitSeconds, fps, ORBIT_FOV);
}

export function frameCount(settings: WalkthroughSettings, cameras: readonly Camera[]): number {
  if (settings.mode === "orbit") return Math.round(settings.orbitSeconds * settings.fps);
  return cameraPathLength(chosenCameras(settings, cameras).length, pathOptions(settings));
}

/** Those of the selection that the scene still has. */
export const chosenCameras = ({ selected }: WalkthroughSettings, cameras: readonly Camera[]): Camera[] =>
  selected.flatMap((id) => cameras.find((camera) => camera.id === id) ?? []);

const pathOptions = ({ secondsPerLeg, hold, loop, fps }: WalkthroughSettings): CameraPathOptions => ({
  ...{ secondsPerLeg, loop, fps },
  holdSeconds: hold,
  easing: 0.8,
});

const SECONDS_PER_SAMPLE = 0.05;
const SECONDS_PER_FRAME = 0.03;

/** How long the frames will take on a common graphics card. */
export function estimateText({ quality, samples }: WalkthroughSettings, frames: number): string {
  // 360 frames of 32 samples make 576 s, told as "10 min"; in realtime they make 10.8 s, told as
  // "11 s".
  const seconds = frames * (quality === "pathtrace" ? samples * SECONDS_PER_SAMPLE : SECONDS_PER_FRAME);
  return seconds < 60 ? `${Math.max(1, Math.round(seconds))} s` : `${(seconds / 60).toFixed()} min`;
}

/** Changes places with the camera before (-1) or after (1) it. */
export function moveCamera(selected: readonly string[], id: string, step: 1 | -1): string[] {
  const order = [...selected];
  const from = order.indexOf(id);
  const to = from + step;
  // At either end there is no neighbour to change with, so the copy keeps its order.
  if (to >= 0 && to < order.length) [order[from], order[to]] = [order[to], order[from]];
  return order;
}

import type { Point3 } from "../../../shared/bim/model";
import type { View } from "../../../shared/scene/frameProjection";

// Paths in drawing space, one view for each frame of the film.

/** Once round a building. The last view stands a step short of the first, so that the film can run on from its end. */
export function orbitPath(
  [x, y, z]: Readonly<Point3>,
  radius: number,
  height: number,
  seconds: number,
  fps: number,
  fov = 45,
  startDeg = -135,
): View[] {
  const count = Math.max(2, Math.round(seconds * fps));
  return Array.from({ length: count }, (_, i) => {
    const angle = ((startDeg + (360 * i) / count) * Math.PI) / 180;
    return {
      position: [x + radius * Math.cos(angle), y + radius * Math.sin(angle), z + height],
      target: [x, y, z + 0.25 * height],
      fov,
    };
  });
}

export interface CameraPathOptions {
  secondsPerLeg: number;
  /** How long the view rests at each camera. */
  holdSeconds: number;
  fps: number;
  /** Goes on from the last camera to a step before the first. */
  loop: boolean;
  /** 0 moves evenly, 1 starts and stops gently. */
  easing: number;
}

/** Whether nothing stands between two places. */
export type IsFree = (from: Point3, to: Point3) => boolean;

/** A flight through the cameras. One alone is shown for as long as a leg would take. */
export function cameraPath(cameras: readonly View[], options: CameraPathOptions, isFree: IsFree = () => true): View[] {
  const { rest, leg, legs } = frameCounts(cameras.length, options);
  return cameras.flatMap((camera, index) => {
    const resting = Array.from({ length: rest }, () => camera);
    if (index >= legs) return resting;
    const between = legBetween(cameras, index, options.loop, isFree);
    const moving = Array.from({ length: leg }, (_, i) => between(ease((i + 1) / (leg + 1), options.easing)));
    return [...resting, ...moving];
  });
}

/** How many views the path through so many cameras has. */
export function cameraPathLength(cameras: number, options: CameraPathOptions): number {
  const { rest, leg, legs } = frameCounts(cameras, options);
  return cameras * rest + legs * leg;
}

/** Every camera is seen for one frame at least. */
function frameCounts(cameras: number, { secondsPerLeg, holdSeconds, fps, loop }: CameraPathOptions) {
  return {
    rest: Math.max(1, Math.round(holdSeconds * fps)),
    leg: Math.max(0, Math.round(secondsPerLeg * fps)),
    legs: loop || cameras === 1 ? cameras : Math.max(0, cameras - 1),
  };
}

/** The view at any time from 0, at this camera, to 1, at the next one. */
function legBetween(cameras: readonly View[], index: number, loop: boolean, isFree: IsFree): (time: number) => View {
  const at = (i: number) => (loop ? cameras.at(i % cameras.length) : cameras[i]);
  const from = cameras[index];
  const to = at(index + 1) ?? from;
  if (from === to) return () => from;
  if (!isFree(from.position, to.position)) return cutBetween(from, to);
  // A neighbour beyond a cut has no part in the flight.
  const reached = (neighbour: View | undefined, end: View) =>
    neighbour && isFree(neighbour.position, end.position) ? neighbour.position : undefined;
  const curveBy = (before: Point3 | undefined, after: Point3 | undefined) => {
    const first = approach(from.position, before, to.position);
    const last = approach(to.position, after, from.position);
    return (time: number) => crV(first, from.position, to.position, last, time);
  };
  const curve = curveBy(reached(at(index - 1), from), reached(at(index + 2), to));
  const places = Array.from({ length: 17 }, (_, i) => curve(i / 16));
  const isClear = places.every((place, i) => i === 0 || isFree(places[i - 1], place));
  const position = isClear ? curve : curveBy(undefined, undefined);
  return (time) => {
    const place = position(time);
    return { position: place, target: lookBetween(from, to, time, place), fov: from.fov + (to.fov - from.fov) * time };
  };
}

/** Degrees by which a view turns on before a cut, and comes turning in after it. */
const TURN_AT_CUT = 12;

/** Cameras that don't see each other: the film would fly through walls. It cuts in the middle of a slow turn. */
const cutBetween = (from: View, to: View) => (time: number) =>
  time < 0.5 ? turned(from, 2 * time * TURN_AT_CUT) : turned(to, (2 * time - 2) * TURN_AT_CUT);

function turned(view: View, degrees: number): View {
  const { heading, ...look } = lookOf(view);
  return { ...view, target: lookingFrom(view.position, { ...look, heading: heading - (degrees * Math.PI) / 180 }) };
}

/** Where a view looks: to the left of the drawing's x and up, radians, and how far off its target is. */
interface Look {
  heading: number;
  rise: number;
  distance: number;
}

function lookOf({ position, target }: View): Look {
  const [x, y, z] = target.map((value, axis) => value - position[axis]);
  const level = Math.hypot(x, y);
  return { heading: Math.atan2(y, x), rise: Math.atan2(z, level), distance: Math.hypot(level, z) };
}

const lookingFrom = ([x, y, z]: Point3, { heading, rise, distance }: Look): Point3 => [
  x + distance * Math.cos(rise) * Math.cos(heading),
  y + distance * Math.cos(rise) * Math.sin(heading),
  z + distance * Math.sin(rise),
];

/** Turns evenly and the short way. A target that moved by itself could pass close by the eye and whirl it round. */
function lookBetween(from: View, to: View, time: number, position: Point3): Point3 {
  const [a, b] = [lookOf(from), lookOf(to)];
  const turn = Math.atan2(Math.sin(b.heading - a.heading), Math.cos(b.heading - a.heading));
  return lookingFrom(position, {
    heading: a.heading + turn * time,
    rise: a.rise + (b.rise - a.rise) * time,
    distance: a.distance + (b.distance - a.distance) * time,
  });
}

/**
 * The point from which the curve comes to the end of a leg, or goes on to from there: in the direction of the
 * neighbour, but as far off as the leg is long. A short leg after a long one would swing out otherwise. Where the path
 * begins or ends it is straight.
 */
function approach(end: Point3, neighbour: Point3 | undefined, otherEnd: Point3): Point3 {
  const distance = neighbour ? distanceOf(end, neighbour) : 0;
  if (!neighbour || distance === 0) return between(end, otherEnd, -1);
  return between(end, neighbour, distanceOf(end, otherEnd) / distance);
}

const distanceOf = (a: Point3, b: Point3) => Math.hypot(a[0] - b[0], a[1] - b[1], a[2] - b[2]);

const between = (a: Point3, b: Point3, t: number): Point3 => [
  a[0] + (b[0] - a[0]) * t,
  a[1] + (b[1] - a[1]) * t,
  a[2] + (b[2] - a[2]) * t,
];

/** The uniform Catmull-Rom spline from p1, at 0, to p2, at 1. */
export const cr = (p0: number, p1: number, p2: number, p3: number, t: number): number =>
  0.5 * (2 * p1 + (p2 - p0) * t + (2 * p0 - 5 * p1 + 4 * p2 - p3) * t ** 2 + (3 * p1 - p0 - 3 * p2 + p3) * t ** 3);

export const crV = (p0: Point3, p1: Point3, p2: Point3, p3: Point3, t: number): Point3 => [
  cr(p0[0], p1[0], p2[0], p3[0], t),
  cr(p0[1], p1[1], p2[1], p3[1], t),
  cr(p0[2], p1[2], p2[2], p3[2], t),
];

/** From even to gentle at both ends, by its strength. */
export const ease = (t: number, strength: number): number => t + (t * t * (3 - 2 * t) - t) * strength;

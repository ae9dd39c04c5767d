import { expect, test } from "vitest";
import type { Point3, Slab, Wall } from "../../../shared/bim/model";
import { points } from "../../../shared/fixtures/points";
import type { View } from "../../../shared/scene/frameProjection";
import { type CameraPathOptions, cameraPath, cameraPathLength, orbitPath } from "./cameraPaths";
import { freeFlight } from "./freeFlight";

const view = (...position: Point3): View => ({ position, target: [0, 0, 1], fov: 40 });
const OPTIONS: CameraPathOptions = { secondsPerLeg: 2, holdSeconds: 0.5, fps: 10, loop: false, easing: 0.8 };

const xs = (views: readonly View[]) => views.map(({ position }) => position[0]);
const stepsOf = (views: readonly View[]) =>
  views.slice(1).map(({ position }, i) => Math.hypot(...position.map((v, axis) => v - views[i].position[axis])));

test("an orbit goes once round the building and ends a step before it began", () => {
  const orbit = orbitPath([4, 2, 0], 10, 6, 12, 30);
  expect(orbit).toHaveLength(360);
  const degrees = orbit.map(({ position: [x, y] }) => (Math.atan2(y - 2, x - 4) * 180) / Math.PI);
  expect(degrees[0]).toBeCloseTo(-135);
  expect(degrees[1]).toBeCloseTo(-134);
  expect(degrees[359]).toBeCloseTo(-136);
  expect(orbit[0]).toMatchObject({ target: [4, 2, 1.5], fov: 45 });
  expect(orbitPath([0, 0, 0], 10, 6, 0, 30)).toHaveLength(2);
});

test("a flight rests at every camera and moves straight and gently between two", () => {
  const path = cameraPath([view(0, 0, 2), { ...view(21, 0, 2), fov: 61 }], OPTIONS);
  expect(path).toHaveLength(5 + 20 + 5);
  expect(xs(path.slice(0, 5))).toEqual([0, 0, 0, 0, 0]);
  expect(xs(path.slice(-5))).toEqual([21, 21, 21, 21, 21]);
  const moving = path.slice(4, 26);
  const steps = stepsOf(moving);
  expect(Math.min(...steps)).toBeGreaterThan(0);
  expect(steps[10]).toBeGreaterThan(2 * steps[0]);
  for (const { position, fov } of moving) {
    expect(position.slice(1)).toEqual([0, 2]);
    expect(fov - 40).toBeCloseTo(position[0]);
  }
});

test("a short leg after a long one doesn't swing out", () => {
  const path = cameraPath([view(-50, 0, 2), view(0, 0, 2), view(0, 2, 2)], OPTIONS);
  expect(Math.max(...xs(path))).toBeLessThan(0.5);
  // No corner either: the direction in which the path comes is the one in which it goes on.
  const [before, at, after] = [path[24], path[25], path[30]].map(({ position }) => position);
  expect(at).toEqual([0, 0, 2]);
  const heading = (from: Point3, to: Point3) => Math.atan2(to[1] - from[1], to[0] - from[0]);
  expect(heading(at, after)).toBeCloseTo(heading(before, at), 0);
});

test("two cameras with a wall between them are cut, in a slow turn, and no target passes the eye on the way", () => {
  const wall = { start: [10, -5], end: [10, 5], elevation: 0, height: 3 } as Wall;
  const isFree = freeFlight({ walls: [wall], slabs: [] });
  const path = cameraPath([view(5, 0, 2), view(15, 0, 2), view(15, 4, 2)], OPTIONS, isFree);
  expect(path).toHaveLength(cameraPathLength(3, OPTIONS));
  expect(new Set(xs(path))).toEqual(new Set([5, 15]));
  const headings = path.map(({ position: [x, y], target }) => Math.atan2(target[1] - y, target[0] - x));
  const turns = headings.slice(1).map((heading, i) => Math.abs(Math.sin(heading - headings[i])));
  // The cut itself is one of them.
  expect(turns.filter((turn) => turn > 0.1)).toHaveLength(1);

  expect(isFree([5, 0, 4], [15, 0, 4])).toBe(true);
  const floor = { kind: "floor", elevation: 3, polygon: [points("0 0, 9 0, 9 9, 0 9")] } as unknown as Slab;
  expect(freeFlight({ walls: [], slabs: [floor] })([5, 5, 1.6], [5, 5, 4.6])).toBe(false);
});

test("a loop comes back to a step before its first camera", () => {
  const cameras = [view(10, 0, 2), view(0, 10, 2), view(-10, 0, 2), view(0, -10, 2)];
  const path = cameraPath(cameras, { ...OPTIONS, loop: true });
  const steps = stepsOf([...path, path[0]]);
  expect(path.at(-1)).not.toEqual(path[0]);
  // Four equal legs: the one that closes the circle is like the others.
  expect(steps.slice(-21)).toEqual(steps.slice(4, 25).map((step) => expect.closeTo(step, 6)));
});

test.each([
  [0, false],
  [1, false],
  [1, true],
  [3, false],
  [3, true],
])("the number of frames is known without the path: %i cameras, loop %s", (count, loop) => {
  const cameras = Array.from({ length: count }, (_, i) => view(i, i * i, 2));
  for (const holdSeconds of [0, 0.33]) {
    const options = { ...OPTIONS, holdSeconds, loop };
    expect(cameraPathLength(count, options)).toBe(cameraPath(cameras, options).length);
  }
});

test("one camera alone is shown for as long as a leg takes, cameras at one place make no path of nowhere", () => {
  const still = cameraPath([view(3, 4, 2)], OPTIONS);
  expect(still).toHaveLength(25);
  expect(new Set(still.map((one) => JSON.stringify(one))).size).toBe(1);
  const twice = cameraPath([view(3, 4, 2), view(3, 4, 2), view(5, 4, 2)], OPTIONS);
  expect(twice.flatMap(({ position }) => position).every(Number.isFinite)).toBe(true);
});

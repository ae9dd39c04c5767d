import { expect, test } from "vitest";
import type { Camera } from "../../../shared/scene/camera";
import { projectToCamera } from "../../../shared/scene/frameProjection";
import { estimateText, frameCount, moveCamera, startSettings, VRES, walkthroughViews } from "./walkthrough";

const camera = (id: string, type: Camera["type"], x: number): Camera => ({
  ...{ id, type, name: id, fov: 50 },
  position: [x, -10, 1.6],
  target: [0, 0, 1.5],
});
const CAMERAS = [camera("a", "exterior", 1), camera("sky", "aerial", 2), camera("b", "interior", 3)];
const HOUSE = {
  ...{ walls: [], slabs: [] },
  bbox: { minX: 2, minY: 0, maxX: 12, maxY: 6 },
  bbox3: { min: [2, 0, 0], max: [12, 6, 7] },
} as unknown as Parameters<typeof walkthroughViews>[2];

test("the flight goes through the chosen cameras in the user's order, without those that are gone", () => {
  const start = startSettings(CAMERAS);
  expect(start.selected).toEqual(["a", "b"]);
  const settings = { ...start, selected: ["gone", ...moveCamera(start.selected, "b", -1)] };
  const views = walkthroughViews(settings, CAMERAS, HOUSE);
  expect([views[0].position[0], views.at(-1)?.position[0]]).toEqual([3, 1]);
  expect(frameCount(settings, CAMERAS)).toBe(views.length);
  expect(moveCamera(["a", "b"], "a", -1)).toEqual(["a", "b"]);
  expect(moveCamera(["a", "b"], "b", 1)).toEqual(["a", "b"]);
});

test("an orbit goes round a low house at eye level, and steps back until it holds the ridge of a high one", () => {
  const settings = { ...startSettings(CAMERAS), mode: "orbit" as const };
  const low = { ...HOUSE, bbox3: { min: HOUSE.bbox3.min, max: [12, 6, 3.3] as [number, number, number] } };
  const views = walkthroughViews(settings, CAMERAS, low);
  expect(views).toHaveLength(360);
  expect(frameCount({ ...settings, orbitSeconds: 0 }, CAMERAS)).toBe(0);
  const [x, y, z] = views[0].position;
  expect(Math.hypot(x - 7, y - 3)).toBeCloseTo(13.5);
  expect([z, views[0].target, views[0].fov]).toEqual([4.5, [7, 3, 1.125], 42]);

  for (const resolution of [0, 2]) {
    const { width, height } = VRES[resolution];
    for (const view of walkthroughViews({ ...settings, resolution }, CAMERAS, HOUSE)) {
      expect(view.target).toEqual([7, 3, 3.5]);
      expect(projectToCamera(view, [7, 3, 7], width / height).inFrame).toBe(true);
      expect(projectToCamera(view, [12, 6, 0], width / height).inFrame).toBe(true);
    }
  }
});

test.each([
  ["realtime", 1, "1 s"],
  ["realtime", 1500, "45 s"],
  ["realtime", 3000, "2 min"],
  ["pathtrace", 360, "10 min"],
] as const)("how long %s rendering of %i frames takes: %s", (quality, frames, text) => {
  expect(estimateText({ ...startSettings([]), quality }, frames)).toBe(text);
});

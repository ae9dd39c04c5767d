import { expect, it } from "vitest";
import type { BimModel } from "../bim/model";
import type { Camera } from "./camera";
import { defaultSceneSetup } from "./defaultSetup";
import { house, params, room, terrain } from "./fixtures/house";
import { lowerCameras, onNewGround, refreshCameras } from "./refreshCameras";

const own: Camera = {
  id: "cam-lk3x",
  name: "Δική μου",
  type: "exterior",
  position: [6, -12, 2],
  target: [6, 4, 2],
  fov: 40,
};

const ids = (cameras: readonly Camera[]) => cameras.map((camera) => camera.id);

it("makes the rooms' cameras anew and keeps the user's and the moved outside views", () => {
  const setup = defaultSceneSetup(house(), params);
  const moved = { ...setup.cameras[0], fov: 33 };
  const before = { ...setup, cameras: [moved, ...setup.cameras.slice(1), own], activeCameraId: "int-5" };
  const smaller: BimModel = { ...house(), spaces: [room("S0-0", 0, "Στούντιο", "0 0, 12 0, 12 8, 0 8")] };

  const after = refreshCameras(before, smaller);
  expect(ids(after.cameras)).toEqual(["ext-0", "ext-1", "ext-2", "ext-3", "aerial", "cam-lk3x", "int-0"]);
  expect(after.cameras[0]).toBe(moved);
  expect(after.cameras.at(-1)?.room).toBe("Στούντιο");
  expect(after.activeCameraId).toBe("ext-0");
});

it("lifts the outside views onto ground that is surveyed later, but for those that the user has moved", () => {
  const [setup, last] = [defaultSceneSetup(house(), params), house()];
  const moved: Camera = { ...setup.cameras[0], position: [-9, -9, 2] };
  const before = { ...setup, cameras: [moved, ...setup.cameras.slice(1)] };
  const hill: BimModel = { ...last, site: terrain(() => 3) };
  const after = onNewGround(before, last, hill);
  expect(after.cameras.slice(0, 4).map(({ position }) => position[2])).toEqual([2, 4.7, 4.7, 4.7]);
  expect(onNewGround(after, hill, hill)).toBe(after);
});

it("makes all views of a 3D plan anew", () => {
  const plan: BimModel = { ...house(), plan3d: { wallHeight: 1.1 } };
  const setup = defaultSceneSetup(plan, params);
  const before = { ...setup, cameras: [own, ...setup.cameras], activeCameraId: own.id };
  const after = refreshCameras(before, plan);
  expect(ids(after.cameras)).toEqual(["plan-front", "plan-left", "plan-right", "plan-top", own.id]);
  expect(after.activeCameraId).toBe(own.id);

  const near: Camera = { ...after.cameras[3], position: [6, 4, 5], isOwn: true };
  const composed = { ...after, cameras: [...after.cameras.slice(0, 3), near] };
  expect(refreshCameras(composed, plan).cameras).toEqual([...after.cameras.slice(0, 3), near]);
});

it("lowers cameras with their model", () => {
  const setup = { ...defaultSceneSetup(house(), params), cameras: [own] };
  expect(lowerCameras(setup, 0.5).cameras[0]).toMatchObject({ position: [6, -12, 1.5], target: [6, 4, 1.5] });
  expect(lowerCameras(setup, 1e-9)).toBe(setup);
});

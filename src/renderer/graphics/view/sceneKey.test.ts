/*
 * Checks which edits change the scene's key, and so call for a new scene, and which cameras yield
 * a pose to compare. Both tests start from the default setup of one sample house.
 */
import { expect, it } from "vitest";
import { defaultParams } from "../../../shared/bim/params";
import { defaultSceneSetup } from "../../../shared/scene/defaultSetup";
import { house } from "../../../shared/scene/fixtures/house";
import type { SceneSetup } from "../../../shared/scene/setup";
import { planPose, sceneKey } from "./sceneKey";

const params = defaultParams();
const setup = defaultSceneSetup(house(), params);
const keyOf = (patch: Partial<SceneSetup>) => sceneKey({ ...setup, ...patch }, params, [], null);

it.each<[string, Partial<SceneSetup>, boolean]>([
  ["a preset, which decides the facade's details", { presetId: "cycladic" }, true],
  ["a material", { materials: { ...setup.materials, floor: setup.materials.ceiling } }, true],
  ["the exposure", { exposure: 2 }, false],
  ["a camera", { cameras: [], activeCameraId: "" }, false],
  ["the quality of the view", { realtime: { quality: "ultra" } }, false],
])("%s makes a new scene: %o → %s", (_, patch, isNew) => {
  // Compared with the key of an empty patch, so only the patched field can make the difference.
  expect(keyOf(patch) !== keyOf({})).toBe(isNew);
});

it("follows only the cameras of a plan", () => {
  const [camera] = setup.cameras;
  // Outside a plan the pose is an empty string, whatever the field of view.
  expect(planPose({ ...camera, fov: 30 })).toBe(planPose(camera));
  expect(planPose({ ...camera, id: "plan-top", fov: 30 })).not.toBe(planPose({ ...camera, id: "plan-top" }));
});

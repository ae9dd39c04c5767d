/*
 * Tries the camera actions on the real store, with the model house and its default cameras. One
 * view stands in the kitchen and one outside, so that each action is seen with a room and without
 * one. Cameras are looked up anew after each action, because an edit puts new objects into the
 * store.
 */
import { beforeEach, expect, it } from "vitest";
import { defaultSceneSetup } from "../../shared/scene/defaultSetup";
import { house, params } from "../../shared/scene/fixtures/house";
import type { View } from "../../shared/scene/frameProjection";
import type { SceneSetup } from "../../shared/scene/setup";
import { open } from "../store/fixtures/opened";
import { store } from "../store/store";
import { addCameraFromView, moveActiveCamera, removeCamera } from "./cameraActions";

const scene = () => store().project.scene as SceneSetup;
const KITCHEN: View = { position: [8, 6, 1.6], target: [11, 6, 1.4], fov: 60 };
const GARDEN: View = { position: [6, -20, 1.7], target: [6, 4, 2], fov: 40 };

beforeEach(() => open({ bim: house(), scene: defaultSceneSetup(house(), params) }));

it("names a new camera by what it shows", () => {
  const count = scene().cameras.length;
  addCameraFromView(KITCHEN);
  // The default setup has one camera in this room already, hence the ordinal 2.
  expect(scene().cameras.at(-1)).toMatchObject({
    name: "Εσωτερική: Κουζίνα (2)",
    type: "interior",
    room: "Κουζίνα",
    fov: 60,
  });
  expect(scene().activeCameraId).toBe(scene().cameras.at(-1)?.id);
  expect(store().ui.toast).toBe("Νέα εσωτερική κάμερα στον χώρο «Κουζίνα» (μέσα στον χώρο «Κουζίνα»).");
  addCameraFromView(GARDEN);
  // The kitchen camera has raised the number to count + 1, and a camera without a room is named by
  // the number before it plus one.
  expect(scene().cameras.at(-1)).toMatchObject({ name: `Κάμερα ${count + 2}`, type: "exterior" });
});

it("takes the room along when a camera moves", () => {
  const living = scene().cameras.find(({ room }) => room === "ΣΑΛΟΝΙ")!;
  store().patchScene({ activeCameraId: living.id });
  const moved = () => scene().cameras.find(({ id }) => id === living.id);
  moveActiveCamera(KITCHEN);
  expect(moved()).toMatchObject({ ...KITCHEN, type: "interior", room: "Κουζίνα" });
  moveActiveCamera(GARDEN);
  // The room has to be overwritten with undefined; a change that merely left it out would keep the
  // kitchen.
  expect(moved()).toMatchObject({ type: "exterior", room: undefined });
});

it("hands over to the first camera when the active one goes", () => {
  const [first, second, ...others] = scene().cameras;
  // The first camera is the active one at the start, so the next in the list takes over.
  removeCamera(first.id);
  expect(scene().activeCameraId).toBe(second.id);
  for (const { id } of [second, ...others]) removeCamera(id);
  // With no camera left the active id is an empty string, not the id of one that is gone.
  expect(scene()).toMatchObject({ cameras: [], activeCameraId: "" });
});

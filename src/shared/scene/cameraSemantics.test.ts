/*
 * Checks how a camera is judged from its place and gaze, when that judgement overrides the stored
 * type, and which room the camera is tied to. Poses in the fixture house go through the classifier
 * first, then through the functions that build on it. The tables pin the confidence and the `how`
 * value, because these tell which branch gave the answer.
 */
import { describe, expect, it } from "vitest";
import type { BimModel, Point3 } from "../bim/model";
import type { Camera } from "./camera";
import { classifyCamera, effectiveCamera, normalizeCameras, resolveRoom } from "./cameraSemantics";
import { defaultSceneSetup } from "./defaultSetup";
import { house, params, room } from "./fixtures/house";

const camera = (position: Point3, target: Point3, more: Partial<Camera> = {}): Camera => ({
  id: "cam-1",
  name: "Όψη",
  type: "exterior",
  position,
  target,
  fov: 50,
  ...more,
});

// The WC opens a gap of 20 cm to the living room: a thick wall.
const thickWall: BimModel = (() => {
  // The camera at x 7.1 stands in this gap: in no room, but on the floor slab and within
  // `ROOM_REACH` of one.
  const bim = house();
  return {
    ...bim,
    spaces: bim.spaces.map((one) =>
      one.name === "WC" ? room("S0-2", 0, "WC", "7.2 0, 8.2 0, 8.2 1.6, 7.2 1.6") : one,
    ),
  };
})();
/**
 * With neither slabs nor rooms, the plan's bounding box is all that can tell inside from outside.
 */
const noSlabs: BimModel = { ...house(), slabs: [], spaces: [] };

describe("what a camera shows", () => {
  // Each row ends in a different branch, apart from the two in a room, which differ by storey. The
  // two over the roof share one position: a level gaze has a pitch of 0°, so it misses the −20°
  // that an aerial view needs. The camera before the door is 30 cm out, within the half metre that
  // doesn't yet count as outside.
  it.each<[string, BimModel, Point3, Point3, string, number]>([
    ["in a room", house(), [2, 2, 1.6], [5, 2, 1.4], "interior", 0.95],
    ["in a room upstairs", house(), [2, 2, 4.6], [5, 2, 4.4], "interior", 0.95],
    ["inside a thick wall", thickWall, [7.1, 1, 1.6], [2, 1, 1.4], "interior", 0.8],
    ["over the roof, looking down", house(), [6, 4, 26], [6, 5, 0], "aerial", 0.85],
    ["over the roof, looking level", house(), [6, 4, 26], [30, 4, 26], "exterior", 0.6],
    ["in a model without slabs", noSlabs, [6, 4, 1.6], [9, 4, 1.6], "interior", 0.6],
    ["in the street", house(), [6, -9, 1.7], [6, 4, 2], "exterior", 0.9],
    ["right before the door", house(), [6, -0.3, 1.7], [6, 4, 2], "exterior", 0.5],
  ])("%s", (_, bim, position, target, type, confidence) => {
    expect(classifyCamera({ position, target }, bim)).toMatchObject({ type, confidence });
  });

  it("corrects an unlocked type with a reason, and only where it is sure", () => {
    const inside = camera([2, 2, 1.6], [5, 2, 1.4]);
    expect(effectiveCamera(inside, house())).toMatchObject({
      corrected: true,
      cam: { type: "interior" },
      room: { space: { name: "ΣΑΛΟΝΙ" }, how: "position" },
    });
    // A lock keeps the stored type, yet the classification still says what the model shows.
    const locked = { ...inside, typeLocked: true };
    expect(effectiveCamera(locked, house())).toMatchObject({ corrected: false, classification: { type: "interior" } });
    // Judged interior, but with 0.6, which is below the 0.7 that a correction needs.
    expect(effectiveCamera(camera([6, 4, 1.6], [9, 4, 1.6]), noSlabs).cam.type).toBe("exterior");
  });

  it("reports each change and returns a consistent setup itself", () => {
    const setup = defaultSceneSetup(house(), params);
    expect(normalizeCameras(setup, house())).toEqual({ scene: setup, changes: [] });
    // The same object, not an equal copy, so a caller can tell by identity that nothing changed.
    expect(normalizeCameras(setup, house()).scene).toBe(setup);

    const wrong = { ...setup, cameras: [...setup.cameras, camera([2, 2, 1.6], [5, 2, 1.4])] };
    const { scene, changes } = normalizeCameras(wrong, house());
    expect(changes).toEqual(["«Όψη»: εξωτερική → εσωτερική (μέσα στον χώρο «ΣΑΛΟΝΙ»)"]);
    expect(scene.cameras[0]).toBe(setup.cameras[0]);
  });
});

describe("the room of a camera", () => {
  const outside: Point3 = [6, -9, 1.7];
  // The rows follow the order in which the clues are tried, and each later row gives the earlier
  // clues nothing to find. In the first two the camera stands in the living room, yet the room it
  // names wins. The target at y −20 lies in no room, which leaves the title.
  it.each<[string, Camera, string | undefined, string]>([
    ["is the one it names, in any case", camera([2, 2, 1.6], [5, 2, 1], { room: " κουζίνα " }), "Κουζίνα", "explicit"],
    ["may lie on another storey", camera([2, 2, 1.6], [5, 2, 1], { room: "Μπάνιο" }), "Μπάνιο", "explicit"],
    ["is where it stands", camera([9, 6, 1.6], [2, 6, 1]), "Κουζίνα", "position"],
    ["is the nearest for one in a doorway", camera([10, -0.4, 1.6], [10, 9, 1]), "Χωλ", "nearest"],
    ["is where it looks", camera(outside, [3, 3, 1]), "ΣΑΛΟΝΙ", "target"],
    ["is in its title", camera(outside, [3, -20, 1], { name: "Εσωτερική: Σαλονι" }), "ΣΑΛΟΝΙ", "name"],
    ["is not known", camera(outside, [3, -20, 1]), undefined, "none"],
  ])("%s", (_, cam, name, how) => {
    const found = resolveRoom(cam, house());
    expect(found.space?.name).toBe(name);
    expect(found.how).toBe(how);
  });

  it("prefers the camera's own storey among rooms of one name", () => {
    const bim = house();
    // The second kitchen is far from the camera and last in the list, so nothing but its storey
    // can make it win.
    const twice = { ...bim, spaces: [...bim.spaces, room("S1-4", 1, "Κουζίνα", "20 0, 23 0, 23 3, 20 3")] };
    const upstairs = camera([2, 2, 4.6], [5, 2, 4], { room: "Κουζίνα" });
    expect(resolveRoom(upstairs, twice)).toMatchObject({ space: { id: "S1-4" }, storey: 1 });
  });
});

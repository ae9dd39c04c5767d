/*
 * Checks what earlier images, references, rooms and project stages contribute to the context that
 * goes to the models. The cases put a project into the store, most often one around the same house
 * and six cameras, then ask a context function and compare ids or phrases. Those functions read
 * the store's project by default, so the project has to be opened or patched before the call.
 * Expectations about reference numbers rest on the sort order: an image of the camera's own
 * current view has score 1 and comes first.
 */
import { beforeEach, describe, expect, it } from "vitest";
import type { PromptPin } from "../../../shared/ai/images";
import type { BimModel } from "../../../shared/bim/model";
import { defaultParams } from "../../../shared/bim/params";
import type { AiImage, Project, ProjectReference } from "../../../shared/project/project";
import { emptyProject } from "../../../shared/project/projectRecord";
import type { Camera } from "../../../shared/scene/camera";
import { defaultSceneSetup } from "../../../shared/scene/defaultSetup";
import { house } from "../../../shared/scene/fixtures/house";
import { emptySurroundings } from "../../../shared/scene/surroundings";
import { open } from "../../store/fixtures/opened";
import { store } from "../../store/store";
import { looksOf } from "../images/styleSheet";
import { consistencyRefsFor } from "./consistencyReferences";
import { promptReferences } from "./promptReferences";
import { spatialFor } from "./spatialContext";
import { stageContext } from "./stageContext";
import { roomInfoFor } from "./viewInfo";

const camera = (id: string, position: Camera["position"], target: Camera["target"], more: Partial<Camera> = {}) => ({
  id,
  name: id,
  type: "interior" as const,
  position,
  target,
  fov: 60,
  ...more,
});

/**
 * The id doubles as the creation time, so image "4" is newer than image "3". Times are compared as
 * strings, so ids should stay at one digit: "10" would count as older than "9".
 */
const image = (id: string, cameraId: string, more: Partial<AiImage> = {}): AiImage => ({
  id,
  cameraId,
  createdAt: id,
  backend: "openai",
  prompt: "",
  negativePrompt: "",
  settings: {},
  dataUrl: `data:image/png;base64,${id}`,
  ...more,
});

/**
 * Renames spaces by their id in a copy of the model. A space that `names` doesn't list keeps its
 * name.
 */
const named = (bim: BimModel, names: Record<string, string>): BimModel => ({
  ...bim,
  spaces: bim.spaces.map((space) => ({ ...space, name: names[space.id] ?? space.name })),
});

/**
 * "front" and "back" look at the same point from opposite sides, and "street" stands where "front"
 * does but looks away from the house. "door" has to stay second, because a case below takes it by
 * its position in the list.
 */
const CAMERAS = [
  camera("sofa", [1, 1, 1.6], [6, 7, 1.6]),
  camera("door", [6, 1, 1.6], [1, 7, 1.6]),
  camera("upstairs", [1, 5.5, 4.6], [7, 7.5, 4.6]),
  camera("front", [6, -12, 2], [6, 4, 2]),
  camera("back", [6, 20, 2], [6, 4, 2]),
  camera("street", [6, -12, 2], [6, -30, 2]),
];

/**
 * `fields` is spread last, so a given field replaces the default one as a whole; a `scene` passed
 * here would lose these cameras.
 */
function openHouse(fields: Partial<Project> = {}, bim = house()): void {
  const params = defaultParams();
  open({ source: "ifc", params, bim, scene: { ...defaultSceneSetup(bim, params), cameras: CAMERAS }, ...fields });
}

// The store is shared by all cases, so a change such as switching `useConsistency` off must not
// reach the next one.
beforeEach(() => openHouse());

describe("the earlier images that a new one agrees with", () => {
  const ids = (cameraId: string) => consistencyRefsFor(cameraId).map(({ imageId }) => imageId);

  it("are the newest accepted one of each camera that shares something, its own first", () => {
    // "5" is excluded, "4" beats "3" as the newer image of one view, and "0" belongs to a camera
    // that doesn't exist. "1" shows the house from the front and shares too little with the sofa's
    // view. That leaves "4" and "2".
    const aiImages = [
      image("5", "sofa", { excluded: true }),
      image("4", "sofa"),
      image("3", "sofa"),
      image("2", "door"),
      image("1", "front"),
      image("0", "gone"),
    ];
    openHouse({ aiImages });
    expect(ids("sofa")).toEqual(["4", "2"]);
    expect(ids("back")).toEqual([]);
    store().setAi({ useConsistency: false });
    expect(ids("sofa")).toEqual([]);
  });

  it("show another view once their camera was moved", () => {
    // The second camera is "door". Its view is stored with an image of "sofa", as if the sofa
    // camera had once stood there.
    const [, { position, target, fov }] = CAMERAS;
    const pin = { text: "τζάκι", room: "ΣΑΛΟΝΙ", u: 40, v: 50 } as PromptPin;
    // One camera id with two views gives two entries, so the older "1" isn't replaced by the newer
    // "2". Only "1" counts as the same camera.
    const aiImages = [image("2", "sofa", { view: { position, target, fov }, pins: [pin] }), image("1", "sofa")];
    openHouse({ aiImages });
    const { priorImages, matching } = spatialFor("sofa") ?? {};
    expect(priorImages?.map(({ imageId, sameCamera }) => [imageId, sameCamera])).toEqual([
      ["1", true],
      ["2", undefined],
    ]);
    // The same picture taken by the door camera must give the same lines, which shows that places
    // are worked out from the stored view. The pin adds no line above, as the project has no note
    // that matches it.
    openHouse({ aiImages: [image("2", "door"), image("1", "sofa")] });
    expect(matching).toEqual(spatialFor("sofa")?.matching);
  });

  it("show no other room that has the same name on another storey", () => {
    // Both storeys get a room of the same name. If rooms were matched by name alone, the image
    // from upstairs would count for the sofa.
    const bim = named(house(), { "S0-0": "Χώρος 1", "S1-0": "Χώρος 1" });
    openHouse({ aiImages: [image("1", "upstairs")] }, bim);
    expect(ids("sofa")).toEqual([]);
  });

  it("rule no material that the house was given after them", () => {
    const { scene } = store().project;
    const looks = scene ? looksOf(scene) : [];
    // Only image "2" records the materials it was made with. Image "1" has no `looks`, so nothing
    // can be said about it even after the change.
    openHouse({ aiImages: [image("2", "sofa", { looks }), image("1", "door")] });
    // A function, as it has to read the store again after the material was patched.
    const told = () => spatialFor("sofa")?.matching?.filter((line) => line.includes("other materials"));
    expect(told()).toEqual([]);
    store().patchScene({ materials: { interiorWall: { name: "Τούβλο" } } });
    expect(told()).toEqual([expect.stringMatching(/after reference 1 was made — Interior walls: Τούβλο \([^;]*\)\. /)]);
  });

  it("have one number in all texts", () => {
    const pin = { text: "τζάκι", room: "ΣΑΛΟΝΙ", u: 40, v: 50, visible: true } as PromptPin;
    openHouse({ aiImages: [image("2", "sofa"), image("1", "door", { pins: [pin] })] });
    // The pin is matched to this note by text and room, so the position has to lie in the room
    // that the pin names.
    store().addAnnotation(0, [3, 7.5], "τζάκι");
    const { priorImages, matching = [] } = spatialFor("sofa") ?? {};
    expect(priorImages?.map(({ cameraName }) => cameraName)).toEqual(["sofa", "door"]);
    expect(matching[0]).toMatch(/^north wall \(window\): in consistency reference 2 it occupies .*; in the NEW view/);
    expect(matching.at(-1)).toMatch(/^«τζάκι» .*: at 40 % \/ 50 % in reference 2; in the NEW view it is at \d+ %/);
    // The sofa's own image takes number 1 but gets no lines about places, as it is the same view.
    // The door's image still has to be called 2, its place in `priorImages`.
    expect(matching.join()).not.toContain("reference 1");
  });
});

it("references go to images that can show what they are for", () => {
  const targets = ["all", "roof", "kitchen", "ΣΑΛΟΝΙ", "Κουζίνα", "πίσω από τον καναπέ"];
  const references = targets.map((target) => ({ id: target, kind: "image", label: target, target, enabled: true }));
  // "all" and free words pass for both cameras. "roof" needs a view from outside, a room's name
  // needs a camera in that room, and "kitchen" needs a room of that function. Without a camera
  // nothing is filtered, hence all six at the end.
  openHouse({ references: references as ProjectReference[] });
  const sent = (cameraId: string) => promptReferences(undefined, undefined, cameraId).map(({ target }) => target);
  expect(sent("sofa")).toEqual(["all", "ΣΑΛΟΝΙ", "πίσω από τον καναπέ"]);
  expect(sent("front")).toEqual(["all", "roof", "πίσω από τον καναπέ"]);
  expect(promptReferences()).toHaveLength(6);
});

describe("the room of a camera", () => {
  it("is told with its measures and its neighbours", () => {
    // The area agrees with the size: 7.0 × 8.0 = 56.
    expect(roomInfoFor("sofa")).toMatchObject({
      name: "ΣΑΛΟΝΙ",
      function: "living room",
      area: 56,
      size: "7.0 × 8.0 m",
      storeyName: "Ισόγειο",
      how: "η κάμερα βρίσκεται μέσα στον χώρο",
      otherRooms: ["Κουζίνα", "WC", "Χωλ"],
    });
  });

  it("is none where the camera plainly stands outside, unless the user says so", () => {
    expect(roomInfoFor("street")).toBeUndefined();
    store().setCameraSemantics("street", { type: "interior", room: "Αίθριο" });
    expect(roomInfoFor("street")).toMatchObject({ name: "Αίθριο", how: "δεν βρέθηκε χώρος" });
    // The room that the user named is no space of the model, so there is nothing to measure.
    expect(roomInfoFor("street")).not.toHaveProperty("area");
  });
});

describe("the context of the assistant", () => {
  it("holds the scene only from its stage on, and asks for surroundings where they are seen", () => {
    // Lists the stages whose context contains the text, in the order of this array.
    const tells = (start: string) =>
      (["bim", "scene", "render", "ai"] as const).filter((stage) => stageContext(stage).includes(start));
    expect(tells("Scene setup: ")).toEqual(["scene", "render", "ai"]);
    // "render" tells the scene but doesn't ask for surroundings. Once they are set, the question
    // is gone and all four stages tell them.
    expect(tells("SURROUNDINGS: not defined yet")).toEqual(["scene", "ai"]);
    store().setAi({ surroundings: { ...emptySurroundings(), neighbourhood: "Κηφισιά" } });
    expect(tells("SURROUNDINGS: not defined yet")).toEqual([]);
    expect(tells("edit with set_surroundings): Κηφισιά. ")).toHaveLength(4);
  });

  it("is made of what old projects hold too", () => {
    const folder = { files: [1, 2], approximate: true };
    // The prompt is 300 characters long so that the cut to 200 shows. The folder names no
    // drawings, which is told as "-".
    open({ ...emptyProject(), folder, aiImages: [image("1", "x", { prompt: "p".repeat(300) })] });
    expect(stageContext("export").split("\n")).toEqual([
      `AI images: 1 (latest prompt: ${"p".repeat(200)})`,
      "PROJECT FOLDER (2 files; drawings used: -) — part of the model was TRACED from PDF/image and is approximate.",
    ]);
  });
});

/*
 * Runs the AI stage's steps against a real store and studio, with the assistant, the image
 * generator and the 3D view mocked. Before each test a project with one earlier image is opened,
 * and a matching capture and a written prompt are put into the studio, so a plain `makeImage`
 * starts without asking for either. The tests then count the calls and look at what was sent and
 * what the project holds.
 */
import { beforeEach, describe, expect, it, vi } from "vitest";
import { defaultParams } from "../../../shared/bim/params";
import type { ClaudeSettings } from "../../../shared/channels/records";
import type { AiImage } from "../../../shared/project/project";
import { defaultSceneSetup } from "../../../shared/scene/defaultSetup";
import { house } from "../../../shared/scene/fixtures/house";
import { emptySurroundings, type SurroundingItem } from "../../../shared/scene/surroundings";
import { useAccount } from "../../account/account";
import { pressAi } from "../../account/runAiAction";
import type { Viewport3DHandle } from "../../graphics/view/viewport3DHandle";
import { open } from "../../store/fixtures/opened";
import { store } from "../../store/store";
import { nextShot, subjectOf } from "./captureView";
import { improveImage, makeImage, refineImage } from "./imageFlow";
import { keepPrompt, openStudio, promptFor, type Studio } from "./studio";

const claude = { imagePrompt: vi.fn(), critique: vi.fn(), extractSheet: vi.fn() };
const generate = vi.fn();
/**
 * In the order of the flow: prompt, image, critique, sheet. So [1, 2, 1, 1] is one prompt, two
 * images, one critique and one sheet.
 */
const calls = () =>
  [claude.imagePrompt, generate, claude.critique, claude.extractSheet].map((f) => f.mock.calls.length);

/**
 * The accent in the capitals is deliberate input: `contradictionsIn` has to strip it before its
 * pattern matches.
 */
const CONTRADICTION = {
  score: 4,
  summary: "",
  issues: [{ severity: "high", description: "ΑΣΥΝΈΠΕΙΑ: άλλος καναπές" }],
};

const view = {
  whenSettled: async () => {},
  setCamera: vi.fn(),
  projectAnnotations: () => [],
  captureMaps: vi.fn(async () => ({ base: "anew", depth: "", line: "" })),
};

const NEIGHBOUR: SurroundingItem = { dir: "N", kind: "neighbour", text: "", distance: 8, source: "user" };

let studio: Studio;
beforeEach(() => {
  // `view` is shared by the tests, and one of them compares the full list of camera moves.
  view.setCamera.mockClear();
  vi.stubGlobal("requestAnimationFrame", (run: () => void) => setTimeout(run));
  // Only `Date` is faked. The `requestAnimationFrame` stub above relies on a `setTimeout` that
  // really fires.
  vi.useFakeTimers({ now: 0, toFake: ["Date"] });
  vi.stubGlobal("window", { tirva: { claude, image: { generate } } });
  // Without a key neither the critique nor the sheet is asked for, and their counts would stay 0.
  useAccount.setState({ settings: { hasKey: true } as ClaudeSettings });
  const answer = { prompt: "p", negativePrompt: "", settings: {}, notes: "", model: "", notesHonoured: [] };
  claude.imagePrompt.mockReset().mockResolvedValue(answer);
  claude.critique.mockReset().mockResolvedValue(CONTRADICTION);
  claude.extractSheet.mockReset().mockResolvedValue({ model: "" });
  generate.mockReset().mockImplementation(async () => {
    // Moves the clock on, so that two images of one test aren't made at the same instant.
    vi.advanceTimersByTime(1000);
    return { image: "new", info: "" };
  });
  const [bim, params] = [house(), defaultParams()];
  const scene = defaultSceneSetup(bim, params);
  const cameraId = scene.activeCameraId;
  // Not excluded, so the project counts as established and the next image gets checked.
  const earlier = { id: "AI", cameraId, createdAt: "", dataUrl: "data:image/png;base64,old", prompt: "" } as AiImage;
  open({ source: "ifc", params, bim, scene, aiImages: [earlier] });
  studio = openStudio();
  studio.getState().desk.getState().view.current = view as unknown as Viewport3DHandle;
  const render = { id: "R", cameraId, createdAt: "", samples: 1, width: 3, height: 2, dataUrl: "data:," };
  const maps = { base: "", depth: "", line: "" };
  const { camera, size } = nextShot(studio);
  keepPrompt(studio, cameraId, { prompt: "γραμμένο" });
  // Has to come after `open` and `nextShot`: the capture is reused only while its `of` matches the
  // project, camera and size of the next shot.
  studio.setState({ capture: { render, maps, notes: null, of: subjectOf(store().project, camera!, size) } });
});

const excluded = () => store().project.aiImages.map((image) => !!image.excluded);

describe("an image that contradicts the earlier ones", () => {
  it("is made anew once, and not judged again", async () => {
    await makeImage(studio);
    // The first image uses the prompt that is already there, so the single prompt call belongs to
    // the remake.
    expect(calls()).toEqual([1, 2, 1, 1]);
    expect(claude.imagePrompt.mock.lastCall?.[0].feedback).toMatch(/^CONSISTENCY FIX .*άλλος καναπές/);
    // Newest first: the remake, the contradicting image, the earlier one.
    expect(excluded()).toEqual([false, true, false]);
  });

  it("gives no sheet when it can't be made anew", async () => {
    claude.imagePrompt.mockRejectedValue(new Error("Δεν φτάνουν τα credits."));
    expect(await pressAi(() => makeImage(studio))).toBe(false);
    expect(calls()).toEqual([1, 1, 1, 0]);
    // The contradicting image was excluded before the prompt call failed, and stays so; that is
    // also why no sheet is made of it.
    expect(excluded()).toEqual([true, false]);
    expect(promptFor(store().project.aiImages[0].cameraId, studio.getState()).prompt).toBe("γραμμένο");
  });

  it("stays when nobody wants it corrected", async () => {
    // Skips the critique altogether, while the sheet, which has its own setting, is still
    // extracted.
    store().setAi({ autoFix: false });
    await makeImage(studio);
    expect(calls()).toEqual([0, 1, 0, 1]);
  });
});

describe("the base of an image", () => {
  const sent = () => generate.mock.lastCall?.[0];

  it.each<[string, () => unknown]>([
    ["other materials", () => store().patchScene({ materials: { floor: { baseColor: "#ff0000" } } })],
    ["more light", () => store().patchScene({ exposure: 1.4 })],
    ["a neighbour", () => store().setAi({ surroundings: { ...emptySurroundings(), items: [NEIGHBOUR] } })],
    ["another model", () => open({ ...store().project, bim: house() })],
    ["an upright picture", () => studio.setState({ size: 1 })],
  ])("is taken anew after %s", async (_, change) => {
    // Uses the capture from `beforeEach`; after the change a new one has to come from
    // `captureMaps`, whose base is "anew".
    await makeImage(studio);
    expect(sent().baseImage).toBe("");
    change();
    await makeImage(studio);
    expect(sent().baseImage).toBe("anew");
  });

  it("comes from where a refined image was made, in its shape", async () => {
    const [{ cameraId }] = store().project.aiImages;
    const then = { position: [3, 3, 1.6], target: [3, 0, 1.6], fov: 50 } satisfies AiImage["view"];
    const image = { ...store().project.aiImages[0], view: then, width: 1024, height: 1536 };
    await refineImage(studio, image);
    // The view goes to where the image was made and then back to the camera itself.
    expect(view.setCamera.mock.calls.map(([camera]) => camera)).toMatchObject([then, { id: cameraId }]);
    // The image's own upright shape wins over the studio's chosen size, which is 1536 × 1024 here.
    expect(view.captureMaps).toHaveBeenLastCalledWith(1024, 1536);
    expect(sent()).toMatchObject({ width: 1024, height: 1536 });
    expect(store().project.aiImages[0].view).toEqual(then);
  });

  it("goes with the words for its own view", async () => {
    const { scene } = store().project;
    const other = scene?.cameras.find(({ id }) => id !== scene.activeCameraId);
    // The written prompt is kept under the first camera's id, so another active camera mustn't
    // pick it up.
    store().patchScene({ activeCameraId: other?.id });
    await makeImage(studio);
    expect(sent().prompt).not.toContain("γραμμένο");
  });
});

it("nothing of a closed project reaches the one that is open now", async () => {
  // Replaces the project while the critique is on its way. `judgeQuietly` swallows the failure
  // itself, yet the run has to end as failed and leave the new project's images and chat empty.
  claude.critique.mockImplementation(async () => {
    store().newProject();
    throw new Error("429");
  });
  expect(await pressAi(() => makeImage(studio))).toBe(false);
  expect(store().project).toMatchObject({ aiImages: [], chat: [] });
  expect(store().ui).toMatchObject({ busy: null, error: expect.stringContaining("τα credits της χρεώθηκαν") });
});

it.each([
  ["refined", refineImage],
  ["improved", improveImage],
])("an image whose camera is gone isn't %s from another view", async (_, work) => {
  // Gives `improveImage` something to work from; without a critique it returns early and the
  // refusal wouldn't be tested.
  const critique = { score: 5, summary: "", issues: [] };
  const image = { ...store().project.aiImages[0], cameraId: "gone", critique };
  expect(await pressAi(() => work(studio, image))).toBe(false);
  expect(store().ui.error).toContain("δεν στάλθηκε τίποτα");
  expect(calls()).toEqual([0, 0, 0, 0]);
});

/*
 * Exercises notes, prompts, generated images, corrections and critiques against the real store,
 * with only the bridge on window replaced by mocks. Before each test a fresh project with one
 * interior and one exterior camera is opened, and tests reopen it with the notes or images they
 * need. Results are read from three places: the returned value, the arguments the mocks received,
 * and the project in the store.
 */
import { beforeEach, describe, expect, it, vi } from "vitest";
import type { ImagePromptRequest, PromptPin } from "../../../shared/ai/images";
import type { Annotation } from "../../../shared/bim/annotation";
import { defaultParams } from "../../../shared/bim/params";
import type { AiImage, ImageComment, RenderRecord } from "../../../shared/project/project";
import type { Camera } from "../../../shared/scene/camera";
import { defaultSceneSetup } from "../../../shared/scene/defaultSetup";
import { house } from "../../../shared/scene/fixtures/house";
import type { SceneSetup } from "../../../shared/scene/setup";
import { open } from "../../store/fixtures/opened";
import { store } from "../../store/store";
import { runImageEdit } from "./correctImage";
import { runAiCritique } from "./critiqueImage";
import { runImageGeneration } from "./generateImage";
import { runImagePrompt } from "./imagePrompt";
import { promptAnnotations } from "./promptPins";
import { deriveStyleSheet } from "./styleSheet";

const camera = (id: string, type: Camera["type"], position: Camera["position"], target: Camera["target"]): Camera => ({
  ...{ id, name: id, type, position, target },
  fov: 60,
});

/**
 * The text doubles as the id, so a projected point and an expected status can both name a note by
 * its text. The fields listed after the first spread win over `more`: a z or size passed there has
 * no effect.
 */
const note = (
  text: string,
  storey: number,
  position: [number, number],
  more: Partial<Annotation> = {},
): Annotation => ({
  ...{ id: text, text, storey, position, ...more },
  kind: more.kind ?? "sofa",
  z: 0,
  placeholder: true,
  size: { w: 1, d: 1, h: 1 },
  rotationDeg: null,
  createdAt: "",
});

/**
 * The id is also the payload of the data URL, which lets a test tell from a request which image
 * was sent. Here `more` comes last and may override anything.
 */
const image = (id: string, more: Partial<AiImage> = {}): AiImage => ({
  ...{ id, cameraId: "sofa", createdAt: id, backend: "openai", prompt: "old", negativePrompt: "", settings: {} },
  dataUrl: `data:image/png;base64,${id}`,
  ...more,
});

const RENDER = { id: "R1", cameraId: "sofa", dataUrl: "data:image/png;base64,base" } as RenderRecord;
const MAPS = { depth: "depth", line: "line" };
const SIZE = { width: 1536, height: 1024 };

const ai = { imagePrompt: vi.fn(), critique: vi.fn() };
const generate = vi.fn();

beforeEach(() => {
  // The bridge is looked up on window at the time of each call, so it is enough to stub it here,
  // after the modules were imported.
  vi.stubGlobal("window", { tirva: { claude: ai, image: { generate } } });
  // Honours note 1 alone until the feedback contains "OMITTED", a word of the demand that
  // runImagePrompt sends. Rewording that demand without this check would make the second answer
  // fall short as well.
  ai.imagePrompt.mockReset().mockImplementation(async ({ feedback }: ImagePromptRequest) => ({
    ...{ prompt: "Evening light.", negativePrompt: "", settings: {}, notes: "", model: "", changes: ["λευκό"] },
    notesHonoured: feedback?.includes("OMITTED") ? [1, 2] : [1],
  }));
  ai.critique.mockReset().mockResolvedValue({ score: 7, summary: "", issues: [] });
  generate.mockReset().mockResolvedValue({ image: "new", info: "" });
  // The interior camera is the active one, so promptAnnotations without a camera id judges from
  // inside the room; tests of the outside pass "front".
  const [bim, params] = [house(), defaultParams()];
  const cameras = [
    camera("sofa", "interior", [1, 1, 1.6], [6, 7, 1.6]),
    camera("front", "exterior", [6, -14, 2], [6, 4, 2]),
  ];
  open({ source: "ifc", params, bim, scene: { ...defaultSceneSetup(bim, params), cameras, activeCameraId: "sofa" } });
});

/**
 * Keeps the rest of the open project. Notes are numbered by their order here, starting at 1.
 */
const withNotes = (...annotations: Annotation[]) => open({ ...store().project, annotations });

describe("the notes of a view", () => {
  const seen = (id: string, occluded: boolean) => ({ id, u: 50, v: 60, inFrame: true, occluded, distance: 4 });
  // A leading "!" marks a note that the image must realise, so one string checks both status and
  // duty.
  const states = (pins: readonly PromptPin[]) =>
    Object.fromEntries(pins.map(({ text, status, mandatory }) => [text, `${mandatory ? "!" : ""}${status}`]));

  it("of a room are its own, also behind its furniture, and no others", () => {
    // The camera stands at (1, 1) and looks towards (6, 7). The note at (0.2, 0.2) lies at (-0.8,
    // -0.8) from it, against the direction (5, 6), and is therefore behind. Two notes share a room
    // name, but only the one on the camera's storey belongs to its room.
    withNotes(
      note("hidden sofa", 0, [4, 5], { room: "ΣΑΛΟΝΙ" }),
      note("at my back", 0, [0.2, 0.2], { room: "ΣΑΛΟΝΙ" }),
      note("oven", 0, [9, 6], { room: "Κουζίνα" }),
      note("same name upstairs", 1, [4, 6], { room: "ΣΑΛΟΝΙ" }),
      note("nowhere", 0, [20, 20]),
    );
    // The sofa is passed as occluded and still comes out visible: within the camera's own room,
    // furniture in front of a note doesn't count. The storey is compared before the room, so the
    // upstairs note isn't reported as another room.
    expect(states(promptAnnotations([seen("hidden sofa", true)]))).toEqual({
      "hidden sofa": "!visible",
      "at my back": "!behind",
      oven: "other-room",
      "same name upstairs": "other-storey",
      nowhere: "elsewhere",
    });
  });

  it("of a plan that is cut open are those in its rooms", () => {
    withNotes(note("sofa", 0, [4, 5], { room: "ΣΑΛΟΝΙ" }), note("beside the picture", 0, [4, 7], { room: "ΣΑΛΟΝΙ" }));
    const { project } = store();
    // plan3d is what opens the rooms to an outside camera. In that case only being in the frame
    // makes a note of a room mandatory, so the second note, which was not projected, stays
    // optional despite sharing the room.
    open({ ...project, bim: { ...house(), plan3d: { wallHeight: 1.1 } } });
    const [sofa, other] = promptAnnotations([seen("sofa", false)], "front");
    expect([sofa.mandatory, sofa.status, other.mandatory]).toEqual([true, "visible", false]);
    // The room is handed on for a cut-open plan too, so the placement can be told by its walls.
    expect(sofa.placement).toContain("wall");
  });

  it("of a facade are those on its side, a corner counting for two", () => {
    const outdoors = { kind: "tree" };
    withNotes(
      note("corner", 0, [20, -9], outdoors),
      note("behind a wall", 0, [6, -3], outdoors),
      note("back garden", 0, [6, 20], outdoors),
      note("sofa", 0, [4, 5], { room: "ΣΑΛΟΝΙ" }),
    );
    // The corner note is never projected; it is mandatory because its two-letter side contains
    // that of a facade in view. The one behind a wall is in the frame but occluded, and outdoors
    // that does make it hidden. The sofa has a room, and this house isn't cut open.
    expect(states(promptAnnotations([seen("behind a wall", true)], "front"))).toEqual({
      corner: "!out-of-frame",
      "behind a wall": "!hidden",
      "back garden": "elsewhere",
      sofa: "elsewhere",
    });
  });
});

/**
 * Mandatory and visible unless told otherwise, so a plain pin counts as missing as soon as an
 * answer leaves it out.
 */
const pin = (n: number, more: Partial<PromptPin> = {}): PromptPin => ({
  ...{ n, text: `σημείωση ${n}`, kind: "sofa", z: 0, status: "visible", mandatory: true, visible: true },
  ...more,
});

describe("a prompt", () => {
  it("that leaves out notes is asked for once more; furniture of a sheet isn't missed", async () => {
    // The mock never honours note 3. It must cause neither a further ask nor a mention in the
    // demand, since its source is "sheet".
    const view = { pins: [pin(1), pin(2), pin(3, { source: "sheet" })], annotated: null };
    const { notesHonoured } = await runImagePrompt(RENDER, "", "πιο φωτεινό", view);
    expect(notesHonoured).toEqual([1, 2]);
    expect(ai.imagePrompt).toHaveBeenCalledTimes(2);
    // The user's own feedback stays in front, with the demand on the next line.
    expect(ai.imagePrompt.mock.lastCall?.[0].feedback).toMatch(/^πιο φωτεινό\nYOUR PREVIOUS .*#2 «σημείωση 2»/);
    expect(ai.imagePrompt.mock.lastCall?.[0].feedback).not.toContain("#3");
    // The mood comes from the prompt "Evening light.", whose closing full stop is cut off when the
    // prompt is split into clauses.
    expect(store().project.ai.styleSheet).toMatch(/^Facade: .*\nLighting & mood: Evening light$/);
  });

  it("speaks of the materials that the house wears now, and keeps the user's own words", async () => {
    await runImagePrompt(RENDER, "");
    const { ai: settings, scene } = store().project;
    // Stands for an edit by the user: the roof's entry up to its semicolon no longer equals the
    // recorded look, so later renewals can't find it.
    const own = settings.styleSheet.replace(/Roof: [^;]*/, "Roof: παλιά κεραμίδια");
    store().setAi({ styleSheet: own });
    const dress = (name: string) =>
      store().patchScene({ materials: { exteriorWall: { name, baseColor: "#a04030" }, roof: { name: "Λαμαρίνα" } } });
    // Dressing twice matters: the second renewal finds the facade only if the first one recorded
    // the new looks along with the new sheet.
    dress("Τούβλο");
    await runImagePrompt(RENDER, "");
    dress("Πέτρα");
    await runImagePrompt(RENDER, "");
    // The very first call is left out, as the project had no sheet when it was made.
    const sheets = ai.imagePrompt.mock.calls.slice(-2).map(([{ styleSheet }]) => styleSheet);
    const facade = scene?.materials.exteriorWall;
    // Only name and colour are exchanged in the expected text; pattern and roughness stay, and so
    // does the user's roof, although the roof was given a new material too.
    const sheetOf = (name: string) => own.replace(`${facade?.name} (${facade?.baseColor}`, `${name} (#a04030`);
    expect(sheets).toEqual([sheetOf("Τούβλο"), sheetOf("Πέτρα")]);
  });

  it("gives the light of the first image to all others, and not its room", () => {
    const { scene } = store().project;
    const mood = (prompt: string) => deriveStyleSheet(scene as SceneSetup, prompt).split("Lighting & mood: ")[1];
    const first =
      "Interior photograph of a kitchen, warm afternoon light from the west. Light oak cabinets under pendant lights; soft long shadows, 24 mm lens.";
    // Of five clauses two remain. The kitchen and the lens are subject matter, and in "Light oak
    // cabinets under pendant lights" neither word counts as light.
    expect(mood(first)).toBe("warm afternoon light from the west, soft long shadows");
    // Evening light is mentioned, but in the same clause as the subject. The whole clause is
    // dropped and the default mood takes over.
    expect(mood("Interior photograph of a kitchen in evening light.")).toContain("natural daylight");
  });

  it("that is paid for stays when the second one fails", async () => {
    // The first ask gets the usual answer, which honours note 1 alone; the second ask is the one
    // that fails.
    ai.imagePrompt
      .mockImplementationOnce(ai.imagePrompt.getMockImplementation()!)
      .mockRejectedValueOnce(new Error("402"));
    const answer = await runImagePrompt(RENDER, "", undefined, { pins: [pin(1), pin(2)], annotated: null });
    expect(answer.prompt).toBe("Evening light.");
    // The surviving first answer still lacks note 2, so the user is warned as if the second had
    // come back incomplete.
    expect(store().project.chat.at(-1)?.text).toContain("#2 εξακολουθούν να λείπουν");
  });
});

it("a refined image keeps close to the first one, and follows no other", async () => {
  open({ ...store().project, aiImages: [image("AI1")] });
  const settings = { denoisingStrength: 0.55, depthWeight: 0.8, lineWeight: 0.2 };
  const asked = { render: RENDER, maps: MAPS, prompt: "p", negativePrompt: "", settings, size: SIZE };
  const refined = await runImageGeneration({ ...asked, refineFrom: image("AI1") });
  const request = generate.mock.lastCall?.[0];
  // "AI1" is the payload of the refined image's data URL, not that of the render. No consistency
  // data goes along, although the project holds an image.
  expect(request).toMatchObject({ baseImage: "AI1", refine: true, consistency: undefined });
  // Denoising falls from 0.55 to 0.28 and the line weight rises from 0.2 to 0.5, while the depth
  // weight stays as asked.
  expect(request.settings).toMatchObject({ denoisingStrength: 0.28, depthWeight: 0.8, lineWeight: 0.5 });
  expect(request.settings.seed).toBe(store().project.ai.seed);
  expect(refined.notes).toBe("refine από AI1");
});

describe("a correction from comments", () => {
  const comments: ImageComment[] = [{ id: "C1", n: 1, text: "λευκό τραπέζι", at: "" }];
  const correct = (old: AiImage) => runImageEdit(old, comments, RENDER, MAPS, "", SIZE);

  it("takes the old image's place among the references, in one step back", async () => {
    const old = image("AI1");
    open({ ...store().project, aiImages: [old] });
    const made = await correct(old);
    const states = () => store().project.aiImages.map(({ id, excluded }) => [id, !!excluded]);
    // The new image leads the list and the old one is excluded but kept.
    expect(states()).toEqual([
      [made.id, false],
      ["AI1", true],
    ]);
    expect(made.editedFrom).toBe("AI1");
    // A single undo must take back both the added image and the exclusion; two separate steps
    // would leave one of them standing.
    store().undo();
    expect(states()).toEqual([["AI1", false]]);
  });

  it("costs the image alone after the image has failed, and leaves the old one as it was", async () => {
    const old = image("AI1");
    open({ ...store().project, aiImages: [old] });
    generate.mockRejectedValueOnce(new Error("Δεν επιστράφηκε εικόνα."));
    await expect(correct(old)).rejects.toThrow("Δεν επιστράφηκε εικόνα.");
    // Full equality also proves that the old image was not marked as excluded by the failed
    // attempt.
    expect(store().project.aiImages).toEqual([old]);
    await correct(old);
    // Once over both attempts: the second reuses the prompt written for the first, and only the
    // image is made again.
    expect(ai.imagePrompt).toHaveBeenCalledOnce();
  });
});

it("an image is judged by those before it, not by itself", async () => {
  // Without a mandatory flag, visibility decides: the visible pin enters the checklist and the
  // other doesn't, hence its length of 1.
  const pins = [pin(1, { mandatory: undefined }), pin(2, { mandatory: undefined, visible: false })];
  // The newest image comes first, so the one judged is AI2 and the one before it in time is AI1.
  open({ ...store().project, aiImages: [image("AI2", { pins }), image("AI1")] });
  await runAiCritique(store().project.aiImages[0]);
  const { consistency, checklist } = ai.critique.mock.lastCall?.[0] ?? {};
  expect(consistency.map(({ imageId }: { imageId: string }) => imageId)).toEqual(["AI1"]);
  expect(checklist).toHaveLength(1);
  expect(store().project.aiImages[0].critique?.score).toBe(7);
});

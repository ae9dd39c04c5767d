/*
 * Runs the sheet actions against the real store, with only the call to the AI replaced by prepared
 * answers. Before each test a house is opened in which two rooms, one above the other, share a
 * name, since telling such rooms apart is what much of the code under test has to do. A test
 * queues an answer, runs an extraction for an image, and then reads notes, volumes and sheets back
 * from the store.
 */
import { beforeEach, expect, it, vi } from "vitest";
import type { Annotation } from "../../shared/bim/annotation";
import type { BimModel, Space } from "../../shared/bim/model";
import { defaultParams } from "../../shared/bim/params";
import { pointInPolygon } from "../../shared/geometry/polygon";
import type { AiImage } from "../../shared/project/project";
import type { Camera } from "../../shared/scene/camera";
import { defaultSceneSetup } from "../../shared/scene/defaultSetup";
import { house } from "../../shared/scene/fixtures/house";
import type { SceneSetup } from "../../shared/scene/setup";
import type { SheetItem } from "../../shared/scene/sheetRecord";
import { open } from "../store/fixtures/opened";
import { store } from "../store/store";
import { applySheetPlaceholders, forgetSheets, runSheetExtraction, showSheetVolumes } from "./sheetActions";

const extractSheet = vi.fn();

/**
 * Looks level across the room: position and target share `z`, so the height alone decides which
 * storey the camera is on.
 */
const camera = (id: string, z: number): Camera => ({
  ...{ id, name: id, type: "interior", fov: 60 },
  position: [2, 6, z],
  target: [6, 7, z],
});

/**
 * `more` is spread last and can override any default, such as the storey or the position.
 */
const note = (id: string, kind: string, more: Partial<Annotation> = {}): Annotation => ({
  ...{ id, text: id, kind, storey: 0, position: [2, 6], z: 0, placeholder: true, room: "Μπάνιο" },
  ...{ size: { w: 1, d: 1, h: 1 }, rotationDeg: null, createdAt: "", ...more },
});

/**
 * The prompt's only sentence names a sofa, so the first test can expect it back as the prompt
 * fragment of the sofa.
 */
const IMAGE = { id: "AI1", cameraId: "down", prompt: "A deep white sofa under the window.", dataUrl: "," } as AiImage;

/** Two rooms of one name, one over the other. */
beforeEach(() => {
  vi.stubGlobal("window", { tirva: { claude: { extractSheet } } });
  const bim = house();
  // Their sheets are then kept under two keys, "Μπάνιο" for the lower room and "Μπάνιο (2)" for
  // the upper one.
  for (const space of bim.spaces) if (space.id === "S0-0" || space.id === "S1-0") space.name = "Μπάνιο";
  const params = defaultParams();
  const scene = { ...defaultSceneSetup(bim, params), cameras: [camera("down", 1.6), camera("up", 4.6)] };
  open({ source: "ifc", params, bim, scene });
});

/**
 * Serves one call only, so each extraction needs its own answer queued before it. The room is
 * named the same for both storeys; the code under test has to find the key from the camera.
 */
const answer = (...items: SheetItem[]) =>
  extractSheet.mockResolvedValueOnce({ model: "", room: { room: "Μπάνιο", items, fromImageIds: [] } });
/**
 * Has a wall and a place along it, so that by default it can become a volume.
 */
const item = (kind: string, more: Partial<SheetItem> = {}): SheetItem => ({
  ...{ name: kind, placement: "", kind, wall: "N", along: 0.5 },
  ...more,
});
/**
 * The storey comes first because the rooms share a name: "0 bed" and "1 bed" would be different
 * rooms.
 */
const volumes = () =>
  store()
    .project.annotations.filter(({ source }) => source === "sheet")
    .map(({ storey, kind }) => `${storey} ${kind}`);

it("gives looks to the notes that were asked about, whatever goes meanwhile", async () => {
  const annotations = [note("gone", "sofa"), note("kept", "lamp"), note("upstairs", "lamp", { storey: 1 })];
  open({ ...store().project, annotations });
  answer(item("lamp", { name: "any lamp" }), item("sofa"), item("lamp", { name: "brass lamp", fromNote: 2 }));
  const extracted = runSheetExtraction(IMAGE);
  // The request has gone out with "gone" as 1 and "kept" as 2. Removing the first moves "kept" to
  // the front, yet `fromNote: 2` must still mean "kept".
  store().removeAnnotation("gone");
  await extracted;
  expect(extractSheet.mock.lastCall?.[0].notes.map(({ n }: { n: number }) => n)).toEqual([1, 2]);
  const looks = store().project.annotations.map(({ id, established }) => [id, established?.name]);
  // "any lamp" comes first but gets no note: "kept" is already named by the brass lamp, and
  // "upstairs" belongs to the other room. The slice leaves out the volumes placed after the user's
  // notes.
  expect(looks.slice(0, 2)).toEqual([
    ["kept", "brass lamp"],
    ["upstairs", undefined],
  ]);
  const [{ items, fromImageIds }] = Object.values(store().project.ai.rooms ?? {});
  expect([fromImageIds, items[1].promptFragment]).toEqual([["AI1"], IMAGE.prompt]);
});

it("furnishes the room that the image shows, and leaves its namesake alone", async () => {
  open({ ...store().project, annotations: [note("own", "table", { storey: 1 })] });
  answer(item("sofa"), item("table"), item("note"), item("chair", { along: undefined }));
  await runSheetExtraction({ ...IMAGE, cameraId: "up" });
  // Only the sofa is placed: the user has a table there already, a plain note is no furniture, and
  // the chair has no place along its wall.
  expect(volumes()).toEqual(["1 sofa"]);
  answer(item("bed"));
  await runSheetExtraction(IMAGE);
  expect(volumes()).toEqual(["1 sofa", "0 bed"]);
  expect(Object.keys(store().project.ai.rooms ?? {})).toEqual(["Μπάνιο (2)", "Μπάνιο"]);
});

it("forgets what an image alone had established when it is thrown away or is no reference any more", async () => {
  const again = { ...IMAGE, id: "AI2" };
  open({ ...store().project, aiImages: [again, IMAGE], annotations: [note("lamp", "lamp")] });
  answer(item("sofa"));
  await runSheetExtraction(IMAGE);
  answer(item("sofa"), item("bed"), item("lamp", { fromNote: 1 }));
  await runSheetExtraction(again);
  const established = () => {
    const { ai, annotations } = store().project;
    const items = Object.values(ai.rooms ?? {}).flatMap((sheet) => sheet.items.map(({ name }) => name));
    return [items, volumes(), annotations[0].established?.imageId];
  };
  // The sofa was first seen in AI1 and still belongs to it, while the bed and the lamp's look
  // belong to AI2. That is why excluding AI2 next leaves just the sofa.
  expect(established()).toEqual([["sofa", "bed", "lamp"], ["0 sofa", "0 bed"], "AI2"]);
  store().setAiImageExcluded("AI2", true);
  expect(established()).toEqual([["sofa"], ["0 sofa"], undefined]);
  store().removeAiImage("AI1");
  expect(established()).toEqual([[], [], undefined]);
  expect(store().project.ai.rooms).toEqual({});
  // Two steps back, over the removal and the exclusion, to where both images counted.
  store().undo();
  store().undo();
  // Its correction shows the same.
  const corrected = { ...IMAGE, id: "AI3", editedFrom: "AI2" };
  open({ ...store().project, aiImages: [corrected, ...store().project.aiImages] });
  store().setAiImageExcluded("AI2", true);
  // With AI3 there as the correction of AI2, nothing is lost, and the lamp's look now names AI3.
  expect(established()).toEqual([["sofa", "bed", "lamp"], ["0 sofa", "0 bed"], "AI3"]);
});

it("takes what a sheet placed away with the sheet, and with the switch", async () => {
  answer(item("bed"));
  await runSheetExtraction(IMAGE);
  answer(item("sofa"));
  await runSheetExtraction({ ...IMAGE, cameraId: "up" });
  showSheetVolumes(false);
  // While the switch is off, placing a sheet by hand does nothing either. The sheets themselves
  // stay, so switching on again can rebuild both volumes.
  expect([volumes(), applySheetPlaceholders("Μπάνιο")]).toEqual([[], 0]);
  showSheetVolumes(true);
  expect(volumes()).toEqual(["0 bed", "1 sofa"]);
  forgetSheets("Μπάνιο (2)");
  expect([volumes(), Object.keys(store().project.ai.rooms ?? {})]).toEqual([["0 bed"], ["Μπάνιο"]]);
  forgetSheets();
  expect(volumes()).toEqual([]);
  // One step brings the volume back.
  store().undo();
  expect(volumes()).toEqual(["0 bed"]);
});

it("tells two bedrooms on one floor apart", async () => {
  const { bim, scene } = store().project;
  const spaces = bim?.spaces.map((space) => ({ ...space, name: "ΥΠΝΟΔΩΜΑΤΙΟ" })) ?? [];
  // The last room of the ground floor; all rooms now share one name, so only the position can tell
  // which is meant.
  const first = spaces.findLast(({ storey }) => storey === 0) as Space;
  const [x, y] = first.centroid;
  const there: Camera = { ...camera("there", 1.6), position: [x, y, 1.6], target: [x + 1, y, 1.6], room: first.name };
  open({
    ...store().project,
    bim: { ...(bim as BimModel), spaces },
    scene: { ...(scene as SceneSetup), cameras: [there] },
    annotations: [
      note("here", "lamp", { position: [x, y], room: first.name }),
      note("next", "lamp", { room: first.name }),
    ],
  });
  answer(item("bed"));
  await runSheetExtraction({ ...IMAGE, cameraId: "there" });
  expect(extractSheet.mock.lastCall?.[0].notes).toEqual([expect.objectContaining({ text: "here" })]);
  const [bed] = store().project.annotations.filter(({ source }) => source === "sheet");
  expect(pointInPolygon(bed.position, first.polygon)).toBe(true);
});

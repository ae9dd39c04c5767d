import { expect, test } from "vitest";
import { defaultParams } from "../../../shared/bim/params";
import type { AiImage, RenderRecord } from "../../../shared/project/project";
import { defaultSceneSetup } from "../../../shared/scene/defaultSetup";
import { house } from "../../../shared/scene/fixtures/house";
import { open } from "../fixtures/opened";
import { store } from "../store";

/** Four million characters; text that is shared costs no memory. */
const PICTURE = "A".repeat(4e6);
const render = (id: string, size: number, cameraId = ""): RenderRecord =>
  ({ id, cameraId, dataUrl: PICTURE.repeat(size / 4) }) as RenderRecord;
const ids = () => store().project.renders.map(({ id }) => id);

test("large renders make room for a new one; the toast names them and undo brings them back", () => {
  const scene = defaultSceneSetup(house(), defaultParams());
  const [{ id: cameraId, name }] = scene.cameras;
  open({ scene, renders: [render("R3", 100), render("R2", 100, cameraId), render("R1", 20, "cam-gone")] });

  expect(store().addRender(render("R4", 80))).toEqual([]);
  expect(ids()).toEqual(["R4", "R3", "R2", "R1"]);
  expect(store().ui.toast).toBeNull();

  const gone = store().addRender(render("R5", 40));
  expect(ids()).toEqual(["R5", "R4", "R3"]);
  expect(gone.map(({ id }) => id)).toEqual(["R2", "R1"]);
  expect(store().ui.toast).toContain(`«${name}», «cam-gone»`);
  store().undo();
  expect(ids()).toEqual(["R4", "R3", "R2", "R1"]);

  store().addRender(render("R6", 400));
  expect(ids()).toEqual(["R6"]);
});

test("renders make room before images that were paid for, and none goes without a word", () => {
  const image = (id: string, size: number) => ({ id, cameraId: id, prompt: "", dataUrl: PICTURE.repeat(size / 4) });
  const aiImages = Array.from({ length: 24 }, (_, i) => image(`AI${24 - i}`, 4) as AiImage);
  open({ renders: [render("R2", 200), render("R1", 100)], aiImages });
  expect(
    store()
      .addAiImage(image("AI25", 12) as AiImage)
      .map(({ id }) => id),
  ).toEqual(["R1", "AI1"]);
  expect(store().ui.toast).toMatch(/το παλιότερο render: «» και .* η παλιότερη AI εικόνα: «AI1»/);
  store().undo();
  expect([ids(), store().project.aiImages]).toEqual([["R2", "R1"], aiImages]);
});

test("rejected and replaced images, and mere captures, make room before the others", () => {
  const image = (id: string, cameraId: string, excluded = false) => ({ id, cameraId, excluded }) as AiImage;
  const rejected = Array.from({ length: 20 }, (_, i) => image(`no${i}`, "int-1", true));
  const aiImages = [
    image("new", "int-1"),
    image("old", "int-1"),
    ...rejected,
    image("bath", "int-2"),
    image("bed", "int-3"),
  ];
  const renders = Array.from({ length: 24 }, (_, i) => ({ id: `R${i}`, samples: i === 5 ? 1 : 800 }) as RenderRecord);
  open({ aiImages, renders });
  for (const id of Array.from({ length: 22 }, (_, i) => `int-${i + 4}`)) store().addAiImage(image(id, id));
  const left = store().project.aiImages.map(({ id }) => id);
  expect([left.length, left.slice(-2)]).toEqual([24, ["new", "bath"]]);
  expect(
    store()
      .addRender({ id: "base", samples: 1 } as RenderRecord)
      .map(({ id }) => id),
  ).toEqual(["R5"]);
  expect(
    store()
      .addRender({ id: "next", samples: 1 } as RenderRecord)
      .map(({ id }) => id),
  ).toEqual(["base"]);
  const traced = renders.map((render) => ({ ...render, samples: 800 }));
  open({ renders: traced });
  const view: RenderRecord["view"] = { position: [0, 0, 0], target: [1, 0, 0], fov: 60 };
  expect(store().addRender({ id: "base", samples: 1, view } as RenderRecord)).toEqual([]);
  expect(store().project.renders).toEqual(traced);
});

test("a render that is finished while the user types is a step of its own", () => {
  open();
  store().beginGesture();
  store().setProjectName("Οικ");
  store().addRender(render("R1", 4));
  store().setProjectName("Οικία");
  store().setProjectName("Οικία Α");
  store().endGesture();
  store().undo();
  expect([store().project.name, ids()]).toEqual(["Οικ", ["R1"]]);
  store().undo();
  expect([store().project.name, ids()]).toEqual(["Οικ", []]);
});

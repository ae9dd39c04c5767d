import { expect, test, vi } from "vitest";
import { defaultParams } from "../../shared/bim/params";
import type { AiImage, Project, RenderRecord } from "../../shared/project/project";
import { house } from "../../shared/scene/fixtures/house";
import { emptySurroundings } from "../../shared/scene/surroundings";
import { open, planOf } from "./fixtures/opened";
import { isOutdated } from "./isOutdated";
import { keepingStale, withoutStep } from "./steps";
import { store } from "./store";

const rename = (...names: string[]) => {
  for (const name of names) store().setProjectName(name);
};
const past = () => store().history.map(({ name }) => name);

test("the last 60 steps are kept, and a new one ends the way forward", () => {
  store().newProject();
  rename(...Array.from({ length: 62 }, (_, i) => `${i}`));
  expect(past()).toEqual(Array.from({ length: 60 }, (_, i) => `${i + 1}`));
  store().undo();
  store().undo();
  expect(store().project.name).toBe("59");
  store().redo();
  expect(store().project.name).toBe("60");
  rename("other");
  store().redo();
  expect(store().project.name).toBe("other");
  store().undo();
  expect(store().project.name).toBe("60");
});

test("a gesture is one step back, also when something is undone in the middle of it", () => {
  store().newProject();
  rename("start");
  store().beginGesture();
  rename("s", "st", "sto");
  store().undo();
  expect(store().project.name).toBe("start");
  rename("a", "ab");
  store().endGesture();
  rename("next");
  expect(past().slice(1)).toEqual(["start", "ab"]);
});

test("a 3D plan and its parameters stay together", () => {
  const plan3d = { wallHeight: 1.1, sheets: [] };
  store().loadProject({ plan3d, params: { ...defaultParams(), plan3d: { wallHeight: 1.1 } } });
  store().setParams(defaultParams());
  expect(store().project).not.toHaveProperty("plan3d");
  store().undo();
  expect(store().project.plan3d).toEqual(plan3d);
  store().setParams({ ...defaultParams(), plan3d: { wallHeight: 2 } });
  expect(store().project.plan3d).toEqual(plan3d);

  store().newProject();
  store().setParams({ ...defaultParams(), plan3d: { wallHeight: 2 } });
  expect(store().project.params).not.toHaveProperty("plan3d");
});

test("a project knows that its model is older than its parameters, also after a step back and in its file", () => {
  open();
  store().loadDxf(planOf(), "plan.dxf");
  store().rebuildBim();
  const isDue = () => isOutdated(store());
  store().updateParams({ storeyHeight: 4 });
  store().updateParams({ roof: { parapet: 1.1 } });
  expect(isDue()).toBe(true);
  const saved = JSON.stringify(store().project);
  withoutStep(store().rebuildBim);
  expect(isDue()).toBe(false);
  store().undo();
  expect([store().project.params?.storeyHeight, store().project.bim?.storeys[0].height, isDue()]).toEqual([4, 3, true]);
  store().redo();
  expect(isDue()).toBe(false);
  store().loadProject(JSON.parse(saved));
  expect(isDue()).toBe(true);
});

test("changes mark the later stages, results and completed stages clear their own mark", () => {
  store().newProject();
  store().setParams(defaultParams());
  const { bim, scene, render, ai, export: written, ...earlier } = store().ui.stale;
  expect([bim, scene, render, ai, written, earlier]).toEqual([true, true, true, true, true, {}]);
  store().addRender({ id: "R1", dataUrl: "" } as RenderRecord);
  store().completeStage("scene");
  expect(store().ui.stale).toEqual({ bim: true, scene: false, render: false, ai: true, export: true });
});

test("results that are older than a change are so after saving and opening, too", () => {
  vi.useFakeTimers({ toFake: ["Date"] });
  const later = () => vi.setSystemTime(Date.now() + 1000);
  store().newProject();
  for (const stage of ["params", "bim", "scene", "render"] as const) store().completeStage(stage);
  later();
  store().setParams(defaultParams());
  later();
  store().completeStage("bim");
  keepingStale(() => store().setParams(defaultParams()));
  const marks = () => {
    const { stageStamps } = store().project;
    return Object.keys(stageStamps).filter((stage) => store().ui.stale[stage as keyof typeof stageStamps]);
  };
  expect(marks()).toEqual(["scene", "render"]);
  store().loadProject(JSON.parse(JSON.stringify(store().project)));
  expect(marks()).toEqual(["scene", "render"]);
  vi.useRealTimers();
});

test("talk and settings leave no step back and no new date", () => {
  store().newProject();
  const { updatedAt } = store().project;
  store().pushChat({ role: "user", text: "καλημέρα", stage: "import", at: "" });
  store().setAi({ negative: "people" });
  store().completeStage("import");
  expect(store().history).toEqual([]);
  expect(store().project).toMatchObject({ updatedAt, ai: { negative: "people", lockSeed: true }, chat: [{}] });
});

test("what is typed and said beside the steps stays when they are taken back", () => {
  store().newProject();
  store().addAiImage({ id: "AI1" } as AiImage);
  rename("α");
  store().setImageComments("AI1", [{ id: "C1", n: 1, text: "πιο ανοιχτό", at: "" }]);
  store().setAi({ viewBriefs: { "int-0": "βράδυ" } });
  const surroundings = { ...emptySurroundings(), neighbourhood: "νησί" };
  store().changeAi({ surroundings });
  store().setAi({ surroundings: { ...surroundings, neighbourhood: "νησί με πεύκα" } });
  store().undo();
  store().undo();
  const { name, ai, aiImages } = store().project;
  expect([name, ai.surroundings, ai.viewBriefs]).toEqual(["Νέο έργο", undefined, { "int-0": "βράδυ" }]);
  expect(aiImages[0].comments).toHaveLength(1);
  store().redo();
  store().redo();
  expect(store().project.ai.surroundings?.neighbourhood).toBe("νησί με πεύκα");
});

test("a project opens on the stage that it has reached; a damaged one changes nothing", () => {
  const floors = [{ id: "f1", dxf: {}, interpretation: {} }];
  for (const [stored, stage] of [
    [{ floors, bim: { storeys: [], walls: [], openings: [], slabs: [], spaces: [] } }, "bim"],
    [{ floors }, "interpret"],
    [{}, "import"],
  ] as const) {
    store().loadProject(stored);
    expect(store().ui.stage).toBe(stage);
  }
  rename("mine");
  expect(() => store().loadProject("nonsense")).toThrow();
  expect(store().project.name).toBe("mine");
  expect(store().history).toHaveLength(1);
});

test("a step over what was loaded leads to where the work on that project goes on", () => {
  open();
  const plan = { name: "", floors: [], activeFloorId: "", data: { wallHeight: 1, sheets: [] } };
  store().loadPlan3D(plan);
  store().loadModel(house(), "ifc", {}, "house.ifc");
  store().setStage("scene");
  const stages = (step: "undo" | "redo") =>
    [1, 2].map(() => {
      store()[step]();
      return store().ui.stage;
    });
  expect(stages("undo")).toEqual(["plan3d", "plan3d"]);
  expect(stages("redo")).toEqual(["plan3d", "bim"]);
});

test("results are kept newest first, 24 of them, and the last 200 messages", () => {
  store().newProject();
  for (let i = 0; i < 25; i++) store().addRender({ id: `R${i}`, dataUrl: "" } as RenderRecord);
  expect(store().project.renders.map(({ id }) => id)).toEqual(Array.from({ length: 24 }, (_, i) => `R${24 - i}`));
  for (let i = 0; i < 201; i++) store().pushChat({ role: "user", text: `${i}`, stage: "import", at: "" });
  expect(store().project.chat).toHaveLength(200);
  expect(store().project.chat[0].text).toBe("1");
});

test("what is in the store can't be changed in place", () => {
  store().loadProject({ chat: [{ text: "a" }] });
  expect(() => {
    (store().project as Project).chat[0].text = "b";
  }).toThrow(TypeError);
});

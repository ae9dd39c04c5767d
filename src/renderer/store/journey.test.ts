import { expect, test } from "vitest";
import { EMPTY_FIT } from "../../shared/bim/elevations/storedFit";
import type { AiImage, Project, ProjectReference, RenderRecord } from "../../shared/project/project";
import { applyPreset } from "../../shared/scene/applyPreset";
import { house } from "../../shared/scene/fixtures/house";
import { STYLE_PRESETS } from "../../shared/scene/stylePresets";
import { open, planOf } from "./fixtures/opened";
import { store, useStore } from "./store";

/** Numbers from 0 to 1, the same ones for the same seed. */
function dice(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state * 1103515245 + 12345) % 2147483648;
    return state / 2147483648;
  };
}

/** Everything that a user can do to a project, at any time, in any order. */
function deeds(roll: () => number): (() => unknown)[] {
  const pick = <T>(items: readonly T[]): T | undefined => items[Math.floor(roll() * items.length)];
  const id = <T extends { id: string }>(items: readonly T[] = []) => pick(items)?.id ?? "nobody";
  const at = (): [number, number] => [roll() * 12, roll() * 8];
  const now = () => store().project;
  const floors = () => now().floors;
  return [
    () => store().loadDxf(planOf(), "a.dxf", "add"),
    () => store().loadDxf(planOf("ΥΠΝΟΔΩΜΑΤΙΟ", "ΜΠΑΝΙΟ", roll() * 20), "b.dxf", pick(["add", "replace"] as const)),
    () => store().removeFloor(id(floors())),
    () => store().updateFloor(id(floors()), { offset: at() }),
    () => store().setActiveFloor(id(floors())),
    () => store().autoAlignFloor(id(floors())),
    () =>
      store().updateOverrides((old) => ({ ...old, roomNames: [...old.roomNames, { x: 2, y: 2, name: `Χ${roll()}` }] })),
    () => store().updateParams({ storeyHeight: 2.5 + roll(), roof: { type: pick(["flat", "gable", "hip"] as const) } }),
    () => store().updateParams({ basements: undefined, stairs: { flip: { [id(floors())]: true } } }),
    () => store().rebuildBim(),
    () => store().rebuildBim(),
    () => store().setFit(pick([null, { ...EMPTY_FIT(), removed: [{ storey: 0, x: 2, y: 0 }] }]) ?? null),
    () => store().renameSpaceAt(at(), `Ν${Math.floor(roll() * 9)}`),
    () => store().setOpeningKind(id(now().bim?.openings), pick(["door", "window"] as const) ?? "door"),
    () => store().loadModel(house(), "ifc", {}, "m.ifc"),
    () => store().rederiveImported(),
    () =>
      store().loadPlan3D({
        name: "p",
        floors: floors(),
        activeFloorId: floors()[0]?.id ?? "",
        data: { wallHeight: 1.1, sheets: [] },
      }),
    () => store().updatePlan3D({ wallHeight: 1 + roll(), sheets: [] }),
    () => store().setPlan3DFloor(id(floors())),
    () => store().loadSite(planOf(), "s.dxf"),
    () => store().updateSite({ rotationDeg: roll() * 90 }),
    () => store().removeSite(),
    () => store().ensureScene(),
    () =>
      store().patchScene({
        exposure: roll(),
        cameras: [{ id: `cam-${Math.floor(roll() * 5)}`, fov: 30 }],
        night: roll() > 0.5,
      }),
    () =>
      store().patchScene({
        sun: { dateTime: pick(["2026-01-01T10:00", ""]) },
        environment: pick([null, { intensity: 2 }]),
      }),
    () => now().scene && store().setScene(applyPreset(now().scene as never, pick(STYLE_PRESETS) as never)),
    () => store().setCameraSemantics(id(now().scene?.cameras), { type: "interior" }),
    () => store().normalizeSceneCameras(),
    () => store().addAnnotation(0, at(), pick(["τζάκι", "καναπές 2,4 x 0,9", "Προσοχή"]) ?? ""),
    () => store().addObject(1, at(), "bed", "κρεβάτι"),
    () => store().updateAnnotation(id(now().annotations), { position: at() }),
    () => store().updateAnnotation(id(now().annotations), { text: "φωτιστικό στα 2,2" }),
    () => store().removeAnnotation(id(now().annotations)),
    () => store().addRender({ id: `R${roll()}`, dataUrl: "data:" } as RenderRecord),
    () => store().removeRender(id(now().renders)),
    () => store().addAiImage({ id: `AI${roll()}` } as AiImage),
    () => store().setAiImageExcluded(id(now().aiImages), true),
    () => store().addReferences([{ id: `REF${roll()}` } as ProjectReference]),
    () => store().setAi({ seed: Math.floor(roll() * 100) }),
    () => store().pushChat({ role: "user", text: "…", stage: "bim", at: "" }),
    () => store().completeStage("params"),
    () => store().setProjectName(`Έργο ${roll()}`),
  ];
}

/** What was said and typed beside the steps stays, whatever they do. */
const stepped = ({ ai: _, chat: __, ...project }: Project): string => JSON.stringify(project);

test.each([1, 2, 3])("a hundred mixed actions save, reload and undo to their start, record for record (%i)", (seed) => {
  const roll = dice(seed);
  const all = deeds(roll);
  open();
  /** What each step back must bring again, as it was then. */
  const left: string[] = [];
  const unsubscribe = useStore.subscribe(({ history }, before) => {
    if (history.length > before.history.length) left.push(stepped(before.project));
  });
  for (let i = 0; i < 100; i++) {
    // Two by two, so that the way back reaches to the start.
    if (i % 2 === 0) store().beginGesture();
    all[Math.floor(roll() * all.length)]();
  }
  store().endGesture();
  unsubscribe();
  const { project: made, history, ui } = store();
  expect(ui.error).toBeNull();
  expect(left.length).toBeGreaterThan(30);
  expect(history).toHaveLength(left.length);

  for (const record of left.toReversed()) {
    store().undo();
    expect(stepped(store().project) === record).toBe(true);
    expect(store().project.chat).toEqual(made.chat);
  }
  for (const _ of left) store().redo();
  expect(store().project).toBe(made);

  store().loadProject(JSON.parse(JSON.stringify(made)));
  expect(store().project).toEqual(made);
});

import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { boxes } from "../../shared/meshes/fixtures/meshHouse";
import { takeApart } from "../lib/recordPieces";
import { store } from "../store/store";
import { importModelFile } from "./importModelFile";
import { isModel, openDroppedModel, reimport } from "./modelCommands";
import { modelSource } from "./modelSource";
import type { ModelRequest } from "./modelWorker";

/** Does the worker's work when it is told to. */
class SlowWorker {
  static last: SlowWorker;
  onmessage: (event: { data: unknown }) => void = () => {};
  request?: ModelRequest;
  terminate = vi.fn();

  constructor() {
    SlowWorker.last = this;
  }

  postMessage(request: ModelRequest): void {
    this.request = request;
  }

  async finish(): Promise<void> {
    const [file, params, options] = this.request!;
    const onProgress = (progress: number) => this.onmessage({ data: { progress } });
    onProgress(0.4);
    expect(store().ui.busy).toBe("Εισαγωγή σπίτι.obj… 40 %");
    const messages = await importModelFile(await modelSource(file), params, options).then(
      (result) => [...takeApart(result)],
      (error: Error) => [{ failure: error.message }],
    );
    for (const data of messages) this.onmessage({ data });
  }
}

beforeEach(() => {
  vi.stubGlobal("Worker", SlowWorker);
  store().newProject();
});
afterEach(() => vi.unstubAllGlobals());

const { positions, indices } = boxes(0, 3, ["0 0, 8 6"]);
const rows = (key: string, list: readonly number[], add = 0) =>
  Array.from({ length: list.length / 3 }, (_, i) => `${key} ${list.slice(3 * i, 3 * i + 3).map((v) => v + add).join(" ")}`); // biome-ignore format: one line
const house = new File([[...rows("v", positions), ...rows("f", indices, 1)].join("\n")], "σπίτι.obj");

it("makes a dropped model the project, and reads it again in another way", async () => {
  const opening = openDroppedModel(house);
  await SlowWorker.last.finish();
  await opening;
  const { project, ui } = store();
  expect([project.name, project.source, ui.stage, ui.busy, ui.cancel]).toEqual(["σπίτι", "mesh", "bim", null, null]);
  expect(project.bim?.bbox).toMatchObject({ maxX: 8 });
  expect(project.chat).toMatchObject([
    { role: "system", text: expect.stringMatching(/^Εισαγωγή σπίτι\.obj: .*\n• Άξονας/) },
  ]);

  const again = reimport({ unitScale: 0.01 });
  await SlowWorker.last.finish();
  await again;
  expect(store().project.bim?.bbox).toMatchObject({ maxX: 0.08 });

  // It isn't another project's file.
  store().newProject();
  await reimport({});
  expect(store().ui.toast).toBe("Άνοιξε ξανά το αρχείο για να αλλάξεις μονάδες/υλικά.");
});

it.each<[string, () => void, string]>([
  ["the user cancels", () => store().ui.cancel?.(), "Η εισαγωγή του «σπίτι.obj» ακυρώθηκε."],
  [
    "another project is opened",
    () => store().newProject(),
    "Το «σπίτι.obj» δεν φορτώθηκε, γιατί στο μεταξύ άλλαξε το έργο.",
  ],
])("leaves the project as it is when %s", async (_, act, told) => {
  const opening = openDroppedModel(house);
  const finished = SlowWorker.last.finish();
  act();
  await finished;
  await opening;
  expect([store().project.bim, store().ui.toast, store().ui.busy]).toEqual([null, told, null]);
  expect(SlowWorker.last.terminate).toHaveBeenCalled();
});

it("tells why a file is no building, and changes nothing", async () => {
  const { project } = store();
  const opening = openDroppedModel(new File(["v 0 0 0"], "σπίτι.obj"));
  await SlowWorker.last.finish();
  await opening;
  expect(store().ui.error).toBe("Σφάλμα εισαγωγής μοντέλου: Το αρχείο δεν περιέχει γεωμετρία (meshes).");
  expect(store().project).toBe(project);
});

it("knows models by their endings", () => {
  expect(["a.IFC", "a.ifczip", "a.glb", "a.obj.dxf", "ifc"].map((name) => isModel({ name }))).toEqual([
    true,
    true,
    true,
    false,
    false,
  ]);
});

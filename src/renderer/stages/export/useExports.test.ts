import { beforeEach, expect, it, vi } from "vitest";
import { bimOf } from "../../../shared/bim/fixtures/bimOf";
import type { Viewport3DHandle } from "../../graphics/view/viewport3DHandle";
import { store } from "../../store/store";
import { exportQuantities, saveElevations } from "./exportActions";
import { exportIfc, saveIfc } from "./exportIfc";
import { runExport } from "./useExports";

const exportText = vi.fn();

// The reset also drops the recorded calls, so calls[0] belongs to the present test. The model is
// loaded after newProject, as a new project has none to export.
beforeEach(() => {
  vi.stubGlobal("requestAnimationFrame", (work: () => void) => setTimeout(work));
  vi.stubGlobal("window", { tirva: { project: { exportText } } });
  exportText.mockReset().mockResolvedValue("/home/α.ifc");
  store().newProject();
  store().loadModel(bimOf(), "ifc", {}, "Α/Β: τελικό?.ifc");
});

/**
 * Reads the store anew at each call, since its state changes while an export runs.
 */
const outcome = () => ({
  error: store().ui.error,
  toast: store().ui.toast,
  isDone: !!store().project.stageStamps.export,
});

it("completes the stage once a file is saved, under a name that every system takes", async () => {
  await runExport("ifc", saveIfc);
  expect(outcome()).toEqual({ error: null, toast: "IFC αποθηκεύτηκε: /home/α.ifc", isDone: true });
  expect(exportText.mock.calls[0][1]).toBe("Α_Β_ τελικό_.ifc");
});

// A null answer means that nobody chose a place: no error, but no stamp either. A rejection puts
// its message into the store.
it.each([
  ["a closed dialog", async () => null, null],
  ["a full disk", () => Promise.reject(new Error("Ο δίσκος είναι γεμάτος.")), "Ο δίσκος είναι γεμάτος."],
])("doesn't after %s", async (_, answer, error) => {
  exportText.mockImplementation(answer);
  await runExport("ifc", saveIfc);
  expect(outcome()).toEqual({ error, toast: null, isDone: false });
  // This action puts words of its own before the reason; without a reason the expected error stays
  // null.
  await exportQuantities("csv");
  expect(outcome().error).toEqual(error && `Οι ποσότητες δεν αποθηκεύτηκαν: ${error}`);
});

it("stamps neither a project that was opened meanwhile, nor the stage for the menu's export", async () => {
  // Only the first save opens a new project while it is awaited. That project has no model, so the
  // menu's export after it ends in an error.
  exportText.mockImplementationOnce(async () => {
    store().newProject();
    return "/home/α.ifc";
  });
  await runExport("ifc", saveIfc);
  expect(outcome().isDone).toBe(false);
  await exportIfc();
  expect(outcome()).toEqual({ error: "Δεν υπάρχει μοντέλο BIM για εξαγωγή.", toast: null, isDone: false });
});

it("ends quietly when the stage is left while its view is drawn", async () => {
  // The view vanishes before the capture fails, as when its component unmounts. The getter passed
  // below then answers null, and the failure must not reach the user.
  let view: Viewport3DHandle | null = {
    viewport: {},
    whenSettled: async () => {},
    captureOrtho: async () => {
      view = null;
      throw new Error("no viewport");
    },
  } as never;
  await runExport("elevations", (project) => saveElevations(project, () => view));
  expect(outcome()).toEqual({ error: null, toast: null, isDone: false });
});

import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { Floor, RenderRecord } from "../../shared/project/project";
import type { StoreState } from "../store/state";

vi.mock("../lib/storeTyped", () => ({ storeTyped() {} }));

/** Notes what reaches the disk; a write lasts until it is told to end. */
class FakeHost {
  written: { name: string; work: string }[] = [];
  taken: { name: string; label: string; stage: string }[] = [];
  failure: Error | null = null;
  private ends: (() => void)[] = [];
  slow = false;

  readonly snapshots = {
    autosave: async (text: Iterable<string>, { work }: { work: string }) => {
      const { name } = JSON.parse([...text].join(""));
      if (this.slow) await new Promise<void>((end) => this.ends.push(end));
      if (this.failure) throw this.failure;
      this.written.push({ name, work });
      return { at: "2026-01-01T10:00:00.000Z", size: 7 };
    },
    add: async (text: Iterable<string>, label: string, stage: string) => {
      if (this.failure) throw this.failure;
      this.taken.push({ name: JSON.parse([...text].join("")).name, label, stage });
    },
  };

  get writing() {
    return this.ends.length;
  }
  finishWrite = async () => {
    this.ends.shift()?.();
    await vi.advanceTimersByTimeAsync(0);
  };
}

let host: FakeHost;
let page: EventTarget & { tirva?: FakeHost };

async function openPage() {
  vi.resetModules();
  const { useStore } = await import("../store/store");
  const { startAutosave, useAutosave, autosaveNow } = await import("./autosave");
  const stop = startAutosave();
  const names = () => host.written.map(({ name }) => name);
  const store = () => useStore.getState();
  return {
    store,
    /** Opens a project and changes it. */
    workOn(id: string, name = id) {
      store().loadProject(plans(id, "as it was opened"));
      store().setProjectName(name);
    },
    set: useStore.setState,
    status: useAutosave.getState,
    stop,
    autosaveNow,
    names,
  };
}

const close = () => (page.dispatchEvent(new Event("beforeunload", { cancelable: true })) ? "closed" : "held");

const floor = { id: "f1", name: "Ισόγειο", dxf: { fileName: "a.dxf" }, interpretation: {} } as Floor;
const plans = (id: string, name = id) => ({ id, name, floors: [floor] });

beforeEach(() => {
  vi.useFakeTimers();
  host = new FakeHost();
  page = Object.assign(new EventTarget(), { tirva: host });
  vi.stubGlobal("window", page);
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test("changes less than six seconds apart are one write, six seconds after the last", async () => {
  const { store, names, status } = await openPage();
  store().loadProject(plans("a"));
  for (let i = 0; i < 10; i++) {
    await vi.advanceTimersByTimeAsync(2000);
    store().setProjectName(`name ${i}`);
  }
  await vi.advanceTimersByTimeAsync(5999);
  expect(names()).toEqual([]);
  expect(status().pending).toBe(true);
  await vi.advanceTimersByTimeAsync(1);
  expect(names()).toEqual(["name 9"]);
  expect(status()).toMatchObject({ pending: false, lastSize: 7, error: null });
});

test("an image that was paid for is written at once", async () => {
  const { store, status } = await openPage();
  store().loadProject(plans("a"));
  store().addAiImage({ cameraId: "C", dataUrl: "data:," } as never);
  await vi.advanceTimersByTimeAsync(0);
  expect(host.written).toHaveLength(1);
  expect(status().pending).toBe(false);
});

test("an empty project is never written, and the window closes over it", async () => {
  const { store, names, status } = await openPage();
  store().setProjectName("nothing in it");
  expect(close()).toBe("closed");
  await vi.advanceTimersByTimeAsync(6000);
  expect(names()).toEqual([]);
  expect(status()).toMatchObject({ pending: false, lastAt: null });
});

test.each(["another", "the same"])("work that is left for %s project before its save is saved first", async (id) => {
  const { store, workOn, names } = await openPage();
  workOn("the same", "a day's work");
  store().loadProject(plans(id, "opened"));
  await vi.advanceTimersByTimeAsync(6000);
  expect(names()).toEqual(["a day's work"]);
  store().setProjectName("changed");
  await vi.advanceTimersByTimeAsync(6000);
  expect(names()).toEqual(["a day's work", "changed"]);
  const [left, now] = host.written.map(({ work }) => work);
  expect(left).not.toBe(now);
});

test("work that was kept goes on under its name", async () => {
  const { store } = await openPage();
  store().loadProject(plans("a"), "its name");
  store().setProjectName("continued");
  await vi.advanceTimersByTimeAsync(6000);
  expect(host.written).toMatchObject([{ name: "continued", work: "its name" }]);
});

test("only one write runs; what changed meanwhile follows, and pending says so to the end", async () => {
  const { store, workOn, names, status } = await openPage();
  host.slow = true;
  workOn("a", "first");
  await vi.advanceTimersByTimeAsync(6000);
  store().setProjectName("second");
  await vi.advanceTimersByTimeAsync(6000);
  store().setProjectName("third");
  await vi.advanceTimersByTimeAsync(6000);
  expect(host.writing).toBe(1);
  await host.finishWrite();
  expect(status().pending).toBe(true);
  await host.finishWrite();
  expect(names()).toEqual(["first", "third"]);
  expect(status().pending).toBe(false);
});

test("a window that closes before the save is held until the newest state is on disk", async () => {
  const { store, names } = await openPage();
  store().loadProject(plans("a"));
  store().setProjectName("last words");
  expect(close()).toBe("held");
  await vi.advanceTimersByTimeAsync(0);
  expect(names()).toEqual(["last words"]);
  expect(close()).toBe("closed");
});

test("a window whose last changes the disk doesn't take stays once, and tries again later", async () => {
  const { store, workOn, names } = await openPage();
  host.failure = new Error("ENOSPC");
  workOn("a");
  await vi.advanceTimersByTimeAsync(6000);
  store().setError(null);
  expect(close()).toBe("held");
  await vi.advanceTimersByTimeAsync(500);
  expect(store().ui.error).toBe("Αυτόματη αποθήκευση: ENOSPC");
  expect(close()).toBe("closed");

  host.failure = null;
  await vi.advanceTimersByTimeAsync(30_000);
  expect(close()).toBe("held");
  await vi.advanceTimersByTimeAsync(0);
  expect(names()).toEqual(["a"]);
  expect(close()).toBe("closed");
});

test("a full disk is told once and the next change tries again", async () => {
  const { store, workOn, names, status } = await openPage();
  host.failure = new Error("ENOSPC");
  workOn("a");
  await vi.advanceTimersByTimeAsync(6000);
  expect(status()).toMatchObject({ pending: false, error: "ENOSPC" });
  expect(store().ui.error).toBe("Αυτόματη αποθήκευση: ENOSPC");
  store().setError(null);
  store().setProjectName("b");
  await vi.advanceTimersByTimeAsync(6000);
  expect(store().ui.error).toBeNull();
  host.failure = null;
  store().setProjectName("c");
  await vi.advanceTimersByTimeAsync(6000);
  expect(names()).toEqual(["c"]);
  expect(status().error).toBeNull();
});

test("going on to a later stage keeps a snapshot when the project has changed since the last one", async () => {
  const { store, status } = await openPage();
  const go = async (stage: "bim" | "scene") => {
    store().setStage(stage);
    await vi.advanceTimersByTimeAsync(10);
  };
  store().loadProject(plans("a"));
  await go("bim");
  await go("scene");
  await go("bim");
  store().pushChat({ role: "user", text: "no step back, no snapshot", stage: "bim", at: "" });
  await go("scene");
  expect(host.taken).toMatchObject([{ label: "Μετά το στάδιο «Ερμηνεία»", stage: "interpret" }]);
  store().setProjectName("changed");
  await go("bim");
  await go("scene");
  expect(host.taken.slice(1)).toMatchObject([{ label: "Μετά το στάδιο «BIM»", stage: "bim" }]);
  expect(status().snapshotsTaken).toBe(2);
});

test("what is loaded over is kept as a version, also for the same drawings, and a step back to it is none", async () => {
  const { store } = await openPage();
  store().loadProject(plans("a"));
  store().loadPlan3D({ name: "new", floors: [floor], activeFloorId: "f1", data: { wallHeight: 1, sheets: [] } });
  await vi.advanceTimersByTimeAsync(10);
  store().undo();
  await vi.advanceTimersByTimeAsync(10);
  expect(host.taken).toMatchObject([{ label: "Πριν από νέο σχέδιο ή μοντέλο", stage: "interpret" }]);
});

test.each<[string, (store: () => StoreState) => void]>([
  ["something else is done", (store) => store().setProjectName("other")],
  ["it is saved", () => {}],
  ["another project is opened", (store) => store().newProject()],
])("what was undone to the end is kept as a version when %s", async (_, act) => {
  const { store } = await openPage();
  store().loadProject(plans("a"));
  for (const name of "12345") store().setProjectName(`step ${name}`);
  for (let i = 0; i < 5; i++) store().undo();
  act(store);
  await vi.advanceTimersByTimeAsync(6000);
  expect(host.taken).toMatchObject([{ name: "step 5", label: "Πριν από τις αναιρέσεις" }]);
});

test("renders alone are saved but make no snapshot", async () => {
  const { store, names } = await openPage();
  store().addRender({ id: "R1", dataUrl: "" } as RenderRecord);
  store().setStage("export");
  await vi.advanceTimersByTimeAsync(6000);
  expect(names()).toHaveLength(1);
  expect(host.taken).toEqual([]);
});

test("a second start does nothing, and neither does its stop", async () => {
  const { workOn, names } = await openPage();
  const { startAutosave } = await import("./autosave");
  startAutosave()();
  workOn("a");
  await vi.advanceTimersByTimeAsync(6000);
  expect(names()).toHaveLength(1);
});

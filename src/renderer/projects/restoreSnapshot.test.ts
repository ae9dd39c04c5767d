/*
 * Runs restoreSnapshot on the real store, with a host whose copies live in a Map. Each test starts
 * with 40 copies and an open project named "now", so that one more copy pushes out the oldest.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { useStore } from "../store/store";
import { restoreSnapshot } from "./restoreSnapshot";

const floors = [{ id: "f1", dxf: {}, interpretation: {} }];
const project = (name: string) => ({ id: "p", name, floors });
/** Keeps 40 copies, as the host does; the oldest stands first. */
let copies: Map<string, string>;
let diskFull = false;
/**
 * Called once a copy is stored but before `add` resolves, which is where the project can change
 * under a running restore.
 */
let onWrite: (() => void) | null = null;

const snapshots = {
  add: async (text: Iterable<string>, label: string) => {
    if (diskFull) throw new Error("ENOSPC");
    // A second copy under the same label replaces the first, so the tests read the last one
    // written.
    copies.set(label, [...text].join(""));
    onWrite?.();
    // A Map lists its keys in insertion order: the 41st copy drops "0".
    if (copies.size > 40) copies.delete([...copies.keys()][0]);
  },
  read: async (file: string) => {
    const text = copies.get(file);
    if (!text) throw new Error("ENOENT");
    return new Blob([text]);
  },
  autosave: async () => ({ at: "", size: 0 }),
};

beforeEach(() => {
  vi.stubGlobal("window", { tirva: { snapshots } });
  diskFull = false;
  copies = new Map(Array.from({ length: 40 }, (_, i) => [`${i}`, JSON.stringify(project(`version ${i}`))]));
  useStore.getState().loadProject(project("now"));
});
afterEach(() => vi.unstubAllGlobals());

test("the oldest of a full history can be restored, and the open project is kept", async () => {
  // Were "0" read only after the open project is kept, it would be gone by then and `read` would
  // reject.
  await restoreSnapshot("0");
  expect(useStore.getState().project.name).toBe("version 0");
  expect(useStore.getState().history).toEqual([]);
  expect(JSON.parse(copies.get("Πριν την επαναφορά") ?? "")).toMatchObject({ name: "now" });
});

test("nothing is replaced when the open project can't be kept", async () => {
  diskFull = true;
  await expect(restoreSnapshot("3")).rejects.toThrow("ENOSPC");
  expect(useStore.getState().project.name).toBe("now");
});

test("work that ends while the copy is written is kept too", async () => {
  onWrite = () => {
    // Changes the project during the first write only; the second pass then finds it unchanged and
    // the loop ends.
    onWrite = null;
    useStore.getState().setProjectName("now, with an image more");
  };
  await restoreSnapshot("3");
  expect(JSON.parse(copies.get("Πριν την επαναφορά") ?? "").name).toBe("now, with an image more");
});

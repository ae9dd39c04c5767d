import { existsSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { beforeEach, describe, expect, it, onTestFinished, vi } from "vitest";
import type { Project } from "../../shared/project/project";
import { summaryOf, workOf } from "../../shared/project/snapshot";
import { temporaryFolder } from "../fixtures/folder";
import { snapshotHandlers } from "./snapshotHandlers";

const project = (id: string, name = id, renders = 0) =>
  ({ id, name, updatedAt: `of ${name}`, floors: [{}], renders: Array(renders).fill({}) }) as unknown as Project;

let folder: string;
const start = () => snapshotHandlers(folder);
const save = (host: ReturnType<typeof start>, work: string, id: string, name = id) =>
  host["snap:autosave"](project(id, name), { ...summaryOf(project(id, name)), work });
const recordIn = async (stored: Promise<Blob | null> | Blob | null) =>
  JSON.parse((await (await stored)?.text()) ?? "null");
beforeEach(() => {
  folder = temporaryFolder();
});

describe("the autosave", () => {
  it("is the project as it came, told by its counts", async () => {
    const host = start();
    expect(await host["snap:autosaveInfo"]()).toBeNull();
    expect(await host["snap:readAutosave"]()).toBeNull();
    const text = JSON.stringify(project("a", "Οικία", 2));
    const pieces = [text.slice(0, 20), text.slice(20)];
    const { size } = await host["snap:autosave"](pieces, summaryOf(project("a", "Οικία", 2)));
    expect(size).toBe(text.length);
    expect(readFileSync(join(folder, "autosave", "current.tirva.json"), "utf8")).toBe(text);
    expect(await host["snap:autosaveInfo"]()).toMatchObject({
      name: "Οικία",
      label: "autosave",
      size: Buffer.byteLength(text),
      counts: { floors: 1, walls: 0, renders: 2 },
    });
    rmSync(join(folder, "autosave", "current.meta.json"));
    expect(await host["snap:autosaveInfo"]()).toMatchObject({ projectId: "a", at: "of Οικία" });
    await host["snap:clearAutosave"]();
    expect(readdirSync(join(folder, "autosave"))).toEqual([]);
  });

  it("never stands beside the description of another text, also when it can't be written", async () => {
    const host = start();
    await save(host, "w1", "a");
    const cutShort = function* () {
      yield '{"id":';
      throw new Error("ENOSPC");
    };
    await expect(host["snap:autosave"](cutShort(), summaryOf(project("b")))).rejects.toThrow("ENOSPC");
    expect(readdirSync(join(folder, "autosave"))).toEqual(["current.meta.json", "current.tirva.json"]);
    expect(await host["snap:autosaveInfo"]()).toMatchObject({ name: "a", work: "w1" });
  });

  it.each(["{}", "null", "[]", '{"counts":'])("stands beside a damaged description: %s", async (damaged) => {
    const host = start();
    await save(host, "w1", "a");
    writeFileSync(join(folder, "autosave", "current.meta.json"), damaged);
    await save(host, "w2", "b");
    expect(await host["snap:autosaveInfo"]()).toMatchObject({ name: "b", older: [{ name: "a" }] });
  });

  it("is written over by its own work alone, also when another opened the same file", async () => {
    const host = start();
    await save(host, "w1", "a", "an hour");
    await save(host, "w1", "a", "a day");
    await save(host, "w2", "a", "from its file");
    expect(await start()["snap:autosaveInfo"]()).toMatchObject({ name: "from its file", older: [{ name: "a day" }] });
    expect(await recordIn(host["snap:readAutosave"]("w1"))).toMatchObject({ name: "a day" });
    // It is recovered, and goes on.
    await save(host, "w1", "a", "a day more");
    const info = await host["snap:autosaveInfo"]();
    expect([info, ...(info?.older ?? [])].map((copy) => copy?.name)).toEqual(["a day more", "from its file"]);
  });

  it("of an older version, which named no work, is kept and found", async () => {
    await start()["snap:autosave"](project("a", "crashed"));
    const meta = join(folder, "autosave", "current.meta.json");
    const { work: _, ...older } = JSON.parse(readFileSync(meta, "utf8"));
    writeFileSync(meta, JSON.stringify(older));
    const host = start();
    const crashed = await host["snap:autosaveInfo"]();
    await save(host, "w1", "a");
    expect(await recordIn(host["snap:readAutosave"](crashed ? workOf(crashed) : ""))).toMatchObject({
      name: "crashed",
    });
  });

  it("leaves its place to newer ones, the only one of a project last, and becomes a version of its project", async () => {
    const host = start();
    const copies = ["a1", "b1", "b2", "c1", "d1", "e1", "f1"];
    for (const name of copies) await save(host, name, name[0], name);
    const info = await host["snap:autosaveInfo"]();
    expect([info, ...(info?.older ?? [])].map((copy) => copy?.name)).toEqual(["f1", "e1", "d1", "c1", "b2"]);
    const versions = await Promise.all(["a", "b", "c"].map((id) => host["snap:list"](id)));
    expect(versions.map((list) => list.map(({ name, label }) => `${name}: ${label}`))).toEqual([
      ["a1: Αυτόματη αποθήκευση"],
      ["b1: Αυτόματη αποθήκευση"],
      [],
    ]);
    expect(await recordIn(host["snap:read"](versions[0][0].file))).toMatchObject({ name: "a1" });
  });
});

describe("the history", () => {
  it("keeps the newest 40 of a project", async () => {
    const host = start();
    vi.useFakeTimers({ toFake: ["Date"] });
    for (let i = 0; i < 41; i++) {
      vi.setSystemTime(i);
      await host["snap:add"](project("p/1"), `Έκδοση ${i}`, "bim");
    }
    vi.useRealTimers();
    const list = await host["snap:list"]("p/1");
    expect(list).toHaveLength(40);
    expect([list[0].label, list[39].label]).toEqual(["Έκδοση 40", "Έκδοση 1"]);
    expect(readdirSync(join(folder, "snapshots", "p_1"))).toHaveLength(80);
  });

  it("keeps a new version first after the clock was set back", async () => {
    const host = start();
    vi.useFakeTimers({ toFake: ["Date"] });
    onTestFinished(() => void vi.useRealTimers());
    for (let i = 0; i < 40; i++) await host["snap:add"](project("p"), `Έκδοση ${i}`);
    vi.setSystemTime(Date.now() - 3_600_000);
    const { file } = await host["snap:add"](project("p", "changed"), "Πριν την επαναφορά");
    expect(await recordIn(host["snap:read"](file))).toMatchObject({ name: "changed" });
    const list = await host["snap:list"]("p");
    expect(list).toHaveLength(40);
    expect(list[0]).toMatchObject({ file, name: "changed" });
  });

  it("shows a version whose description a crash took, and removes what was cut short", async () => {
    const host = start();
    const { file, at } = await host["snap:add"](project("p"), "Πριν τη σκηνή");
    rmSync(file.replace(".tirva.", ".meta."));
    writeFileSync(`${file}.tmp`, '{"id":');
    expect(await host["snap:list"]("p")).toMatchObject([{ file, label: "Πριν τη σκηνη", name: "p" }]);
    expect(Date.parse((await host["snap:list"]("p"))[0].at)).toBeCloseTo(Date.parse(at), -3);
    await host["snap:add"](project("p"), "");
    expect(existsSync(`${file}.tmp`)).toBe(false);
  });

  it("reads, removes and clears, and lists nothing whose project is gone", async () => {
    const host = start();
    const first = await host["snap:add"](project(""), "Πριν τη σκηνή: έκδοση 2!", "scene");
    expect(first.file).toMatch(/project.\d{4}-\d\d-\d\dT\d\d-\d\d-\d\d-\d{3}Z__Πριν-τη-σκηνη-εκδοση-2\.tirva\.json$/);
    const second = await host["snap:add"](project(""), "…", "scene");
    expect(second.file).toContain("__snapshot.");
    expect(await recordIn(host["snap:read"](first.file))).toEqual(project(""));
    rmSync(second.file);
    expect(await host["snap:list"]("")).toMatchObject([{ label: "Πριν τη σκηνή: έκδοση 2!", stage: "scene" }]);
    await host["snap:remove"](first.file);
    expect(await host["snap:list"]("")).toEqual([]);
    await host["snap:clear"]("");
    expect(readdirSync(join(folder, "snapshots"))).toEqual([]);
    expect(await host["snap:list"]("unknown")).toEqual([]);
    expect(existsSync(join(folder, "snapshots", "unknown"))).toBe(false);
  });

  it.each([["snapshots", "..", "tirva-config.json"], ["snapshots2", "a.json"], ["snapshots"]])(
    "touches nothing outside its folder: %s %s",
    async (...steps) => {
      writeFileSync(join(folder, "tirva-config.json"), "{}");
      const path = [folder, ...steps].join("/");
      await expect(start()["snap:read"](path)).rejects.toThrow("Μη έγκυρη διαδρομή στιγμιότυπου.");
      await expect(start()["snap:remove"](path)).rejects.toThrow("Μη έγκυρη διαδρομή στιγμιότυπου.");
      expect(existsSync(join(folder, "tirva-config.json"))).toBe(true);
    },
  );
});

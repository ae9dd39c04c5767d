import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { store } from "../store/store";
import { newProject, openProject, recoverProject } from "./projectCommands";

/** Answers of the host, by what was asked for; each comes when the test says. */
const answers = new Map<string, (file: Blob) => void>();
const asked = (what: string) => new Promise<Blob>((resolve) => answers.set(what, resolve));
const arrive = (what: string) => answers.get(what)?.(new Blob([JSON.stringify({ version: 5, name: what })]));

let chosen = "";
const open = (name: string): Promise<void> => {
  chosen = name;
  return openProject();
};

beforeEach(() => {
  vi.stubGlobal("window", { tirva: { project: { open: () => asked(chosen) }, snapshots: { readAutosave: asked } } });
  newProject();
});
afterEach(() => vi.unstubAllGlobals());

it.each([
  ["large small", "small"],
  ["small large", "small"],
])("opens the project that was chosen last, in whatever order they are read: %s", async (order, last) => {
  const opening = [open("large"), open("small")];
  for (const name of order.split(" ")) {
    arrive(name);
    await opening[name === "large" ? 0 : 1];
  }
  expect(store().project.name).toBe(last);
});

it("leaves what was begun after a project was chosen", async () => {
  const opening = open("large");
  newProject();
  store().setProjectName("begun");
  arrive("large");
  await opening;
  expect(store().project.name).toBe("begun");
  expect(store().ui.toast).toContain("δεν άνοιξε");
});

it("goes on with a recovered work under its name", async () => {
  const recovering = recoverProject("w1");
  arrive("w1");
  await recovering;
  expect(store().ui.work).toBe("w1");
  newProject();
  expect(store().ui.work).not.toBe("w1");
});

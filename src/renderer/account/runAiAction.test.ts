/*
 * Drives pressAi and runAiAction against the real store, with a promise that the test resolves
 * itself in place of the paid service. Between the press and the answer the tests press again or
 * change what is open, then look at the result, the busy text and the error line.
 */
import { beforeEach, describe, expect, it, vi } from "vitest";
import { defaultParams } from "../../shared/bim/params";
import { house } from "../../shared/scene/fixtures/house";
import { open, planOf } from "../store/fixtures/opened";
import { store } from "../store/store";
import { type AiWork, pressAi, runAiAction } from "./runAiAction";

const answers = () => {
  let answer: (text: string) => void = () => {};
  const question = new Promise<string>((resolve) => {
    answer = resolve;
  });
  const action = vi.fn(() => runAiAction("Το Claude απαντά…", (ai: AiWork) => ai.answer(question)));
  return { answer, action };
};

beforeEach(() => {
  open({ params: defaultParams() });
  store().loadDxf(planOf(), "a.dxf");
});

it("asks once, however often the button is pressed", async () => {
  const { answer, action } = answers();
  // The first press runs synchronously as far as startWaiting, so the second already finds ui.busy
  // set and returns false without calling the action.
  const pressed = [pressAi(action), pressAi(action)];
  answer("ναι");
  expect(await Promise.all(pressed)).toEqual([true, false]);
  expect(action).toHaveBeenCalledOnce();
});

describe("an answer that comes when", () => {
  const copy = () => store().loadProject(JSON.parse(JSON.stringify(store().project)));
  const takenBack = () => {
    store().loadDxf(planOf(), "b.dxf");
    store().undo();
  };
  it.each([
    ["a new project is open is dropped", () => store().newProject(), false],
    ["a copy of the same file is open is dropped", copy, false],
    ["another model is loaded is dropped", () => store().loadModel(house(), "ifc", {}, "house.ifc"), false],
    ["another drawing has taken the floor's place is dropped", () => store().loadDxf(planOf(), "b.dxf"), false],
    ["a floor was added is used", () => store().loadDxf(planOf(), "b.dxf", "add"), true],
    ["the load was taken back is used", takenBack, true],
  ])("%s", async (_, change, isUsed) => {
    // Only Date is faked, so promises still settle as usual. During change() the clock reads a
    // second later than at the press, however fast the test runs.
    vi.useFakeTimers({ now: Date.now() + 1000, toFake: ["Date"] });
    const { answer, action } = answers();
    const pressed = pressAi(action);
    change();
    vi.useRealTimers();
    // What is open now needn't wait for it.
    if (!isUsed) expect(store().ui.busy).toBeNull();
    answer("ναι");
    expect(await pressed).toBe(isUsed);
    expect(store().ui.error).toEqual(isUsed ? null : expect.stringContaining("τα credits της χρεώθηκαν"));
  });
});

it("ends its own words alone", async () => {
  const late = answers();
  const dropped = pressAi(late.action);
  store().newProject();
  const next = answers();
  const pressed = pressAi(next.action);
  late.answer("αργά");
  await dropped;
  // The dropped run calls waiting.end() once more in its finally, after the next run has begun to
  // wait. That must not clear the newer text.
  expect(store().ui.busy).toBe("Το Claude απαντά…");
  next.answer("ναι");
  await pressed;
  expect(store().ui.busy).toBeNull();
});

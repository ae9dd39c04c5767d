/*
 * Runs `sendChat` and `turnsOf` against the real store, with the assistant's service replaced by
 * the mock `ask`. A test queues what the service will answer, sends a question, and then looks at
 * the project, at the chat, at what undo gives back, or at the request that the mock received. The
 * steps of the history matter most: an answer that changes the project has to be one step, apart
 * from the user's own edits around it.
 */
import { beforeEach, describe, expect, it, vi } from "vitest";
import type { ChatResult } from "../../../shared/ai/chat";
import type { BimModel } from "../../../shared/bim/model";
import { defaultParams } from "../../../shared/bim/params";
import type { ChatMessage } from "../../../shared/project/project";
import { emptySurroundings } from "../../../shared/scene/surroundings";
import { open, planOf } from "../../store/fixtures/opened";
import { store } from "../../store/store";
import { sendChat, turnsOf } from "./sendChat";

/**
 * Shared by the tests; the reset before each one drops queued answers and past calls, so
 * `lastCall` belongs to the running test.
 */
const ask = vi.fn();
vi.stubGlobal("window", { tirva: { claude: { chat: ask } } });
// Still runs the callback later, as a frame would; calling `run` at once would change the order of
// things.
vi.stubGlobal("requestAnimationFrame", (run: () => void) => setTimeout(run));

/**
 * Serves one call: a second question without another `answers` would get `undefined`. `satisfies`
 * checks the shape, which the untyped mock would not.
 */
const answers = (toolCalls: ChatResult["toolCalls"], text = "") =>
  ask.mockResolvedValueOnce({ text, toolCalls, model: "m" } satisfies ChatResult);

const line = (role: ChatMessage["role"], text: string): ChatMessage => ({ role, text, stage: "bim", at: "" });
/**
 * `sendChat` stores the outcome of a call under `input`, so these are the lines about what
 * happened and not the arguments sent.
 */
const told = () =>
  store()
    .project.chat.at(-1)
    ?.toolCalls?.map(({ input }) => input);
const bim = () => store().project.bim as BimModel;

beforeEach(() => {
  ask.mockReset();
  open({ params: defaultParams() });
  // The plan comes before the model that is built from it. Without a model `applyAll` would return
  // early, and neither the rebuilding nor the withdrawal of openings would be tested.
  store().loadDxf(planOf(), "a.dxf");
  store().rebuildBim();
  store().ensureScene();
});

describe("an answer with tools", () => {
  it("is one step back, with the new model, and no part of what the user is typing", async () => {
    // The name is half typed when the question goes out, so the answer falls in the middle of an
    // open gesture.
    store().beginGesture();
    store().setProjectName("Σπίτ");
    answers([
      { name: "add_opening", input: { kind: "door", x: 2.5, y: 2 } },
      { name: "rename_room", input: { x: 2, y: 2, name: "ΓΡΑΦΕΙΟ" } },
      { name: "dance", input: {} },
    ]);
    await sendChat("άλλαξέ το", "bim");
    store().setProjectName("Σπίτι");
    expect(told()).toEqual([
      expect.stringContaining("Δεν χώρεσε άνοιγμα"),
      "Χώρος στο (2.0, 2.0) → «ΓΡΑΦΕΙΟ»",
      "Άγνωστο εργαλείο dance",
    ]);
    // The call did add the opening; it was withdrawn after the rebuilt model had no place for it,
    // which leaves an empty list.
    expect(store().project.floors[0].interpretation.overrides?.extraOpenings).toEqual([]);
    const rooms = () => bim().spaces.map(({ name }) => name);
    expect(rooms()).toContain("ΓΡΑΦΕΙΟ");
    // The first undo takes back the rest of the typing, from «Σπίτι» to «Σπίτ», and the renamed
    // room stays. The second takes back the answer and leaves the name alone.
    store().undo();
    expect([store().project.name, rooms().includes("ΓΡΑΦΕΙΟ")]).toEqual(["Σπίτ", true]);
    store().undo();
    expect([store().project.name, rooms().includes("ΓΡΑΦΕΙΟ")]).toEqual(["Σπίτ", false]);
  });

  it("that the user took back isn't asked for again", async () => {
    answers([], "Καλημέρα!");
    await sendChat("καλημέρα", "bim");
    store().setProjectName("Σπίτι");
    answers([{ name: "update_scene", input: { patch: { exposure: 2 } } }]);
    await sendChat("πιο φωτεινό", "bim");
    const { chat } = store().project;
    // Takes back the exposure, and with it the question and answer tied to that step, then the
    // name. The greeting stays in the chat, as an answer without tools makes no step.
    store().undo();
    store().undo();
    answers([]);
    store().redo();
    await sendChat("πόσα τετραγωνικά;", "bim");
    const said = ask.mock.lastCall?.[0].messages.map(({ content }: { content: string }) => content);
    expect(said).toEqual(["καλημέρα", "Καλημέρα!", "πόσα τετραγωνικά;"]);
    // The talk in between made no step either, so the exposure can still be redone. Its two lines
    // return to their old place: the four earlier lines first, then the two new ones.
    store().redo();
    expect(store().project.chat).toEqual([...chat, ...store().project.chat.slice(-2)]);
  });

  it("that changes nothing says so, also to the assistant", async () => {
    answers([{ name: "set_layer_roles", input: { layers: [{ name: "ΤΟΙΧΟΙ", role: "wall" }] } }]);
    await sendChat("οι τοίχοι είναι στο ΤΟΙΧΟΙ", "interpret");
    expect(store().project.chat.at(-1)?.text).toBe("Δεν άλλαξε τίποτα στο έργο.");
    answers([{ name: "set_wall_thickness", input: { exterior: 0.3, interior: 0.1 } }], "Έγινε.");
    await sendChat("Πάχος εξωτερικών 0.30", "bim");
    // The step that `set_wall_thickness` may leave doesn't count as done, because its result is
    // vain. The assistant's own words stay, and the correction goes below them.
    expect(store().project.chat.at(-1)?.text).toBe("Έγινε.\nΔεν άλλαξε τίποτα στο έργο.");
    expect(told()).toEqual([expect.stringContaining("έμειναν όπως είναι")]);
    // Message 1 is the answer to the first question; `turnsOf` has added the outcome of its tools
    // to it.
    expect(ask.mock.lastCall?.[0].messages[1].content).toContain("δεν υπάρχει «ΤΟΙΧΟΙ»");
  });

  it("that only speaks of the surroundings is a step of its own, and tells what went", async () => {
    const item = { dir: "N", kind: "road", text: "στενός", source: "user" } as const;
    store().setAi({ surroundings: { ...emptySurroundings(), items: [item] } });
    store().setProjectName("Σπίτι");
    answers([{ name: "set_surroundings", input: { replace: true, neighbourhood: "νησί" } }]);
    await sendChat("είναι σε νησί", "scene");
    expect(told()).toEqual(["Περιβάλλων χώρος: αφαιρέθηκαν: north: road — στενός · περιοχή: νησί"]);
    store().undo();
    expect([store().project.name, store().project.ai.surroundings?.items]).toEqual(["Σπίτι", [item]]);
  });

  it("means the floor and the notes that it was asked about", async () => {
    store().loadDxf(planOf(), "b.dxf", "add");
    const [first, second] = store().project.floors;
    store().setActiveFloor(first.id);
    store().rebuildBim();
    for (const name of ["Α", "Β", "Γ", "Δ"]) store().addAnnotation(0, [2, 2], name);
    ask.mockImplementationOnce(async () => {
      // The user changes floor while the answer is on its way. `askedNow` was taken before the
      // request, so the door still belongs to `first`.
      store().setActiveFloor(second.id);
      // Both numbers mean the list as it was when asked. Counted anew after Α is gone, 2 would be
      // Γ, and Β and Δ would remain.
      const toolCalls = [
        { name: "remove_annotation", input: { n: 1 } },
        { name: "remove_annotation", input: { n: 2 } },
        { name: "add_opening", input: { kind: "door", x: 8.1, y: 2 } },
      ];
      return { text: "", toolCalls, model: "m" };
    });
    await sendChat("σβήσε τις δύο πρώτες", "bim");
    expect(store().project.annotations.map(({ text }) => text)).toEqual(["Γ", "Δ"]);
    const added = store().project.floors.map(({ interpretation }) => interpretation.overrides?.extraOpenings.length);
    // `undefined` shows that the second floor got no overrides at all.
    expect(added).toEqual([1, undefined]);
    expect(told()?.[2]).toBe("Προστέθηκε πόρτα 0.9 m στο (8.10, 2.00)");
  });
});

it("keeps the question once when no answer comes, and joins the next one to it", async () => {
  // Two failures with the same question: the second finds it as the last user line and doesn't add
  // it again.
  ask.mockRejectedValueOnce(new Error("Ανεπαρκή credits")).mockRejectedValueOnce(new Error("Ανεπαρκή credits"));
  await expect(sendChat("ένα", "bim")).rejects.toThrow("Ανεπαρκή credits");
  await expect(sendChat("ένα", "bim")).rejects.toThrow("Ανεπαρκή credits");
  expect(store().ui.busy).toBeNull();
  answers([]);
  await sendChat("δύο", "bim", ["iVBO"]);
  // Both questions are user lines with no answer between them, so `turnsOf` joins them into one
  // turn.
  expect(ask.mock.lastCall?.[0]).toMatchObject({
    messages: [{ role: "user", content: "ένα\nδύο 🖼" }],
    images: ["iVBO"],
    context: expect.stringContaining("BIM: Building footprint"),
  });
  expect(store().project.chat.map(({ text }) => text)).toEqual(["ένα", "δύο 🖼", "…"]);
});

it("sends what was said last, from the user on and in turns", () => {
  // Even numbers are the user's, odd ones the assistant's. The system line is dropped before the
  // cut, so of 21 lines the last 16 remain: 5 to 19 and «τέλος». As 5 is the assistant's, an
  // opening user turn is put in front, which makes 17.
  const log = Array.from({ length: 20 }, (_, i) => line(i % 2 ? "assistant" : "user", `${i}`));
  const turns = turnsOf([...log, line("system", "σημείωση"), line("user", "τέλος")]);
  expect(turns[0]).toEqual({ role: "user", content: "(έναρξη συνομιλίας)" });
  expect(turns.slice(1).map(({ content }) => content)).toEqual([
    ...Array.from({ length: 15 }, (_, i) => `${i + 5}`),
    "τέλος",
  ]);
});

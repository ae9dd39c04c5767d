import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { watchGestures } from "./gestures";
import { useStore } from "./store";

const TARGETS = {
  field: { matches: (selector: string) => selector.startsWith("input:not") },
  slider: { matches: (selector: string) => selector === "input[type=range]" },
  canvas: { matches: () => false },
};
const page = new EventTarget();
let stop = () => {};

beforeEach(() => {
  vi.stubGlobal("window", page);
  useStore.getState().newProject();
  stop = watchGestures();
});
afterEach(() => {
  stop();
  vi.unstubAllGlobals();
});

/** An act is an event and what it happens on ("pointerdown:canvas"), or a name that the project takes. */
function play(acts: string): void {
  for (const act of acts.split(" ")) {
    const [type, on, key] = act.split(":");
    if (!on) {
      useStore.getState().setProjectName(type);
      continue;
    }
    const event = Object.assign(new Event(type), { key, repeat: key === "repeat" });
    page.dispatchEvent(Object.defineProperty(event, "target", { value: TARGETS[on as keyof typeof TARGETS] }));
  }
}

test.each([
  ["changes without a gesture", "a b c", "a b c"],
  ["a drag", "a pointerdown:canvas b c d pointerup:canvas e", "a d e"],
  [
    "a visit to a field, pressed into twice",
    "pointerdown:field focusin:field pointerup:field a b pointerdown:field pointerup:field c focusout:field d",
    "c d",
  ],
  [
    "a field that stores when a drag leaves it",
    "focusin:field pointerdown:canvas typed focusout:field a b pointerup:canvas",
    "typed b",
  ],
  [
    "a slider's arrow key, held and pressed",
    "a keydown:slider b keydown:slider:repeat c keyup:slider keydown:slider d",
    "a c d",
  ],
  ["two messages sent from one field", "focusin:field a b keydown:field:Enter c d keydown:field:Enter e", "b d e"],
])("%s", (_, acts, steps) => {
  play(acts);
  const { history, project } = useStore.getState();
  expect([...history.slice(1), project].map(({ name }) => name).join(" ")).toBe(steps);
});

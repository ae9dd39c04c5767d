/*
 * Tests the preferences store against a fake `window.tirva.prefs` kept in memory: `get` hands out
 * `stored`, and `set` merges a patch into it or throws while `isFull`. The store lives as long as
 * the module, so each test clears its failure and reads it afresh before it starts.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { putPreference, readPreferences, usePreferences } from "./preferences";

let stored: Record<string, string>;
let isFull: boolean;
const set = vi.fn(async (patch: Record<string, string>) => {
  await Promise.resolve();
  if (isFull) throw new Error("Ο δίσκος είναι γεμάτος.");
  // An empty value takes its key out: `{ fitEffort: "" }` leaves only `libraryFolder`.
  stored = Object.fromEntries(Object.entries({ ...stored, ...patch }).filter(([, value]) => value));
  return stored;
});

beforeEach(async () => {
  stored = { libraryFolder: "/old", fitEffort: "high" };
  isFull = false;
  set.mockClear();
  vi.stubGlobal("window", { tirva: { prefs: { get: async () => stored, set } } });
  usePreferences.setState({ failure: null });
  await readPreferences();
});
afterEach(() => vi.unstubAllGlobals());

it("stores only what changed, and shows what others changed meanwhile", async () => {
  stored = { ...stored, libraryFolder: "/new" };
  await putPreference("fitEffort", "");
  expect(set.mock.calls).toEqual([[{ fitEffort: "" }]]);
  expect(usePreferences.getState().prefs).toEqual({ libraryFolder: "/new" });
});

it("writes a typed name in few writes and loses none of its letters", async () => {
  const writes = ["Γ", "Γρ", "Γρα"].map((name) => putPreference("officeName", name));
  writes.push(putPreference("officeContact", "210"));
  expect(usePreferences.getState().prefs.officeName).toBe("Γρα");
  await Promise.all(writes);
  // "Γ" goes out at once. "Γρ" and "Γρα" come while it is being written and share one key of the
  // waiting patch, so the second call holds "Γρα" and the phone.
  expect(set.mock.calls).toEqual([[{ officeName: "Γ" }], [{ officeName: "Γρα", officeContact: "210" }]]);
  expect(stored).toMatchObject({ officeName: "Γρα", officeContact: "210" });
});

it("says when a choice can't be stored, and shows what is", async () => {
  isFull = true;
  await putPreference("officeName", "Γραφείο Ω");
  // The fake throws before it touches `stored`, so the reread drops the name that was already
  // shown.
  expect(usePreferences.getState()).toEqual({
    prefs: stored,
    failure: "Η ρύθμιση δεν αποθηκεύτηκε: Ο δίσκος είναι γεμάτος.",
  });
  isFull = false;
  await putPreference("fitEffort", "medium");
  expect(usePreferences.getState().failure).toBeNull();
});

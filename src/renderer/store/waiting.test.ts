/*
 * Lets two waits overlap on the one shared store while the project changes.
 */
import { expect, it } from "vitest";
import { store } from "./store";
import { startWaiting } from "./waiting";

it("cancels work for a project that is left, and gives back the words of what goes on", () => {
  const saving = startWaiting("Saving…");
  // Its cancel ends it; `saving` has none and so outlasts the new project.
  const importing = startWaiting("Importing…", () => importing.end());
  expect(store().ui.busy).toBe("Importing…");
  store().newProject();
  expect(store().ui).toMatchObject({ busy: "Saving…", cancel: null });
  saving.end();
  expect(store().ui.busy).toBeNull();
});

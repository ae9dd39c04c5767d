import { expect, test } from "vitest";
import { Settling } from "./settling";

test("whoever waits goes on only when the last work that began meanwhile has ended", async () => {
  const view = new Settling();
  await view.settled();
  let isSettled = false;
  view.begin();
  const waiting = view.settled().then(() => {
    isSettled = true;
  });
  view.begin();
  view.end();
  // Replaced by something new in the same moment.
  view.begin();
  await new Promise((resolve) => setTimeout(resolve));
  expect(isSettled).toBe(false);
  view.end();
  await waiting;
});

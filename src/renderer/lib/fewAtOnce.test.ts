import { expect, it } from "vitest";
import { fewAtOnce } from "./fewAtOnce";

it("works on four things at a time, and answers in their order", async () => {
  let [running, most] = [0, 0];
  const answers = await fewAtOnce([9, 1, 5, 3, 2, 8], async (ms) => {
    most = Math.max(most, ++running);
    await new Promise((resolve) => setTimeout(resolve, ms));
    running--;
    return 2 * ms;
  });
  expect(answers).toEqual([18, 2, 10, 6, 4, 16]);
  expect(most).toBe(4);
});

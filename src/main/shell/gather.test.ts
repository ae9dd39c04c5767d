/*
 * Checks that `gather` stops reading once its limit is passed.
 */
import { expect, it } from "vitest";
import { gather } from "./gather";

it("gives up an answer without an end", async () => {
  let sent = 0;
  const endless = async function* () {
    for (; sent < 1000; sent++) yield new Uint8Array(10);
  };
  expect(await gather(endless(), 100)).toBeNull();
  // The eleventh piece makes 110 of 100 bytes and ends the loop; the generator is left at its
  // `yield`, before counting that piece.
  expect(sent).toBe(10);
});

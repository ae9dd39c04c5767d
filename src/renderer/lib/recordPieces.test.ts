import { expect, it } from "vitest";
import { putTogether, takeApart } from "./recordPieces";

it("puts a record together as it was", () => {
  const record = () => ({
    name: "Οικία",
    floors: [
      { entities: Array.from({ length: 5001 }, (_, i) => ({ i })), blocks: { constructor: [Array(2001).fill("a")] } },
    ],
    renders: [{ dataUrl: "A".repeat(1_000_001) }, { dataUrl: "" }],
    bim: null,
  });
  const take = putTogether();
  const answers = [...takeApart(record())].map((message) => take(structuredClone(message)));
  expect(answers.pop()).toEqual(record());
  // The frame, three and two pieces of the lists, and the text.
  expect(answers).toEqual(Array(7).fill(null));
});

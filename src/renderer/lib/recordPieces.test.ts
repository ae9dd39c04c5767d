import { expect, it } from "vitest";
import { putTogether, takeApart } from "./recordPieces";

it("puts a record together as it was, from messages that are never heavy", () => {
  const record = () => ({
    name: "Οικία",
    floors: [
      { entities: Array.from({ length: 5001 }, (_, i) => ({ i })), blocks: { constructor: [Array(2001).fill("a")] } },
    ],
    meshes: Array.from({ length: 30 }, (_, i) => ({ id: `M${i}`, positions: "A".repeat(90_000) })),
    text: "A".repeat(1_000_001),
    bim: null,
  });
  const take = putTogether();
  const messages = [...takeApart(record())];
  expect(Math.max(...messages.map((message) => JSON.stringify(message).length))).toBeLessThan(1_100_000);
  const answers = messages.map((message) => take(structuredClone(message)));
  expect(answers.pop()).toEqual(record());
  // The frame, three, two and three pieces of the lists, and the text.
  expect(answers).toEqual(Array(10).fill(null));
});

import { expect, it } from "vitest";
import { dimension, dxf, insert, line, text } from "../../shared/dxf/fixtures/drawing";
import { readFloor } from "../../shared/project/readFloor";
import { putTogether, takeApart } from "./drawingPieces";

it("puts a drawing together as it was", () => {
  const drawing = dxf({
    blocks: { 7: [line("0 0, 1 0")], DOOR: Array.from({ length: 12_000 }, (_, i) => line(`0 ${i}, 1 0`)) },
    entities: [
      insert("DOOR", "0 0"),
      text("ΣΑΛΟΝΙ", "1 1"),
      dimension("0 0, 5 0"),
      ...Array(5001).fill(line("0 0, 2 0")),
    ],
  });
  const take = putTogether();
  const answers = [...takeApart(readFloor(drawing, "plan.dxf"))].map((message) => take(structuredClone(message)));
  expect(answers.pop()).toEqual(readFloor(drawing, "plan.dxf"));
  expect(new Set(answers)).toEqual(new Set([null]));
  expect(answers.length).toBeGreaterThan(5);
});

import { expect, it } from "vitest";
import { dxf, insert, line, text } from "../dxf/fixtures/drawing";
import { parseDxf } from "../dxf/parse";
import { shownDrawing } from "./hiddenLayers";

const chair = [line("0 0, 1 0", "UPSTAIRS"), line("0 1, 1 1"), text("CHAIR", "0 0", "UPSTAIRS")];

it("leaves out what lies on hidden layers, loose and in blocks, with all that it says", () => {
  const drawing = parseDxf(
    dxf({
      layers: ["SHOWN", { name: "UPSTAIRS", color: -3 }],
      blocks: { CHAIR: chair, LAMP: [text("LAMP", "0 0", "SHOWN")] },
      entities: [
        text("KITCHEN", "0 0", "SHOWN"),
        text("BEDROOM", "0 0", "UPSTAIRS"),
        insert("CHAIR", "0 0", "SHOWN"),
        insert("LAMP", "0 0", "UPSTAIRS"),
      ],
    }),
  );
  const { entities, blocks, texts } = shownDrawing(drawing);
  expect(entities.map(({ kind }) => kind)).toEqual(["text", "insert"]);
  expect(blocks.CHAIR.entities).toMatchObject([{ kind: "line", layer: "0" }]);
  expect(texts.map((shown) => shown.text)).toEqual(["KITCHEN"]);
});

import { parseDxf } from "../src/shared/dxf/parse";
import { guessUnits } from "../src/shared/dxf/units";
import { classifySheet } from "../src/shared/reading/sheets/classifySheet";
import { splitDrawing } from "../src/shared/reading/sheets/splitDrawing";
import { subDxf } from "../src/shared/reading/sheets/subDxf";
import type { Benches } from "./bench";
import { largeDrawing } from "./largeDrawing";

const text = largeDrawing(200_000);
const drawing = parseDxf(text);
const { toMeters } = guessUnits(drawing);

export default {
  "Splitting a sheet of 200,000 entities, and knowing what is on it": {
    run() {
      // A fresh record: what was found for a drawing is kept as long as it lives.
      const dxf = { ...drawing };
      const { regions, dropped } = splitDrawing(dxf, { toMeters });
      const isWhole = regions.length === 1 && dropped === 0;
      const parts = isWhole ? [dxf] : regions.map(({ entityIds }) => subDxf(dxf, entityIds, "sheet.dxf"));
      for (const part of parts) classifySheet(part, toMeters, "sheet.dxf");
    },
    yardstick: () => parseDxf(text),
    bar: 2,
  },
} satisfies Benches;

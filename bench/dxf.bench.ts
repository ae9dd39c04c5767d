import DxfParser from "dxf-parser";
import { parseDxf } from "../src/shared/dxf/parse";
import type { Benches } from "./bench";
import { heapMegabytes } from "./heapMegabytes";
import { largeDrawing } from "./largeDrawing";

const drawing = largeDrawing(200_000);

/** Reading, with what the drawing's blocks, layers and texts are measured for, beside a reader that only reads. */
export default {
  "A DXF of 200,000 entities and 23 MB": {
    run: () => parseDxf(drawing),
    yardstick: () => new DxfParser().parseSync(drawing),
    bar: 0.5,
  },
  "What it holds in memory once it is read": {
    count: () => heapMegabytes(() => parseDxf(drawing)),
    unit: "MB",
    bar: 300,
  },
} satisfies Benches;

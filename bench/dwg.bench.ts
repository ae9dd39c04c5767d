import { once } from "node:events";
import { existsSync, readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { Worker } from "node:worker_threads";
import DxfParser from "dxf-parser";
import { dwg } from "../src/shared/dwg/fixtures/dwg";
import { circle, insert, line, type Shape, text } from "../src/shared/dwg/fixtures/shapes";
import { readDwgNative } from "../src/shared/dwg/index";
import type { Benches } from "./bench";

/** As CAD programs write it: every entity also names itself, its owner and its classes. */
const asSaved = (text: string) =>
  text.replace(/\n0\n([A-Z]+)\n8\n/g, "\n0\n$1\n5\n2F1A\n330\n1F\n100\nAcDbEntity\n100\nAcDb$1\n8\n");

const COUNT = 100_000;

/** Lines, circles, texts and insertions with as many digits as CAD programs store. */
function shapeAt(i: number): Shape {
  const [x, y] = [(i % 500) * 5123.4567891234, Math.floor(i / 500) * 4234.5678912345];
  if (i % 10 === 0) return text(`A${i}`, `${x} ${y}`);
  if (i % 10 === 1) return insert("CHAIR", `${x} ${y}`);
  return i % 10 === 2 ? circle(`${x} ${y}`, 350.25) : line(`${x} ${y}, ${x + 5000.1234} ${y + 33.3}`);
}

const large = dwg({
  blocks: { CHAIR: [line("0 0, 450 0")] },
  entities: Array.from({ length: COUNT }, (_, i) => shapeAt(i)),
});
const drawings = [
  { name: `A DWG of ${COUNT.toLocaleString("en")} entities`, bytes: large, twin: asSaved(readDwgNative(large).text) },
  ...realDrawings(),
];

/** Each saved in several versions as DWG, and in one or two as DXF. */
function realDrawings() {
  const folder = join(process.env.SAMPLE_DRAWINGS ?? "", "dwg");
  if (!process.env.SAMPLE_DRAWINGS || !existsSync(folder)) return [];
  const names = readdirSync(folder).filter((name) => /^sample.*\.dwg$/.test(name));
  return names.map((name) => {
    const twin = /AC101[58]|AC1021/.test(name) ? "sample_AC1015.dxf" : "sample_AC1032.dxf";
    return { name, bytes: readFileSync(join(folder, name)), twin: readFileSync(join(folder, twin), "utf8") };
  });
}

/** The host's own, which stays from one drawing to the next; the bench ends without waiting for it. */
const reader = new Worker("./out/host/dwgWorker.js");
reader.unref();

async function read(bytes: Uint8Array) {
  reader.ref();
  reader.postMessage(bytes);
  await once(reader, "message");
  reader.unref();
}

/** From a file's bytes to its DXF text, there and back, beside the parsing of the same drawing's DXF. */
export default Object.fromEntries(
  drawings.map(({ name, bytes, twin }) => [
    name,
    { run: () => read(bytes), yardstick: () => new DxfParser().parseSync(twin), bar: 1 },
  ]),
) satisfies Benches;

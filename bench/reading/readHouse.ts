import { readFileSync } from "node:fs";
import { join } from "node:path";
import { readDwgNative } from "../../src/shared/dwg/index";

/** The folder of real drawings; without it there is nothing to read. */
export const samples = process.env.SAMPLE_DRAWINGS ?? "";

/** A sample's DXF text, as the application gets it when the file is dropped. */
export function textOf(file: string): string {
  const path = join(samples, file);
  return file.endsWith(".dwg") ? readDwgNative(readFileSync(path)).text : readFileSync(path, "latin1");
}

import { setFlagsFromString } from "node:v8";
import { runInNewContext } from "node:vm";

setFlagsFromString("--expose-gc");
const collectGarbage = runInNewContext("gc") as () => void;

const held: unknown[] = [];

/** How much more memory is in use after that work, its result included; by default without the arrays of meshes. */
export function heapMegabytes(work: () => unknown, kind: "heapUsed" | "arrayBuffers" = "heapUsed"): number {
  collectGarbage();
  const before = process.memoryUsage()[kind];
  held.push(work());
  collectGarbage();
  const after = process.memoryUsage()[kind];
  held.pop();
  return Math.max(0, after - before) / 1e6;
}

import { setFlagsFromString } from "node:v8";
import { runInNewContext } from "node:vm";

setFlagsFromString("--expose-gc");
const collectGarbage = runInNewContext("gc") as () => void;

const held: unknown[] = [];

/** How much more memory is in use after that work, its result included. */
export function heapMegabytes(work: () => unknown): number {
  collectGarbage();
  const before = process.memoryUsage().heapUsed;
  held.push(work());
  collectGarbage();
  const after = process.memoryUsage().heapUsed;
  held.pop();
  return Math.max(0, after - before) / 1e6;
}

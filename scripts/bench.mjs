import { readdirSync } from "node:fs";
import { join } from "node:path";
import { runnerImport } from "vite";
import { root } from "./run.mjs";

const ROUNDS = 7;

/** Times every bench, or those of the files whose names hold one of the arguments, and prints one table. */
const wanted = process.argv.slice(2);
const files = readdirSync(join(root, "bench")).filter(
  (name) => name.endsWith(".bench.ts") && (wanted.length === 0 || wanted.some((part) => name.includes(part))),
);
const columns = (...cells) => cells.map((cell, index) => String(cell)[index ? "padStart" : "padEnd"](index ? 11 : 64));
console.log(...columns("", "run", "yardstick", "ratio", "bar"));
for (const file of files) {
  const { module } = await runnerImport(join(root, "bench", file), { root, configFile: false, logLevel: "warn" });
  for (const [name, { run, yardstick, bar }] of Object.entries(module.default)) {
    const { ours, theirs } = await timeBoth(run, yardstick);
    const ratio = ours / theirs;
    const verdict = ratio > bar ? "  too slow" : "";
    console.log(...columns(name, `${ours.toFixed(1)} ms`, `${theirs.toFixed(1)} ms`, ratio.toFixed(3), bar), verdict);
  }
  await module.end?.();
}

/** Taking turns, so that what else the machine does slows both. The first round warms up. */
async function timeBoth(run, yardstick) {
  const times = { ours: [], theirs: [] };
  for (let round = 0; round <= ROUNDS; round++) {
    times.ours.push(await timed(run));
    times.theirs.push(await timed(yardstick));
  }
  const median = (values) => values.slice(1).sort((a, b) => a - b)[Math.floor(ROUNDS / 2)];
  return { ours: median(times.ours), theirs: median(times.theirs) };
}

async function timed(work) {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

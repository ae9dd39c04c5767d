import { readdirSync } from "node:fs";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { build } from "vite";
import { buildChanged } from "./build.mjs";
import { root } from "./run.mjs";
import { setUp, setUpBrowser } from "./setup.mjs";

/** Rounds are timed until so many milliseconds have passed, within these limits. */
const ENOUGH_MS = 3000;
const [FEWEST, MOST] = [3, 15];

/** Measures every bench, or those of the files whose names hold one of the arguments, and prints one table. */
const wanted = process.argv.slice(2);
const files = readdirSync(join(root, "bench")).filter(
  (name) => name.endsWith(".bench.ts") && (wanted.length === 0 || wanted.some((part) => name.includes(part))),
);
const print = (run, yardstick, ratio, bar, name) =>
  console.log(run.padStart(11), yardstick.padStart(11), ratio.padStart(7), String(bar).padStart(7), "", name);
const tooHigh = [];

await setUp();
process.env.TIRVA_BROWSER = await setUpBrowser();
await buildChanged();
print("run", "yardstick", "ratio", "bar", "");
for (const file of files) {
  const module = await bundled(file);
  for (const [name, bench] of Object.entries(module.default)) {
    const value = bench.count ? count(name, bench) : await time(name, bench);
    if (!(value <= bench.bar)) tooHigh.push(name);
  }
  tooHigh.push(...((await module.table?.()) ?? []));
  await module.end?.();
}
console.log(tooHigh.length ? `\nOver the bar: ${tooHigh.join("; ")}` : "\nAll within their bars");
process.exit(tooHigh.length ? 1 : 0);

/** Joined as it ships: between modules of their own, calls cost more than in the application. */
async function bundled(file) {
  const outDir = join(root, "out/bench");
  const ssr = join(root, "bench", file);
  await build({ root, configFile: false, logLevel: "error", build: { ssr, outDir, emptyOutDir: false } });
  return import(pathToFileURL(join(outDir, file.replace(/ts$/, "js"))));
}

function count(name, { count, unit, bar }) {
  const amount = count();
  print(`${amount.toFixed(0)} ${unit}`, "", "", bar, name);
  return amount;
}

/**
 * Taking turns, so that what else the machine does slows both, and beginning in turn, so that neither always clears away
 * what the other one left. The first round warms up.
 */
async function time(name, { run, yardstick, bar }) {
  const rounds = [];
  await run();
  await yardstick();
  const start = performance.now();
  while (rounds.length < FEWEST || (rounds.length < MOST && performance.now() - start < ENOUGH_MS)) {
    if (rounds.length % 2 === 0) rounds.push([await timed(run), await timed(yardstick)]);
    else rounds.push([await timed(yardstick), await timed(run)].reverse());
  }
  const [ours, theirs] = [0, 1].map((i) => median(rounds.map((round) => round[i])));
  print(`${ours.toFixed(1)} ms`, `${theirs.toFixed(1)} ms`, (ours / theirs).toFixed(3), bar, name);
  return ours / theirs;
}

function median(values) {
  return values.sort((a, b) => a - b)[Math.floor(values.length / 2)];
}

async function timed(work) {
  const start = performance.now();
  const own = await work();
  return typeof own === "number" ? own : performance.now() - start;
}

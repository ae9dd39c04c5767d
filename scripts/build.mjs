/*
 * Builds the page, the host and the bridge, skipping each part whose inputs still have the
 * fingerprint stored beside its output. A new build goes to a folder of its own and replaces the
 * last one only once all its steps succeed. Other scripts call it after the setup; run directly,
 * it does the setup itself.
 */
import { createHash } from "node:crypto";
import { existsSync, readdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { root } from "./run.mjs";
import { setUp } from "./setup.mjs";

/** What is built, and all that it is built from. */
const PARTS = [
  {
    name: "page",
    from: ["src/renderer", "src/shared", ".cache/public", "vite.config.ts"],
    builds: [{ configFile: "vite.config.ts" }],
  },
  {
    name: "host",
    from: ["src/main", "src/shared", "vite.host.config.ts"],
    builds: [{ configFile: "vite.host.config.ts" }],
  },
  {
    name: "bridge",
    from: ["src/bridge", "src/shared", "vite.bridge.config.ts"],
    builds: [{ configFile: "vite.bridge.config.ts" }, { configFile: "vite.bridge.config.ts", mode: "preload" }],
  },
];

/** Builds the parts whose sources have changed since their last build. */
export async function buildChanged() {
  for (const { name, from, builds } of PARTS) {
    const folder = join(root, "out", name);
    // The lock file counts for every part, so a changed dependency rebuilds all three.
    const sources = fingerprint(["package-lock.json", ...from]);
    if (existsSync(`${folder}.built`) && readFileSync(`${folder}.built`, "utf8") === sources) continue;
    // Beside the last build, which stays whole when this one fails.
    const next = `${folder}.${process.pid}`;
    try {
      // Loaded only here, since a static import would be resolved before the setup has installed
      // Vite.
      const { build } = await import("vite");
      for (const { configFile, mode } of builds) {
        await build({ configFile: join(root, configFile), mode, logLevel: "error", build: { outDir: next } });
      }
    } catch (error) {
      rmSync(next, { recursive: true, force: true });
      console.error(error.message);
      process.exit(1);
    }
    rmSync(folder, { recursive: true, force: true });
    renameSync(next, folder);
    // Written last: after a failed build the old fingerprint stays, differs from the sources, and
    // the next run builds again.
    writeFileSync(`${folder}.built`, sources);
    console.log(`Built the ${name}`);
  }
}

function fingerprint(paths) {
  const hash = createHash("sha256");
  const add = (path) => {
    const full = join(root, path);
    // Missing paths and tests add nothing, so editing a test causes no rebuild.
    if (!existsSync(full) || /\.test\.tsx?$/.test(path)) return;
    // Sorted, because the hash depends on the order; the path is hashed along with the content, so
    // a renamed file counts as a change.
    if (statSync(full).isDirectory()) for (const name of readdirSync(full).sort()) add(join(path, name));
    else hash.update(path).update(readFileSync(full));
  };
  paths.forEach(add);
  return hash.digest("hex");
}

// True only when Node was started with this script, not when another imports it.
if (process.argv[1] === fileURLToPath(import.meta.url)) {
  await setUp();
  await buildChanged();
}

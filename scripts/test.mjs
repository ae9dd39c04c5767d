/*
 * Prepares and builds the project, then runs Vitest once with this script's arguments and ends
 * with its exit code.
 */
import { buildChanged } from "./build.mjs";
import { run } from "./run.mjs";
import { setUp, setUpBrowser } from "./setup.mjs";

await setUp();
const env = { ...process.env, TIRVA_BROWSER: await setUpBrowser() };
await buildChanged();
process.exit(await run(process.execPath, ["node_modules/vitest/vitest.mjs", "run", ...process.argv.slice(2)], { env }));

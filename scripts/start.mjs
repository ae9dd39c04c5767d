/*
 * Prepares and builds the project, then runs it in Electron and ends with its exit code. Without
 * Electron, Node runs the built host, which gets a browser's path through the environment.
 */
import { buildChanged } from "./build.mjs";
import { run } from "./run.mjs";
import { setUp, setUpBrowser, setUpElectron } from "./setup.mjs";

await setUp();
await buildChanged();

const electron = await setUpElectron();
if (electron) process.exit(await run(electron, ["."]));

/**
 * On Linux without a display, no browser is looked for or installed.
 */
const hasDisplay = process.platform !== "linux" || process.env.DISPLAY || process.env.WAYLAND_DISPLAY;
const env = { ...process.env, TIRVA_BROWSER: hasDisplay ? await setUpBrowser() : "" };
process.exit(await run(process.execPath, ["out/host/index.js"], { env }));

/*
 * Starts the application in Electron when that is what runs it, else in a Chromium browser, and
 * hands the started shell to the host.
 */
import { fileURLToPath } from "node:url";
import { shellPlan } from "./plan";
import { startHost } from "./startHost";

const { TIRVA_BROWSER, TIRVA_BROWSER_SWITCHES = "" } = process.env;

/**
 * Imported on demand, so that just the shell in use is loaded.
 */
const startShell = process.versions.electron
  ? (await import("./shell/electron/startElectron")).startElectron(await import("electron"))
  : (await import("./shell/chromium/startChromium")).startChromium({
      program: TIRVA_BROWSER || null,
      switches: TIRVA_BROWSER_SWITCHES.split(" ").filter(Boolean),
    });

// Not awaited here: Electron isn't ready before this module has run to its end.
const root = fileURLToPath(new URL("../..", import.meta.url));
startShell(shellPlan(root, process.env))
  .then(startHost)
  .catch((error) => {
    console.error(error);
    process.exit(1);
  });

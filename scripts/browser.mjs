/*
 * Finds an executable browser by trying candidate paths in order: the one named in the environment
 * first, then fixed install places on macOS and Windows, or elsewhere each known name in each
 * folder of PATH.
 */
import { accessSync, constants } from "node:fs";
import { delimiter, join } from "node:path";

const NAMES = ["chromium", "chromium-browser", "google-chrome-stable", "google-chrome", "microsoft-edge"];

/**
 * Built on every system when the module loads, so unset Windows folders are filtered out before
 * join, which throws on undefined.
 */
const PLACES = {
  darwin: [
    "/Applications/Chromium.app/Contents/MacOS/Chromium",
    "/Applications/Google Chrome.app/Contents/MacOS/Google Chrome",
    "/Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge",
  ],
  win32: [process.env.ProgramFiles, process.env["ProgramFiles(x86)"], process.env.LOCALAPPDATA]
    .filter(Boolean)
    .flatMap((folder) => [
      join(folder, "Google/Chrome/Application/chrome.exe"),
      join(folder, "Microsoft/Edge/Application/msedge.exe"),
    ]),
};

/** A browser of Chromium's family on this machine, or null. */
export function findBrowser() {
  // The folder's place in PATH counts before the order of names.
  const onPath = (process.env.PATH ?? "").split(delimiter).flatMap((folder) => NAMES.map((name) => join(folder, name)));
  return (
    [process.env.TIRVA_BROWSER, ...(PLACES[process.platform] ?? onPath)].find((path) => path && runs(path)) ?? null
  );
}

function runs(path) {
  try {
    // On Windows this tests only that the file exists.
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

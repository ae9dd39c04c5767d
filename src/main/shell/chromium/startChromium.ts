import { createWriteStream, mkdtempSync, rmSync } from "node:fs";
import { mkdir } from "node:fs/promises";
import { homedir, tmpdir } from "node:os";
import { basename, join } from "node:path";
import { pipeline } from "node:stream/promises";
import { makeAnswers } from "../answers";
import { pageFiles } from "../pageFiles";
import type { StartShell } from "../shell";
import { webAddress } from "../webAddress";
import { type BrowserWindow, openBrowserWindow } from "./browserWindow";
import { lastFolderIn } from "./folders";
import { openLink } from "./openLink";
import { servePage } from "./pageServer";
import { windowWork } from "./windowWork";

/**
 * A shell out of a plain browser: this process serves the page to an application window of Chromium. Without a
 * browser it prints the address, once, for any browser of this machine.
 */
export const startChromium =
  (browser: { program: string | null; switches: readonly string[] }): StartShell =>
  async (plan) => {
    const userData = plan.userData ?? join(settingsFolder(), plan.about.name);
    const { answer, reply } = makeAnswers();
    const dropped = mkdtempSync(join(tmpdir(), "tirva-dropped-"));
    let window: BrowserWindow | null = null;
    let beforeQuit = (): Promise<unknown> | null => null;
    let quitting = false;

    const server = await servePage({
      file: pageFiles(plan.page, "chromium.js"),
      reply,
      async keepDropped(name, drop, body) {
        const folder = join(dropped, basename(drop));
        await mkdir(folder, { recursive: true });
        const path = join(folder, basename(name));
        await pipeline(body, createWriteStream(path));
        return path;
      },
      pageLeft: () => work.pageLeft(),
    });
    const openInBrowser = async (address: string) => openLink(webAddress(address));
    const work = windowWork(plan.about, lastFolderIn(join(userData, "last-folder.txt")), {
      isOurBrowser: browser.program !== null,
      hasPage: server.hasPage,
      ask: (question) => server.push("window:choose", question),
      openInBrowser,
      control: (action) => (window ? window.control(action) : action === "quit" && void quit()),
    });
    for (const [channel, handler] of Object.entries(work.handlers)) {
      answer(channel, handler as (...args: unknown[]) => unknown);
    }

    async function quit(): Promise<void> {
      if (quitting) return;
      quitting = true;
      await beforeQuit()?.catch(() => {});
      await window?.end();
      server.close();
      rmSync(dropped, { recursive: true, force: true });
      process.exit();
    }
    process.once("SIGINT", quit).once("SIGTERM", quit);

    return {
      version: plan.about.version,
      userData,
      resources: null,
      openWindow() {
        const address = server.startAddress();
        if (!browser.program) {
          console.log(`Άνοιξε την Tirva σε έναν browser αυτού του υπολογιστή (ισχύει για μία φορά):\n${address}`);
          return;
        }
        window = openBrowserWindow(browser.program, address, join(userData, "Window"), plan, browser.switches);
        void window.closed.then(quit);
      },
      answer,
      push: server.push,
      setMenu: work.setMenu,
      choosePaths: work.choosePaths,
      chooseSavePath: work.chooseSavePath,
      openInBrowser,
      askBeforeQuit: (ask) => {
        beforeQuit = ask;
      },
      // A browser can't keep secrets for another program.
      encrypt: async () => null,
      decrypt: async () => null,
    };
  };

/** The folder that holds every program's settings, the same one that the packaged application uses. */
function settingsFolder(): string {
  const { APPDATA, XDG_CONFIG_HOME } = process.env;
  if (process.platform === "win32") return APPDATA ?? join(homedir(), "AppData/Roaming");
  if (process.platform === "darwin") return join(homedir(), "Library/Application Support");
  return XDG_CONFIG_HOME || join(homedir(), ".config");
}

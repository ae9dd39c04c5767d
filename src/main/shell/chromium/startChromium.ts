/*
 * Starts the shell around a local page server and ties the browser window, the page's requests and
 * the end of the process together. Requests from the page go through the shared answers, to which
 * the window's own handlers are added, while pushes go back over the server. The window, the
 * signals and the page's menu can all start the end, which runs through one function and only
 * once. The user data is claimed after all this is set up but before the shell is handed to the
 * caller.
 */
import { homedir } from "node:os";
import { join } from "node:path";
import { makeAnswers } from "../answers";
import { pageFiles } from "../pageFiles";
import { linkFor } from "../privateLink";
import type { StartShell } from "../shell";
import { droppedFiles } from "./droppedFiles";
import { lastFolderIn } from "./folders";
import { mainWindow } from "./mainWindow";
import { askFirstOne } from "./onlyOne";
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
    // One failed task must not take the window with the user's work along.
    process.on("uncaughtException", (error) => console.error(error));

    const userData = plan.userData ?? join(settingsFolder(), plan.about.name);
    const { answer, reply, stored, pageLeft } = makeAnswers();
    const dropped = droppedFiles();
    const server = await servePage({
      file: pageFiles(plan.page, "chromium.js", stored),
      reply,
      keepDropped: dropped.keep,
      // The window and its work are made further down. No page can come before that, because it
      // needs a cookie that only a start address brings, and none has been given out yet.
      pageCame: () => window?.pageCame(),
      pageLeft() {
        work.pageLeft();
        pageLeft();
      },
    });
    const window =
      browser.program === null
        ? null
        : mainWindow(browser.program, browser.switches, join(userData, "Window"), plan, {
            startAddress: server.startAddress,
            closed(hasShown) {
              if (!hasShown) console.error(`Το παράθυρο δεν άνοιξε: ${browser.program}`);
              // A window that never showed ends the process with code 1, so that whoever started
              // it can tell.
              void quit(hasShown ? 0 : 1);
            },
          });
    const openInBrowser = async (address: string, isSigned?: boolean) => openLink(await linkFor(address, isSigned));
    const work = windowWork(plan.about, lastFolderIn(join(userData, "last-folder.txt")), {
      isOurBrowser: window !== null,
      hasPage: server.hasPage,
      ask: (question) => server.push("window:choose", question),
      openInBrowser,
      // Quitting takes the same way as a signal; every other action goes straight to the window,
      // and does nothing without one.
      control: (action) => (action === "quit" ? leave() : window?.control(action)),
    });
    for (const [channel, handler] of Object.entries(work.handlers)) {
      answer(channel, handler as (...args: unknown[]) => unknown);
    }

    // Each call makes a new ticket, so an address that is printed again works even when the
    // earlier one has been used.
    const invitation = () =>
      `Άνοιξε την ${plan.about.name} σε έναν browser αυτού του υπολογιστή (ισχύει για μία φορά):\n${server.startAddress()}`;

    let beforeQuit = (): Promise<unknown> | null => null;
    let isQuitting = false;
    // The first call decides the exit code and later ones do nothing. Work that fails in
    // beforeQuit is logged and doesn't stop the end. The server closes only after the window has
    // ended.
    async function quit(code = 0): Promise<void> {
      if (isQuitting) return;
      isQuitting = true;
      try {
        await beforeQuit();
      } catch (error) {
        console.error(error);
      }
      await window?.end();
      server.close();
      await dropped.clear();
      process.exit(code);
    }
    /** The page goes first: it may have something to save. */
    const leave = () => (window && server.hasPage() ? window.control("quit") : void quit());
    for (const signal of ["SIGINT", "SIGTERM"]) process.on(signal, leave);

    const running = await askFirstOne(userData, () => {
      // With null the caller gets no answer and its connection stays open until this process
      // exits. It then reads an empty answer and takes over the user data, instead of being told
      // that the application runs.
      if (isQuitting) return null;
      window?.toFront();
      return window ? `Η ${plan.about.name} είναι ήδη ανοιχτή.` : invitation();
    });
    if (running !== null) {
      console.log(running);
      process.exit();
    }

    return {
      version: plan.about.version,
      userData,
      resources: null,
      openWindow() {
        if (window) window.open();
        else console.log(invitation());
      },
      answer,
      push: server.push,
      setMenu: work.setMenu,
      choosePaths: work.choosePaths,
      chooseSavePath: work.chooseSavePath,
      openInBrowser,
      stay: () => window?.stay(),
      askBeforeQuit: (ask) => {
        // Until this is called, the end waits for nothing.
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

/*
 * Runs the application on Electron's main process and hands the host a `Shell`. The data folder,
 * the instance lock, the engine switches and the `tirva` scheme are settled first, in that order,
 * and after `whenReady` come the protocol and request handlers. A request from the page is
 * unpacked, goes through `reply` and returns as one string; `push` sends the other way. Window
 * events, `stay` and the quit events share the flags declared below `openWindow`, which decide
 * whether a held close is tried again, forced or dropped.
 */
import { mkdirSync } from "node:fs";
import { join } from "node:path";
import type { BrowserWindow, MenuItemConstructorOptions } from "electron";
import { pack, unpack } from "../../../shared/channels/wire";
import { makeAnswers } from "../answers";
import { pageFiles } from "../pageFiles";
import { linkFor } from "../privateLink";
import type { Filter, Menu, StartShell } from "../shell";

/** A scheme of its own gives the page an origin that no other page can have. */
const PAGE = "tirva://page/";

/**
 * Serves twice: as the pause before a held close or reload is tried again, and as the time after
 * `stay` in which a refusal isn't followed by another try.
 */
const ASK_AGAIN_MS = 500;
/** A project of hundreds of megabytes may need it on a slow machine. */
const HOLDS_AT_MOST_MS = 60_000;

type Electron = Pick<
  typeof import("electron"),
  "app" | "BrowserWindow" | "dialog" | "ipcMain" | "Menu" | "protocol" | "safeStorage" | "shell"
>;

/** The shell of the packaged application. What stands before the first `await` runs before Electron's engine starts. */
export const startElectron =
  ({ app, BrowserWindow, dialog, ipcMain, Menu, protocol, safeStorage, shell }: Electron): StartShell =>
  async (plan) => {
    if (plan.userData) {
      mkdirSync(plan.userData, { recursive: true });
      // Must come before the lock: Electron ties it to this folder, so applications with different
      // folders may run side by side.
      app.setPath("userData", plan.userData);
    }
    // Two applications on the same user data would overwrite each other's autosave: the first one shows itself.
    if (!app.requestSingleInstanceLock()) {
      app.quit();
      // Never settles, so a caller that waits for the shell doesn't go on while this process
      // quits.
      return new Promise(() => {});
    }
    // Chromium reads its switches as it starts; after `whenReady` they would come too late.
    // Schemes, too, can only be registered before that.
    for (const [name, value] of plan.engineSwitches) app.commandLine.appendSwitch(name, value);
    protocol.registerSchemesAsPrivileged([
      { scheme: "tirva", privileges: { standard: true, secure: true, supportFetchAPI: true, stream: true } },
    ]);
    await app.whenReady();

    app.setAppUserModelId(plan.appId);
    app.setAboutPanelOptions({
      applicationName: plan.about.name,
      applicationVersion: plan.about.version,
      copyright: plan.about.rights,
      website: plan.about.website,
    });

    const { answer, reply, stored, pageLeft } = makeAnswers();
    const openInBrowser = async (address: string, isSigned?: boolean) =>
      shell.openExternal(await linkFor(address, isSigned));
    let window: BrowserWindow | null = null;
    const currentWindow = () => {
      if (!window) throw new Error("no window");
      return window;
    };

    // A packaged application serves its own folder, whatever development address the plan names.
    const page = app.isPackaged ? { ...plan.page, devAddress: null } : plan.page;
    const fileOf = pageFiles(page, "electron.js", stored);
    protocol.handle("tirva", async ({ url }) => {
      const file = await fileOf(url);
      return file
        ? new Response(Buffer.from(file.bytes), { headers: file.headers })
        : new Response(null, { status: 404 });
    });

    ipcMain.handle("tirva", async ({ senderFrame }, request: string) => {
      // The sender must be the main frame of the present window and show our page. Frames inside
      // the page are refused, and so is everybody while no window is open.
      const isPage = senderFrame === window?.webContents.mainFrame && senderFrame?.url.startsWith(PAGE);
      if (!isPage) throw new Error("refused");
      const [channel, ...args] = unpack(request);
      return (await reply(channel, args)).join("");
    });

    function openWindow(): void {
      const { title, width, height, minWidth, minHeight, background } = plan.window;
      const opened = new BrowserWindow({
        title,
        width,
        height,
        minWidth,
        minHeight,
        backgroundColor: background,
        show: false,
        webPreferences: {
          preload: join(plan.page.shellScripts, "preload.cjs"),
          contextIsolation: true,
          nodeIntegration: false,
          sandbox: true,
          webgl: true,
        },
      });
      window = opened;
      // Stays hidden until the first paint, so that no empty window flashes up.
      opened.once("ready-to-show", () => opened.show());
      opened.once("closed", () => {
        window = null;
      });
      // A link that wants a new window goes to the system's browser. `openInBrowser` rejects what
      // is no web or mail address, and such a click then does nothing.
      opened.webContents.setWindowOpenHandler(({ url }) => {
        openInBrowser(url).catch(() => {});
        return { action: "deny" };
      });
      // Electron doesn't raise this for `loadURL`, so the first load below passes untouched.
      opened.webContents.on("will-navigate", (event) => {
        if (!event.url.startsWith(PAGE)) event.preventDefault();
      });

      // A page holds its window while a save is under way; then what the user wanted is tried again, unless it failed.
      let leave = () => opened.webContents.reload();
      // Zero while nothing is held. The first refusal sets it, later ones keep it, and a finished
      // load clears it.
      let heldSince = 0;
      /** Runs while the page owes an answer to the wish to close it. */
      let unanswered: NodeJS.Timeout | undefined;
      // Clearing the variable as well lets `??=` start a new timer at the next close.
      const answered = () => {
        clearTimeout(unanswered);
        unanswered = undefined;
      };
      // Comes before the page is asked. Repeated clicks keep the first timer, so a page that hangs
      // can't gain time by them; `destroy` then closes without asking it.
      opened.on("close", () => {
        leave = () => (isQuitting ? app.quit() : opened.close());
        isClosing = true;
        unanswered ??= setTimeout(() => opened.destroy(), HOLDS_AT_MOST_MS);
      });
      opened.once("closed", answered);
      // Raised when the page refuses to go; `preventDefault` overrules it. If first held at 10,000
      // ms, a refusal at 69,000 still counts, one at 70,100 is overruled. After `stay` at 20,000,
      // a refusal at 20,300 isn't tried again, one at 20,600 is.
      opened.webContents.on("will-prevent-unload", (event) => {
        answered();
        heldSince ||= performance.now();
        if (performance.now() - heldSince > HOLDS_AT_MOST_MS) event.preventDefault();
        else if (performance.now() - stayedAt > ASK_AGAIN_MS)
          next = setTimeout(() => opened.isDestroyed() || leave(), ASK_AGAIN_MS);
      });
      let hasLoaded = false;
      opened.webContents.on("did-finish-load", () => {
        heldSince = 0;
        hasLoaded = true;
        isClosing = false;
      });
      // The page comes back and offers what was saved, unless the user was leaving; one that can't even load stays as it is.
      opened.webContents.on("render-process-gone", () => {
        if (isClosing) opened.destroy();
        else if (hasLoaded) opened.webContents.reload();
        // Only a finished load sets this again, so a page that crashes while it reloads isn't
        // reloaded forever.
        hasLoaded = false;
      });
      // A reload counts as leaving too; a jump within the page doesn't, as Electron reports it by
      // another event.
      opened.webContents.on("did-navigate", pageLeft);
      opened.webContents.on("destroyed", pageLeft);
      void opened.loadURL(PAGE);
    }

    // These outlive a single window. `openWindow` stands above them but can't be called before
    // they are set.
    let isQuitting = false;
    let isClosing = false;
    // Before the first `stay` the distance to now is infinite, so a refusal is tried again.
    let stayedAt = Number.NEGATIVE_INFINITY;
    let next: NodeJS.Timeout | undefined;
    // Comes before the windows get their `close`, which reads the flag to know whether to go on
    // with quitting or just closing.
    app.on("before-quit", () => {
      isQuitting = true;
    });
    // Raised in the first application when another one fails to get the lock. If the window has
    // gone and quitting is under way, a fresh start follows the end of this one.
    app.on("second-instance", () => {
      if (window?.isMinimized()) window.restore();
      if (window) window.focus();
      else if (isQuitting) app.relaunch();
      else openWindow();
    });
    app.on("activate", () => window ?? openWindow());
    // On macOS an application lives on without windows, and `activate` opens one again.
    app.on("window-all-closed", () => process.platform !== "darwin" && app.quit());

    return {
      version: plan.about.version,
      userData: app.getPath("userData"),
      resources: app.isPackaged ? process.resourcesPath : null,
      openWindow,
      answer,
      push: (channel, payload) => window?.webContents.send("tirva", pack([channel, payload]).join("")),
      setMenu: (menus) => Menu.setApplicationMenu(Menu.buildFromTemplate(menus.map(menuTemplate))),
      // Without a window `currentWindow` throws inside the async function, so the caller gets a
      // rejection. macOS shows `message` where other systems show the title.
      async choosePaths({ title, what, filters, mayCreateFolder }) {
        const { filePaths } = await dialog.showOpenDialog(currentWindow(), {
          title,
          message: title,
          filters: filters?.map(copied),
          properties: [
            what === "folder" ? "openDirectory" : "openFile",
            ...(what === "files" ? ["multiSelections" as const] : []),
            ...(mayCreateFolder ? ["createDirectory" as const] : []),
          ],
        });
        return filePaths;
      },
      async chooseSavePath({ title, defaultName, filters }) {
        const { filePath } = await dialog.showSaveDialog(currentWindow(), {
          title,
          defaultPath: defaultName,
          filters: filters?.map(copied),
        });
        return filePath || null;
      },
      openInBrowser,
      // Drops the try that is already waiting, and the time stamp keeps a refusal that arrives
      // just after from starting another. With the flags down, a crash leads to a reload again
      // instead of closing the window.
      stay() {
        clearTimeout(next);
        stayedAt = performance.now();
        isQuitting = false;
        isClosing = false;
      },
      // Asked when the windows have gone: a page that stays after all has then not been said goodbye to.
      askBeforeQuit(ask) {
        let asked = false;
        // The first pass holds the end until the promise settles, failed or not, and then quits
        // anew. That raises this event a second time, where `asked` lets it through.
        app.on("will-quit", (event) => {
          const wait = asked ? null : ask();
          asked = true;
          if (!wait) return;
          event.preventDefault();
          void wait.catch(() => {}).finally(() => app.quit());
        });
      },
      encrypt: async (text) => ((await keepsSecrets()) ? safeStorage.encryptStringAsync(text) : null),
      decrypt: async (bytes) =>
        (await keepsSecrets()) ? (await safeStorage.decryptStringAsync(Buffer.from(bytes))).result : null,
    };

    /** Without a keyring Linux seals with a fixed password, which is no secret. */
    async function keepsSecrets(): Promise<boolean> {
      if (process.platform === "linux" && safeStorage.getSelectedStorageBackend() === "basic_text") return false;
      return safeStorage.isAsyncEncryptionAvailable();
    }
  };

/**
 * Electron's type wants a list it may write to, ours is readonly.
 */
const copied = ({ name, extensions }: Filter) => ({ name, extensions: [...extensions] });

function menuTemplate({ label, kind, entries }: Menu): MenuItemConstructorOptions {
  // The role brings the system's own entries, so `entries` isn't used for this kind.
  if (kind === "window") return { label, role: "windowMenu" };
  const submenu = entries.map((entry): MenuItemConstructorOptions => {
    if (entry === "separator") return { type: "separator" };
    if ("role" in entry) return entry;
    // Electron calls the handler `click`; label and accelerator pass as they are.
    const { run, ...shown } = entry;
    return { ...shown, click: run };
  });
  return { label, submenu, ...(kind && { role: kind }) };
}

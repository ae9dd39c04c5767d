/*
 * Drives the Electron shell against a fake Electron, which records calls in a log and lets a test
 * emit the events that the engine would send. Each test starts its own shell on a fresh temporary
 * folder and then reads the log, the fake windows or the answers. Much of it concerns the order of
 * steps and the ways in which a window, a page or the whole application can end.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from "vitest";
import { pack, unpack } from "../../../shared/channels/wire";
import { shellPlan } from "../../plan";
import { fakeElectron } from "./fixtures/fakeElectron";
import { startElectron } from "./startElectron";

let root: string;
beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), "tirva-electron-"));
  writeFileSync(join(root, "package.json"), '{ "version": "1.2.3" }');
});
afterEach(() => rmSync(root, { recursive: true, force: true }));

async function start(answers?: Parameters<typeof fakeElectron>[0]) {
  const fake = fakeElectron(answers);
  // The user data lies inside the temporary folder, so no test touches real settings and the
  // cleanup removes it too.
  const plan = shellPlan(root, { TIRVA_USER_DATA: join(root, "data") });
  const shell = await startElectron(fake.electron)(plan);
  shell.openWindow();
  return { ...fake, shell, window: fake.windows[0]! };
}

describe("the Electron shell", () => {
  it("sets its folder and switches before the engine starts, and shows the window when the page is ready", async () => {
    const { log, window } = await start();
    // The whole log is compared, so an extra step fails this as much as one out of order. The two
    // switches must stand before "ready".
    expect(log).toEqual([
      `userData ${join(root, "data")}`,
      "switch enable-unsafe-webgpu",
      "switch enable-features Vulkan,WebGPU",
      "scheme",
      "ready",
      "load tirva://page/",
    ]);
    expect(window.options).toMatchObject({ width: 1500, height: 950, show: false, webPreferences: { sandbox: true } });
    window.emit("ready-to-show");
    expect(window.isShown).toBe(true);
  });

  it("answers its own page, failures by their bare message, and no other page", async () => {
    const { shell, window, request } = await start();
    shell.answer("prefs:get", (a, b) => ({ a, b }));
    shell.answer("dxf:open", () => Promise.reject(new Error("Δεν ανοίγει")));
    // Packs the values and reads the reply as the page does: first whether it went well, then the
    // result or the bare message.
    const ask = async (frame: unknown, ...values: unknown[]) => unpack(await request(frame, pack(values).join("")));
    const page = window.webContents.mainFrame;
    // NaN has no form in JSON and arrives as null.
    expect(await ask(page, "prefs:get", "κείμενο", { of: Number.NaN })).toEqual([
      true,
      { a: "κείμενο", b: { of: null } },
    ]);
    expect(await ask(page, "dxf:open")).toEqual([false, "Δεν ανοίγει"]);
    // The right address isn't enough: this object isn't the window's own main frame. The next case
    // turns it round, with the right frame at a foreign address.
    await expect(ask({ url: "tirva://page/" }, "prefs:get")).rejects.toThrow();
    page.url = "https://elsewhere.example/";
    await expect(ask(page, "prefs:get")).rejects.toThrow();
  });

  it("opens links outside and stays on its page", async () => {
    const { window, opened } = await start();
    expect(window.openWindow({ url: "https://trelvix.example/" })).toEqual({ action: "deny" });
    expect(window.openWindow({ url: "file:///etc/passwd" })).toEqual({ action: "deny" });
    // Opening runs on after the window has been denied, hence the wait. The file address must not
    // turn up in the list.
    await vi.waitFor(() => expect(opened).toEqual(["https://trelvix.example/"]));
    const leaving = { url: "https://elsewhere.example/", preventDefault: vi.fn() };
    window.webContents.emit("will-navigate", leaving);
    expect(leaving.preventDefault).toHaveBeenCalled();
  });

  it("asks for paths only with a window", async () => {
    const { shell, window, asked } = await start({ open: ["/a.dxf"], save: "" });
    expect(await shell.choosePaths({ title: "Κατόψεις", what: "files" })).toEqual(["/a.dxf"]);
    expect(asked).toMatchObject([{ title: "Κατόψεις", properties: ["openFile", "multiSelections"] }]);
    // The empty path stands for a cancelled dialog and comes out as null.
    expect(await shell.chooseSavePath({ title: "Εξαγωγή", defaultName: "a.ifc" })).toBeNull();
    window.emit("closed");
    await expect(shell.choosePaths({ title: "", what: "file" })).rejects.toThrow("no window");
    // A push without a window is dropped quietly, whereas a question for paths has to fail because
    // its caller waits for an answer.
    expect(() => shell.push("menu", "new")).not.toThrow();
  });

  it("holds up the end only for what it has to wait for, and once", async () => {
    const { app, shell, log } = await start();
    // Tells whether the shell held up the end, which it does by preventing the event's default.
    const quit = () => {
      const event = { preventDefault: vi.fn() };
      app.emit("will-quit", event);
      return event.preventDefault.mock.calls.length > 0;
    };
    let wait: Promise<unknown> | null = null;
    shell.askBeforeQuit(() => wait);
    // Set after askBeforeQuit, so the shell must call the function when the end comes and not
    // earlier. The failed promise must still lead to "quit", and the second attempt goes through
    // unhindered.
    wait = Promise.reject(new Error("no browser"));
    expect(quit()).toBe(true);
    await vi.waitFor(() => expect(log.at(-1)).toBe("quit"));
    expect(quit()).toBe(false);

    // Needs a shell of its own, since the first one has already had its wait. Null means that
    // there is nothing to wait for.
    const other = await start();
    other.shell.askBeforeQuit(() => null);
    const event = { preventDefault: vi.fn() };
    other.app.emit("will-quit", event);
    expect(event.preventDefault).not.toHaveBeenCalled();
  });

  it("tries again what a page holds up that still saves", async () => {
    vi.useFakeTimers();
    const { app, window, log } = await start();
    // The page refuses to unload, and half a second later the last log entry shows which step was
    // tried again. That follows what was under way: a reload at first, then the close, then the
    // quit.
    const held = () => {
      window.webContents.emit("will-prevent-unload", { preventDefault: vi.fn() });
      vi.advanceTimersByTime(500);
      return log.at(-1);
    };
    expect(held()).toBe("reload");
    window.emit("close");
    expect(held()).toBe("close");
    app.emit("before-quit");
    expect(held()).toBe("quit");
    vi.useRealTimers();
  });

  it("leaves the user data to the application that runs already, which shows itself", async () => {
    const second = fakeElectron({ isSecond: true });
    void startElectron(second.electron)(shellPlan(root, { TIRVA_USER_DATA: join(root, "data") }));
    // Read without waiting, so both steps must come before the start first waits for anything. No
    // switch, scheme or window may follow for a second application.
    expect(second.log).toEqual([`userData ${join(root, "data")}`, "quit"]);

    const { app, window, windows, log } = await start();
    app.emit("second-instance");
    expect(log.slice(-2)).toEqual(["restore", "focus"]);
    // With the window gone but the application still running, another start opens a new window,
    // the second in the list.
    window.emit("closed");
    app.emit("second-instance");
    expect(windows).toHaveLength(2);
    windows[1]?.emit("closed");
    // Once the application is quitting it can't show itself any more, so it starts anew for the
    // user who has just called it.
    app.emit("before-quit");
    app.emit("second-instance");
    expect(log.at(-1)).toBe("relaunch");
  });

  it("brings a page back that has crashed, but not one that can't load", async () => {
    const { window, log } = await start();
    // A crash before the first finished load brings no reload, which could otherwise go on without
    // end.
    window.webContents.emit("render-process-gone");
    expect(log).not.toContain("reload");
    window.webContents.emit("did-finish-load");
    window.webContents.emit("render-process-gone");
    // No load has finished since the crash before, so this one adds no second reload.
    window.webContents.emit("render-process-gone");
    expect(log.filter((entry) => entry === "reload")).toHaveLength(1);
  });

  it("ends a page that dies or hangs when the user was leaving", async () => {
    vi.useFakeTimers();
    // Puts the real timers back even when an expectation fails, so that later tests don't hang on
    // fake ones.
    onTestFinished(() => void vi.useRealTimers());
    const dying = await start();
    dying.window.webContents.emit("did-finish-load");
    // The close request is what tells this crash from the one above: a page that dies while the
    // user is leaving is destroyed and not reloaded.
    dying.window.emit("close");
    dying.window.webContents.emit("render-process-gone");
    expect(dying.log.at(-1)).toBe("destroy");
    const hanging = await start();
    hanging.window.emit("close");
    // A page that never reacts to the close gets a limited time, which must be over within this
    // minute.
    vi.advanceTimersByTime(60_000);
    expect(hanging.log.at(-1)).toBe("destroy");
  });

  it("keeps no secret where the system would seal it with a fixed password", async () => {
    const { shell } = await start();
    const sealed = await shell.encrypt("t-123");
    expect(await shell.decrypt(sealed!)).toBe("t-123");
    // The fixed password is a matter of Linux keyrings, so the refusal is checked there alone.
    if (process.platform !== "linux") return;
    expect(await (await start({ store: "basic_text" })).shell.encrypt("t-123")).toBeNull();
  });

  it("serves the page with the bridge before its own code, and nothing beside it", async () => {
    const { serve } = await start();
    // Written after the start, so the page has to be read when it is asked for.
    mkdirSync(join(root, "out/page"), { recursive: true });
    writeFileSync(join(root, "out/page/index.html"), "<html><head><title>Tirva</title></head></html>");
    const page = await serve("tirva://page/");
    expect(await page.text()).toMatch(/<head>\s*<script type="module" src="\/~\/electron.js">/);
    // The encoded slashes keep the address parser from folding the dots away. The path would lead
    // from out/page to the package.json that beforeEach wrote, so the 404 means a refusal and not
    // a missing file.
    expect((await serve("tirva://page/..%2F..%2Fpackage.json")).status).toBe(404);
  });
});

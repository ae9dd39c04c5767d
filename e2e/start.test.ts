/*
 * Drives the running app from outside, through its page, its keyboard and raw HTTP requests, and
 * compares what comes back with what should be shown, stored or refused. The tests share one
 * `app`, started before the first of them, so a later test meets the state that an earlier one
 * left. One test restarts the app midway, and the last one closes its window, so a test that needs
 * the page has to stand before that one. Files that a test writes, and the autosave that it reads,
 * lie under `app.userData`.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { request } from "node:http";
import { join } from "node:path";
import { afterAll, beforeAll, expect, it } from "vitest";
import { emptyProject } from "../src/shared/project/projectRecord";
import { type App, startApp } from "./app";

let app: App;
beforeAll(async () => {
  app = await startApp();
});
// If `startApp` fails, `app` is still unset, and the `?.` keeps the cleanup from adding a second
// error to the first.
afterAll(() => app?.stop());

/** The status of an answer to a program that isn't our page. */
const statusOf = (headers: Record<string, string>, path = "/") =>
  new Promise<number | undefined>((resolve, reject) => {
    // Read anew for each request, because the port belongs to the running app and may differ after
    // a restart.
    const { port, host } = new URL(app.page.url());
    // The caller's headers are spread last, so a `Host` among them replaces the right one. Node's
    // `request` sends `Host` and `Cookie` as given, which a page's `fetch` would not. `resume()`
    // drains the body, so that the connection can end.
    request({ host: "127.0.0.1", port, path, headers: { Host: host, ...headers } }, (response) =>
      resolve(response.resume().statusCode),
    )
      .on("upgrade", (response, socket) => {
        // An accepted WebSocket comes as this event and not as a response. Its socket would stay
        // open, so it is destroyed once the status is known.
        socket.destroy();
        resolve(response.statusCode);
      })
      .on("error", reject)
      .end();
  });

it("opens its window on the page", async () => {
  expect(await app.page.title()).toBe("Tirva — 3D κάτοψη · Μοντέλο → Φωτορεαλισμός");
  expect(await app.page.evaluate(() => window.tirva.app.version())).toMatch(/^\d+\.\d+\.\d+$/);
  // Browsers offer `navigator.gpu` in a secure context only; a loopback address counts as one even
  // over plain HTTP.
  expect(await app.page.evaluate(() => "gpu" in navigator && isSecureContext)).toBe(true);
});

it("loads the 3D engine and the assistant only for whoever wants them", async () => {
  const { page } = app;
  // three.js sets `__THREE__` on the window when its module runs, and a chunk that is fetched late
  // appears by name among the resource timings.
  const loaded = () =>
    page.evaluate(() => ({
      engine: "__THREE__" in window,
      assistant: performance.getEntriesByType("resource").some(({ name }) => name.includes("ChatPanel")),
    }));
  expect(await loaded()).toEqual({ engine: false, assistant: false });
  const strip = page.getByRole("complementary", { name: "Claude" }).getByRole("button", { name: "Claude" });
  await strip.click();
  await page.getByLabel("Μήνυμα προς το Claude").waitFor();
  expect(await loaded()).toEqual({ engine: false, assistant: true });
  await strip.click();
});

it("keeps a preference over a crash, but no acceptance of terms that the page made up", async () => {
  // One call carries both keys: the office name has to survive although the terms beside it are
  // turned down.
  await app.page.evaluate(() => window.tirva.prefs.set({ officeName: "Γραφείο Ω", termsVersion: "2031-01-01" }));
  await app.restart();
  const prefs = await app.page.evaluate(() => window.tirva.prefs.get());
  expect(prefs).toMatchObject({ officeName: "Γραφείο Ω", promoSessions: "2" });
  expect(prefs.termsVersion).not.toBe("2031-01-01");
});

it("asks no address that a stranger's project names, for a picture or anything else", async () => {
  const refused = await app.page.evaluate(async () => {
    const refused: string[] = [];
    // Listens before the first request goes out, or an early report would be lost.
    addEventListener("securitypolicyviolation", ({ blockedURI }) => refused.push(blockedURI));
    new Image().src = "https://elsewhere.example/seen.png";
    // A blocked `fetch` rejects. That is expected here, since the proof is the violation event.
    await fetch("https://elsewhere.example/fetched.png").catch(() => {});
    // A busy browser tells it late.
    while (refused.length < 2) await new Promise(requestAnimationFrame);
    // The two reports may come in either order; sorted, "fetched" stands before "seen".
    return refused.sort();
  });
  expect(refused).toEqual(["https://elsewhere.example/fetched.png", "https://elsewhere.example/seen.png"]);
  // A worker has the policy of its own script, not the page's.
  const ofScripts = await app.page.evaluate(async () => {
    // The script is fetched a second time just to read the headers it is served with.
    const script = document.querySelector<HTMLScriptElement>("script[src*=assets]");
    return (await fetch(String(script?.src))).headers.get("Content-Security-Policy");
  });
  expect(ofScripts).toMatch(/connect-src 'self'.*frame-ancestors 'none'/);
});

it("answers only its own page, at its own address", async () => {
  const { host, origin } = new URL(app.page.url());
  // The cookie is `httpOnly`, so page script can't read it; the browser context can.
  const [cookie] = await app.page.context().cookies();
  expect(cookie).toMatchObject({ httpOnly: true, sameSite: "Strict" });
  const Cookie = `${cookie?.name}=${cookie?.value}`;
  // A full handshake, so that a 403 is about the cookie or the origin and not about a malformed
  // upgrade.
  const socket = {
    Connection: "Upgrade",
    Upgrade: "websocket",
    "Sec-WebSocket-Version": "13",
    "Sec-WebSocket-Key": "AAAAAAAAAAAAAAAAAAAAAA==",
  };
  // The accepted case comes first: the refusals below differ from it in the cookie, the host or
  // the origin.
  expect(await statusOf({ Cookie })).toBe(200);
  expect(await statusOf({})).toBe(403);
  expect(await statusOf({ Cookie: `${cookie?.name}=1` })).toBe(403);
  expect(await statusOf({ Cookie, Host: "evil.example" })).toBe(403);
  // The same machine on another port is still another origin.
  expect(await statusOf({ Cookie, Origin: "http://127.0.0.1:1" })).toBe(403);
  expect(await statusOf({ Cookie, Origin: "http://evil.example", ...socket }, "/~/socket")).toBe(403);
  // Origin and host are right this time and the cookie is missing, so neither check can stand in
  // for the other.
  expect(await statusOf({ Origin: origin, Host: host, ...socket }, "/~/socket")).toBe(403);
  // Node sends the path as written, while a browser would fold the `..` away first. The cookie is
  // valid, so the 404 is about the path.
  expect(await statusOf({ Cookie }, "/../host/index.js")).toBe(404);
});

it("stays on its page", async () => {
  const { page } = app;
  const address = page.url();
  // Setting `href` only starts a navigation, so the address is compared after another round trip
  // to the page.
  await page.evaluate(() => {
    location.href = "http://127.0.0.1:1/";
  });
  expect(await page.evaluate(() => window.open("http://127.0.0.1:1/"))).toBeNull();
  expect(page.url()).toBe(address);
  expect(page.context().pages()).toHaveLength(1);
  const refused = page.evaluate(() => window.tirva.app.openExternal("file:///etc/passwd"));
  await expect(refused).rejects.toThrow("Ο σύνδεσμος δεν είναι διεύθυνση ιστού.");
});

it("runs its menu from the keyboard, also on a Greek layout", async () => {
  const { page } = app;
  const press = (key: string, code: string, ctrlKey: boolean) =>
    page.evaluate((keys) => document.body.dispatchEvent(new KeyboardEvent("keydown", keys)), {
      ...{ key, code, ctrlKey },
      ...{ bubbles: true, cancelable: true },
    });
  const history = page.getByRole("dialog", { name: "Ιστορικό εκδόσεων" });
  await page.keyboard.press("F10");
  await page.keyboard.press("ArrowRight");
  await page.keyboard.press("ArrowLeft");
  await press("ι", "KeyI", false);
  await page.keyboard.press("Enter");
  await history.waitFor();
  await page.keyboard.press("Escape");
  await history.waitFor({ state: "detached" });

  await press("η", "KeyH", true);
  await history.waitFor();
  // What it covers stays as it is.
  await page.keyboard.press("Control+Z");
  await history.getByText("Κλείσε πρώτα τον διάλογο").waitFor();
  await page.keyboard.press("Escape");
});

it("gives a dropped file a path that the host can read", async () => {
  const text = await app.page.evaluate(async () => {
    // A `File` made in the page has no place on disk, so `pathOf` has to come up with a path that
    // `readPath` can open, with the Greek name and its space intact.
    const file = new File(["0\nSECTION\n"], "Κάτοψη ισογείου.dxf");
    const read = await window.tirva.dxf.readPath(window.tirva.folder.pathOf(file));
    return `${read.name}: ${read.text}`;
  });
  expect(text).toBe("Κάτοψη ισογείου.dxf: 0\nSECTION\n");
});

it("asks before it replaces a file", async () => {
  const { page } = app;
  const path = join(app.userData, "όψη.txt");
  writeFileSync(path, "παλιό");
  // Returns the promise without waiting: it settles after the dialog is answered, and awaiting it
  // here would block the very keys that answer.
  const save = () => page.evaluate(() => window.tirva.project.exportText("νέο", "όψη.txt"));
  const field = page.getByRole("dialog").getByLabel("Όνομα", { exact: true });

  const kept = save();
  await field.fill(path);
  await page.keyboard.press("Enter");
  await page.getByRole("button", { name: "Όχι" }).click();
  // "Όχι" declines the replacement but leaves the file dialog open; Escape then ends the export,
  // which answers null.
  await page.keyboard.press("Escape");
  expect(await kept).toBeNull();
  expect(readFileSync(path, "utf8")).toBe("παλιό");

  const replaced = save();
  await field.fill(path);
  await page.keyboard.press("Enter");
  await page.getByRole("button", { name: "Αντικατάσταση" }).click();
  expect(await replaced).toBe(path);
  expect(readFileSync(path, "utf8")).toBe("νέο");
});

it("writes the last changes of a large project before its window closes", async () => {
  const { page } = app;
  const file = join(app.userData, "Κατοικία.tirva.json");
  // Eight million characters of picture data make the project slow to write, so an exit that
  // didn't wait for the write would lose the new name.
  const render = { id: "R1", cameraId: "", createdAt: "", samples: 1, width: 1, height: 1, dataUrl: "A".repeat(8e6) };
  writeFileSync(file, JSON.stringify({ ...emptyProject(), renders: [render] }));
  await page.keyboard.press("Control+Shift+O");
  await app.choosePath(file);
  await page.getByText("Φορτώθηκε").waitFor();
  await page.getByRole("textbox", { name: "Όνομα έργου" }).fill("Κατοικία στο Πήλιο");

  await page.getByRole("menuitem", { name: "Αρχείο" }).click();
  await page.getByRole("menuitem", { name: "Έξοδος" }).click();
  // Once the process has ended nothing can still be writing, so the autosave read next is final.
  expect(await app.ended).toBe(0);
  const saved = JSON.parse(readFileSync(join(app.userData, "autosave/current.tirva.json"), "utf8"));
  expect(saved.name).toBe("Κατοικία στο Πήλιο");
});

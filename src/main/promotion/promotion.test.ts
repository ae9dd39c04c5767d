/*
 * Tests when the packages page opens on quitting, and how links are marked. Preferences live in a
 * plain object that the code under test changes, so a test can follow them from one run to the
 * next.
 */
import { describe, expect, it, vi } from "vitest";
import { exitPromo, noteSessionStart } from "./exitPromo";
import { TRELVIX_LINKS, trelvixLink, utm } from "./links";

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

function run(prefs: Record<string, string>, minutes = 4) {
  const settings = {
    getPrefs: () => prefs,
    setPrefs: (patch: Record<string, string | null | undefined>) => Object.assign(prefs, patch),
  };
  const open = vi.fn(async (_address: string) => {});
  // The session starts when the module loads, so a run of some minutes is made by moving `now`
  // ahead.
  const now = Date.now() + minutes * MINUTE;
  return { result: exitPromo(settings, open, now), open, now, settings };
}

describe("the page on quitting", () => {
  it.each([
    ["the first run", { promoSessions: "1" }, 10],
    ["a short run", { promoSessions: "2" }, 2],
    ["a page shown lately", { promoSessions: "9", promoLastAt: String(Date.now() - 13 * DAY) }, 4],
    ["a subscriber", { exitPromo: "always", trelvixSubscriber: "1" }, 4],
    ["a user who wants none", { exitPromo: "off", promoSessions: "9" }, 4],
  ])("doesn't hold up %s", (_, prefs: Record<string, string>, minutes) => {
    // A copy, because `run` would write into `prefs` itself.
    const before = { ...prefs };
    expect(run(prefs, minutes).result).toBeNull();
    expect(prefs).toEqual(before);
  });

  it("opens from the second run on, and is remembered before it does", async () => {
    const prefs: Record<string, string> = { promoSessions: "1" };
    // With one session counted this run opens nothing; `noteSessionStart` then raises the count to
    // 2, the least that is enough.
    const { settings } = run(prefs);
    noteSessionStart(settings);
    const { result, open, now } = run(prefs);
    // Checked before anything is awaited: the date has to be stored even if the application ends
    // while the browser opens.
    expect(prefs.promoLastAt).toBe(String(now));
    expect(await result).toBe(open.mock.calls[0]?.[0]);
    expect(await result).toContain("utm_campaign=exit&utm_content=rare");
    // "always" needs neither sessions nor minutes.
    expect(await run({ exitPromo: "always" }, 0).result).toContain("utm_content=always");
  });
});

it("marks links with where the visitor comes from", () => {
  // `utm_source` is replaced in its old place; the new keys follow it, and the anchor stays last.
  expect(utm("https://a.example/b?x=1&utm_source=old#c", "menu")).toBe(
    "https://a.example/b?x=1&utm_source=tirva&utm_medium=app&utm_campaign=menu#c",
  );
  // Every object inherits `constructor`, so only a check for own keys sends it to the packages
  // page.
  expect(trelvixLink("constructor", "card")).toBe(utm(TRELVIX_LINKS.packages, "card"));
  expect(trelvixLink("tirva", "card", "import")).toBe(utm(TRELVIX_LINKS.tirva, "card", "import"));
});

/*
 * Tests night, sky images and the sun together on the real store, with a faked host that hands out
 * small images made here. A chosen file brings its data along, while a library sky is fetched
 * through `read`. Promises that are resolved by hand let a test change the scene, ask for another
 * sky or open another project while the first is still loading.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { defaultSceneSetup } from "../../shared/scene/defaultSetup";
import { house, params } from "../../shared/scene/fixtures/house";
import type { SceneSetup } from "../../shared/scene/setup";
import { recomputeSun } from "../../shared/scene/sun";
import { open } from "../store/fixtures/opened";
import { store } from "../store/store";
import { openSkyFile, removeSky, setNight, takeLibrarySky, turnSky } from "./lightActions";

const scene = () => store().project.scene as SceneSetup;
const read = vi.fn();
const choose = vi.fn();

beforeEach(() => {
  vi.stubGlobal("window", { tirva: { hdri: { read, open: choose } } });
  open({ bim: house(), scene: defaultSceneSetup(house(), params) });
  // Some tests expect that no toast appears, so one left by the test before must go.
  store().toast(null);
});
afterEach(() => vi.unstubAllGlobals());

/** 64 × 32 grey pixels; with a sun, a much brighter block stands due east, 31° high. */
function skyFile(path: string, hasSun: boolean, exponent = 128) {
  const header = "#?RADIANCE\nFORMAT=32-bit_rle_rgbe\n\n-Y 32 +X 64\n";
  const pixels = Array.from({ length: 64 * 32 }, (_, i) => {
    // `i % 64` is the column and `i >> 6` the row, so the block covers columns 32 to 35 and rows 8
    // to 11.
    const isSun = hasSun && i % 64 >= 32 && i % 64 < 36 && i >> 6 >= 8 && i >> 6 < 12;
    // Red, green, blue and a shared exponent, where each step doubles the brightness: 140 against
    // 128 makes the block 2 ** 12 = 4096 times brighter than the grey.
    return [128, 128, 128, isSun ? 140 : exponent];
  });
  const data = Buffer.concat([Buffer.from(header), Buffer.from(pixels.flat())]).toString("base64");
  return { path, name: path.slice(1), data };
}

function lateFile(path: string) {
  let arrive = () => {};
  const file = new Promise((resolve) => {
    // The promise runs this function at once, so `arrive` is already the real one when it is
    // returned below.
    arrive = () => resolve(skyFile(path, true));
  });
  return { file, arrive };
}

it("lights the lamps for the night and brings the afternoon back", () => {
  // Needs no await: without a sun from a sky image, setNight reaches setScene before it first
  // waits.
  setNight(true);
  expect(scene()).toMatchObject({
    night: true,
    exposure: 1.6,
    sun: { dateTime: "2026-06-21T21:30", skyIntensity: 1 },
    interiorLights: { enabled: true, intensity: 1.2 },
  });
  setNight(false);
  // The exposure returns to its day value, but the lamps stay on.
  expect(scene()).toMatchObject({ night: false, exposure: 1.2, interiorLights: { enabled: true, intensity: 1.2 } });
  expect(scene().sun).toEqual(recomputeSun(defaultSceneSetup(house(), params), params).sun);
  store().patchScene({ exposure: 2 });
  setNight(true);
  // An exposure that the user has set is kept; only the untouched one changes to 1.6 at night.
  expect(scene().exposure).toBe(2);
});

it("takes the sun from the chosen sky, turns it along and gives it back", async () => {
  choose.mockResolvedValue(skyFile("/east.hdr", true));
  await openSkyFile();
  expect(scene().environment).toEqual({
    ...{ hdriPath: "/east.hdr", hdriName: "east.hdr", intensity: 1, rotationDeg: 0, sunFromHdri: true },
  });
  // The height fits the centre of row 10 in the bright block: (0.5 − 10.5 / 32) × 180 = 30.94.
  expect(store().ui.toast).toContain("(αζ. 104.1°, ύψος 30.9°)");

  // Its light has nothing to do with the date: the sun stays where the image has it.
  store().patchScene({ sun: { intensity: 5 } });
  await turnSky(90);
  expect(scene().environment?.rotationDeg).toBe(90);
  // 104.1 − 90 = 14.1. Only the two angles are patched, so the height and the user's intensity
  // stay.
  expect(scene().sun).toMatchObject({ azimuthDeg: 14.1, elevationDeg: 30.9, intensity: 5 });

  removeSky();
  expect(scene()).not.toHaveProperty("environment");
  expect(scene().sun).toEqual(recomputeSun(scene(), params).sun);
});

it("gives the sun of the first sky back with the second, and goes into the night and out of it with its sky", async () => {
  const take = (path: string, hasSun = false, exponent?: number) => {
    choose.mockResolvedValue(skyFile(path, hasSun, exponent));
    return openSkyFile();
  };
  const { azimuthDeg } = scene().sun;
  await take("/sun.hdr", true);
  expect(scene().sun.azimuthDeg).not.toBe(azimuthDeg);
  await take("/grey.hdr");
  // The grey sky has no sun of its own, so the one left by the first image is worked out again
  // from date and time.
  expect(scene().sun.azimuthDeg).toBe(azimuthDeg);

  // Exponent 122 is six steps below the usual 128, so this sky is 64 times darker and counts as
  // night.
  await take("/dark.hdr", false, 122);
  expect(scene()).toMatchObject({ night: true, exposure: 1.6, environment: { hdriPath: "/dark.hdr" } });
  expect(scene().sun.elevationDeg).toBeLessThan(0);
  await take("/sun.hdr", true);
  expect(scene()).toMatchObject({ night: false, sun: { azimuthDeg: 104.1, elevationDeg: 30.9 } });

  // Its sun is where it was when the morning comes.
  await setNight(true);
  expect(scene().sun.elevationDeg).toBeLessThan(0);
  // Here the wait matters: the sun is looked up in the image before the scene is written.
  await setNight(false);
  expect(scene().sun).toMatchObject({ azimuthDeg: 104.1, elevationDeg: 30.9 });
});

it("keeps what the user changes while a sky loads, and the last sky that was asked for", async () => {
  const slow = lateFile("/slow.hdr");
  read.mockImplementation((path) => (path === "/slow.hdr" ? slow.file : skyFile(path, false)));
  const first = takeLibrarySky({ id: "a", name: "Slow", path: "/slow.hdr" });
  store().patchScene({ exposure: 1.7 });
  // Asking again raises the count in takeSky, so the slow sky finds on arrival that it is no
  // longer the last and writes nothing.
  await takeLibrarySky({ id: "b", name: "Overcast", gr: "Συννεφιά", path: "/grey.hdr" });
  slow.arrive();
  await first;
  // The exposure survives because takeSky reads the scene again after loading, not the one it
  // started from.
  expect(scene()).toMatchObject({ exposure: 1.7, environment: { hdriPath: "/grey.hdr", sunFromHdri: false } });
  expect(scene().sun.azimuthDeg).toBe(defaultSceneSetup(house(), params).sun.azimuthDeg);
  expect(store().ui.toast).toContain("«Συννεφιά» (χωρίς διακριτό ήλιο");
});

it("puts a late sky into no other project", async () => {
  const late = lateFile("/late.hdr");
  read.mockReturnValue(late.file);
  const loading = takeLibrarySky({ id: "a", name: "Late", path: "/late.hdr" });
  // No other sky was asked for and the new project has a scene, so takeSky's own check would let
  // the image in; it is whileOpen that has to stop it.
  open({ bim: house(), scene: defaultSceneSetup(house(), params) });
  late.arrive();
  await loading;
  expect(scene()).not.toHaveProperty("environment");
  expect(store().ui.toast).toBeNull();
});

it("says that a sky is missing or unreadable, and leaves the scene alone", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const before = scene();
  // With nothing to load there is no image under this path, which readSky reports as an error.
  read.mockResolvedValue(null);
  await takeLibrarySky({ id: "a", name: "Gone", path: "/gone.hdr" });
  expect(store().ui.error).toMatch("«Gone» δεν φορτώθηκε: το αρχείο λείπει");
  choose.mockResolvedValue({ path: "/text.hdr", name: "text.hdr", data: "bm8gc2t5" });
  await openSkyFile();
  expect(store().ui.error).toMatch("«text.hdr» δεν φορτώθηκε");
  // The very same object, so not even an equal copy was written.
  expect(scene()).toBe(before);
  expect(store().ui.toast).toBeNull();
});

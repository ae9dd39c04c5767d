/*
 * Checks how a place and its satellite image get into a project, with the purchase replaced by a
 * mock and the store real. The cases are a repeated press, undo, a project without a building, and
 * a project that is swapped during the purchase.
 */
import { beforeAll, beforeEach, expect, it, vi } from "vitest";
import { house, params } from "../../shared/scene/fixtures/house";
import { open } from "../store/fixtures/opened";
import { store } from "../store/store";
import { changeImagery, setPoint } from "./siteImagery";

const MAP = { dataUrl: "data:image/png;base64,", width: 1280, height: 1280, scale: 2 };
const fetchSatellite = vi.fn();

// Vitest runs the returned function after the last test, as the teardown.
beforeAll(() => {
  vi.stubGlobal("window", { tirva: { site: { fetchSatellite } } });
  return () => vi.unstubAllGlobals();
});
beforeEach(() => fetchSatellite.mockReset().mockResolvedValue(MAP));

const POINT = "37.98376, 23.72754";
const site = () => store().project.ai.site;

it("lays the picture of a point under the building, and buys it once however often Enter is pressed", async () => {
  open({ bim: house(), params });
  // Both calls start before either has its answer. Awaited one after the other they would be two
  // separate orders.
  await Promise.all([setPoint(POINT, 19), setPoint(POINT, 19)]);
  expect(fetchSatellite).toHaveBeenCalledTimes(1);
  // The image is anchored at the middle of the house, [6, 4] in building metres.
  expect(site()).toMatchObject({ point: { lat: 37.98376 }, satellite: { anchorModel: [6, 4], zoom: 19 } });
  expect(store().project.params?.location).toMatchObject({ lat: 37.98376, name: "Σημείο 37.98376, 23.72754" });
});

it("keeps a picture that was paid for when its place is taken back, until it is removed", async () => {
  open({ bim: house(), params });
  await setPoint(POINT, 19);
  // Takes back the location, which is a parameter, but not the picture.
  store().undo();
  expect(store().project.params?.location).toEqual(params.location);
  expect(site()).toMatchObject({ satellite: { zoom: 19 }, photos: [] });
  store().redo();
  // Removal is stored as null. The rename after it gives `undo` a later step to take back, which
  // must not bring the picture along.
  changeImagery({ satellite: null });
  store().setProjectName("Σπίτι");
  store().undo();
  expect(site()?.satellite).toBeNull();
});

it("sets a place without a building, but buys no picture of it", async () => {
  open();
  await setPoint(POINT, 19);
  expect(fetchSatellite).not.toHaveBeenCalled();
  expect(site()).toMatchObject({ point: { source: "latlon" }, useAsReferences: true });
  // A place name is not a point: the text is refused and the reason shown as an error.
  await setPoint("Πάτρα", 19);
  expect(store().ui.error).toContain("Δεν αναγνωρίστηκε σημείο.");
});

it("gives no project the picture of another one's plot", async () => {
  open({ bim: house(), params });
  // The other project has the same house, so only its being another one can keep the picture out.
  fetchSatellite.mockImplementation(async () => {
    open({ bim: house(), params });
    return MAP;
  });
  await setPoint(POINT, 19);
  expect(site()).toBeUndefined();
  expect(store().ui.error).toContain("άλλο έργο");
});

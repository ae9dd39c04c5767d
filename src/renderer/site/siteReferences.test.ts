/*
 * Checks the satellite overlay, the turned crop and the choice of references by drawing real
 * pictures and reading single pixels back. A painted aerial image with one red field serves as the
 * ground, so a position in a result can be reckoned by hand. The two picture tests hand their
 * input straight to the drawing functions. The reference tests go through the shared store, which
 * is filled again before each test and then changed by the test itself.
 */
import { createCanvas, Image, loadImage } from "@napi-rs/canvas";
import { beforeAll, beforeEach, expect, it, vi } from "vitest";
import type { Point } from "../../shared/geometry/vector";
import { house, opening, params, wall } from "../../shared/scene/fixtures/house";
import { modelToPixel, type SatelliteImage, satelliteFromFile } from "../../shared/site/satellite";
import type { SitePhoto } from "../../shared/site/sitePhotos";
import { open } from "../store/fixtures/opened";
import { store } from "../store/store";
import { satelliteCropForView } from "./satelliteCrop";
import { drawSiteOverlay } from "./siteOverlay";
import { siteReferencesFor } from "./siteReferences";

// The drawing code expects a browser's document and Image, and both are served by the canvas
// library here. The stubbed createElement ignores the tag and hands out a 1 × 1 canvas, so the
// caller has to set the size. Vitest runs the returned function as teardown.
beforeAll(() => {
  vi.stubGlobal("document", { createElement: () => createCanvas(1, 1) });
  vi.stubGlobal("Image", Image);
  return () => vi.unstubAllGlobals();
});

/** Green land of 900 × 600 m around the house, a metre a pixel, with a red field of 40 m in the north-east. */
function land(): SatelliteImage {
  const canvas = createCanvas(900, 600);
  const context = canvas.getContext("2d");
  context.fillStyle = "#008000";
  context.fillRect(0, 0, 900, 600);
  context.fillStyle = "#ff0000";
  // The image's middle, pixel 450, 300, shows the point [6, 4]. The field spans x 500–540 and y
  // 210–250, so its middle lies 70 m east and 70 m north, about 99 m away.
  context.fillRect(450 + 50, 300 - 90, 40, 40);
  return satelliteFromFile(canvas.toDataURL("image/png"), 900, 600, [6, 4], 1);
}

async function read(dataUrl: string) {
  const image = await loadImage(Buffer.from(dataUrl.split(",")[1], "base64"));
  const canvas = createCanvas(image.width, image.height);
  const context = canvas.getContext("2d");
  context.drawImage(image, 0, 0);
  // Alpha is cut off, and the spread turns the clamped bytes into a plain array, which toEqual can
  // compare with a literal.
  const at = ([x, y]: Point) => [...context.getImageData(Math.round(x), Math.round(y), 1, 1).data.subarray(0, 3)];
  return { size: [image.width, image.height], at };
}

it.each([
  [0, 0],
  [30, -75],
])("lays the footprint where it stands, with a building turned by %d° and an image by %d°", async (north, up) => {
  // At 0.05 m a pixel the image covers 45 × 30 m, so the 12 m side of the footprint is 240 pixels
  // long.
  const satellite = { ...land(), metersPerPixel: 0.05, upBearing: up };
  const overlay = await read(await drawSiteOverlay(satellite, house(), { northAngleDeg: north }, { maxSize: 450 }));
  expect(overlay.size).toEqual([450, 300]);
  for (const corner of [
    [0, 0],
    [12, 0],
    [12, 8],
  ] satisfies Point[]) {
    const [x, y] = modelToPixel(satellite, corner, north);
    // The overlay is held to 450 of the 900 pixels, so coordinates in the full image are halved.
    expect(overlay.at([x / 2, y / 2])).toEqual([255, 140, 0]);
  }
});

it.each([0, 50])("turns the ground so that the view looks up, with a building turned by %d°", async (northAngleDeg) => {
  const view = { cameraType: "exterior", bearing: 45 } as const;
  // Both angles expect the same pixels, because the view's bearing counts from north and not from
  // the building's axes.
  const crop = await read(await satelliteCropForView(land(), house(), { northAngleDeg }, view, null, 170));
  expect(crop.size).toEqual([170, 190]);
  // The field's middle lies 99 m north-east of the house, which stands 40 m above the lower edge.
  expect(crop.at([85, 190 - 40 - 99])).toEqual([255, 0, 0]);
  // Turned by 45°, the 40 m field reaches about 28 m to either side of its middle. The point at x
  // = 30 is 55 m to the left and must be green.
  expect(crop.at([30, 190 - 40 - 99])).toEqual([0, 128, 0]);
});

const photo = (label: string, direction: SitePhoto["direction"], kind: SitePhoto["kind"] = "outward"): SitePhoto => ({
  ...{ id: label, label, direction, kind, dataUrl: "data:image/webp;base64,QUJD" },
});

beforeEach(() => {
  open({ bim: house(), params });
  const scene = store().ensureScene()!;
  const camera = { ...scene.cameras[0], typeLocked: false, room: undefined, fov: 50 };
  store().patchScene({
    cameras: [
      { ...camera, id: "front", type: "exterior", position: [6, -20, 1.7], target: [6, 4, 2] },
      { ...camera, id: "above", type: "aerial", position: [6, 4, 60], target: [6, 5, 0] },
    ],
  });
  // One photograph looks north like the front camera, and one shows the plot from the south, where
  // that camera stands. The other two have to lose against them.
  const photos = [
    photo("back", "S"),
    photo("drone", "aerial"),
    photo("view", "N"),
    photo("street", "S", "towards-plot"),
  ];
  store().setAi({ site: { satellite: land(), photos } });
});

it("gives the image model the ground before the camera, and the photographs that fit best", async () => {
  // With the default of three, the crop takes one place and leaves two for photographs.
  const references = await siteReferencesFor("front");
  expect(references.map(({ label }) => label.slice(0, 50))).toEqual([
    "Satellite view of the real surroundings towards th",
    "Site photo — the REAL background in this view dire",
    "Site photo — photo of the plot taken from the sout",
  ]);
  expect(references[1]).toMatchObject({ description: "view", imageBase64: "QUJD", mediaType: "image/webp" });
  expect(await siteReferencesFor("above")).toEqual([]);
});

it("shows rooms only what lies before their own windows, nothing behind an inner door", async () => {
  const { bim, scene } = store().project;
  // From the living room to the kitchen in the east.
  const door = { ...opening("S0", "door", "7 6"), wallId: "W0-9", offset: 5.5 };
  const walls = [...bim!.walls, wall("W0-9", 0, "7 0, 7 8")];
  // Scene and AI data are passed along so that opening the changed building keeps what beforeEach
  // has set.
  open({ bim: { ...bim!, walls, openings: [...bim!.openings, door] }, params, scene, ai: store().project.ai });
  const camera = { ...scene!.cameras[0], type: "interior" as const, fov: 50 };
  // The first camera looks east at the inner door, with a narrow angle, and the second looks north
  // out of the same room. The photograph towards the east must not turn up for either.
  store().patchScene({
    cameras: [
      { ...camera, id: "door", position: [1, 5, 1.6], target: [7, 5, 1.4], fov: 25 },
      { ...camera, id: "window", position: [3, 2, 1.6], target: [3, 8, 1.4] },
    ],
  });
  store().setAi({ site: { ...store().project.ai.site!, photos: [photo("east", "E"), photo("north", "N")] } });
  expect(await siteReferencesFor("door")).toEqual([]);
  expect((await siteReferencesFor("window")).map(({ description }) => description?.slice(0, 60))).toEqual([
    "Through the openings of this room you look towards the north",
    "north",
  ]);
});

it("leaves out a satellite image that can't be read, and everything when the user says so", async () => {
  const { site } = store().project.ai;
  store().setAi({ site: { ...site!, satellite: { ...land(), dataUrl: "data:image/png;base64,AAAA" } } });
  expect(await siteReferencesFor("front", 2)).toMatchObject([{ description: "view" }, { description: "street" }]);
  // This spreads the site as it was before the broken image was set, so only the flag can empty
  // the list.
  store().setAi({ site: { ...site!, useAsReferences: false } });
  expect(await siteReferencesFor("front")).toEqual([]);
});

import { Image } from "@napi-rs/canvas";
import { showModel } from "../src/renderer/ai/elevationFit/showModel";
import { pictureOf } from "../src/renderer/plan2d/fixtures/canvas";
import { elevationFaces } from "../src/shared/bim/elevations/faces";
import { EMPTY_FIT, type FitSheet } from "../src/shared/bim/elevations/storedFit";
import { elevationViews } from "../src/shared/bim/elevations/views";
import { dot } from "../src/shared/geometry/vector";
import type { Benches } from "./bench";
import { largeHouse } from "./largeHouse";

const LINES = 12_000;
const house = largeHouse();

/** The outlines of all that faces one side, and frames within frames in its windows. */
const sheets = elevationViews(house).map(({ u, d, label }): FitSheet => {
  const faces = elevationFaces(house).filter(({ normal }) => normal && dot(normal, d) < -0.5);
  const windows = faces.filter(({ kind }) => kind === "opening");
  const segs = Array.from({ length: LINES }, (_, i) => {
    const ring = i >> 2;
    const { pts } = faces[ring] ?? windows[ring % windows.length];
    const inward = Math.floor(ring / faces.length) * 0.02;
    return [pts[i % 4], pts[(i + 1) % 4]].flatMap(([x, y, z]) => [dot([x, y], u) + 40 + inward, z + 7 - inward]);
  }).flat();
  return { id: label, title: label, kind: "elevation", facing: null, segs, texts: [], levels: [{ value: 0, y: 7 }] };
});

const show = () => showModel(house, { ...EMPTY_FIT(), sheets }, 0, async () => {});
const pictures = (await show()).views.map(({ imageBase64 }) => {
  const image = new Image();
  image.src = Buffer.from(imageBase64, "base64");
  const { ctx } = pictureOf(image.width, image.height);
  ctx.drawImage(image as unknown as HTMLImageElement, 0, 0);
  return ctx.canvas;
});

export default {
  "A house of 5 storeys shown with its four elevations, beside encoding their pictures": {
    run: show,
    yardstick: () => pictures.map((canvas) => canvas.toDataURL("image/png")),
    bar: 4,
  },
} satisfies Benches;

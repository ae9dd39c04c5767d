import { createCanvas, ImageData } from "@napi-rs/canvas";
import { DoubleSide, FrontSide, Texture } from "three";
import { afterEach, beforeAll, expect, it, vi } from "vitest";
import type { MaterialDef } from "../../../shared/scene/material";
import { library } from "../library";
import { makeMaterial } from "./makeMaterial";
import { textures } from "./patternTextures";

const material = (parts: Partial<MaterialDef>): MaterialDef => ({
  name: "",
  baseColor: "#336699",
  roughness: 0.4,
  metalness: 0,
  pattern: "none",
  patternScale: 1,
  ...parts,
});

beforeAll(() => {
  vi.stubGlobal("document", { createElement: () => createCanvas(1, 1) });
  vi.stubGlobal("ImageData", ImageData);
  return () => vi.unstubAllGlobals();
});
afterEach(() => vi.restoreAllMocks());

it("gives plain colours no images", () => {
  const plain = makeMaterial(material({ patternScale: 3 }));
  expect([plain.color.getHexString(), plain.map, plain.normalMap, plain.side]).toEqual([
    "336699",
    null,
    null,
    FrontSide,
  ]);
});

it("shares what is painted between slots, and gives each its own scale", () => {
  const [coarse, fine] = [2, 0.02].map((patternScale) => material({ pattern: "plaster", patternScale }));
  expect(textures(coarse)).toBe(textures(fine));
  const maps = [coarse, fine].map((def) => makeMaterial(def).map!);
  expect(maps.map(({ repeat }) => repeat.x)).toEqual([0.5, 20]);
  expect(maps[0].source).toBe(maps[1].source);
  expect(maps).not.toContain(textures(coarse).map);
});

it("makes glass that is seen from both sides, whatever side is asked for", () => {
  const glass = makeMaterial(material({ pattern: "grass", transmission: 0.9, opacity: 0.25 }), { side: FrontSide });
  expect(glass).toMatchObject({ side: DoubleSide, opacity: 1, transparent: true, transmission: 0.9, ior: 1.5 });
  expect(glass.color.getHexString()).toBe("336699");
  expect(makeMaterial(material({ opacity: 0.25 }))).toMatchObject({ opacity: 0.25, transparent: true });
});

it.each([
  ["its real size at scale 1", 1, [2, 1], [0.5, 1]],
  ["its real size at its own width", 2, [2, 1], [0.5, 1]],
  ["the scale of the slot", 4, [2, 1], [0.25, 0.25]],
  ["the scale without a size", 4, undefined, [0.25, 0.25]],
] as const)("repeats a texture set by %s", (_, patternScale, size, repeat) => {
  const set = { map: new Texture(), roughnessMap: new Texture(), size: size && ([...size] as [number, number]) };
  vi.spyOn(library, "getTextureSet").mockImplementation((id) => (id === "oak" ? set : null));
  const oak = makeMaterial(material({ textureSet: "oak", patternScale }));
  expect(oak.map!.repeat.toArray()).toEqual(repeat);
  expect(oak.roughness).toBe(0.55);
  expect(makeMaterial(material({ textureSet: "ash" })).map).toBeNull();
});

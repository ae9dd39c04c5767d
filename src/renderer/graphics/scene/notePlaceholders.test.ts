import { Box3, Group } from "three";
import { afterEach, expect, it, vi } from "vitest";
import type { Annotation } from "../../../shared/bim/annotation";
import { round } from "../../../shared/geometry/vector";
import { DEFAULT_MATERIALS } from "../../../shared/scene/defaultMaterials";
import { loadedModel } from "../fixtures/loadedModel";
import { materialPool } from "../kit/materialPool";
import { library } from "../library";
import { buildAnnotationPlaceholder } from "./notePlaceholders";

// They are painted on canvases, which tests have none of.
vi.mock("../materials/patternTextures", () => ({
  textures: () => ({ map: null, roughnessMap: null, normalMap: null }),
}));

afterEach(() => vi.restoreAllMocks());

const note = (kind: string, parts: Partial<Annotation> = {}): Annotation => ({
  id: "N1",
  storey: 0,
  position: [0, 0],
  z: 0,
  text: "",
  kind,
  placeholder: true,
  size: { w: 1, d: 0.5, h: 1.2 },
  rotationDeg: null,
  createdAt: "",
  ...parts,
});

const place = (annotation: Annotation, furnitureVolumes = false) =>
  buildAnnotationPlaceholder(annotation, materialPool(), { materials: DEFAULT_MATERIALS, furnitureVolumes }, []);

const sizeOf = (group: Group | null) => {
  const { min, max } = new Box3().setFromObject(group!, true);
  return max
    .sub(min)
    .toArray()
    .map((side) => round(side, 2));
};

it.each([
  ["fireplace", [1, 0.55, 2.4]],
  ["hood", [1, 0.5, 2]],
  ["tv", [1, 0.5, 1.2]],
  ["lamp", [1, 1, 1.8]],
  ["artwork", [1, 0.51, 1.2]],
  ["table", [1, 0.5, 0.75]],
  ["constructor", [1, 0.5, 1.2]],
])("shows a %s at its size", (kind, size) => {
  expect(sizeOf(place(note(kind)))).toEqual(size);
});

it("shows notes never, and everything else as a volume where volumes are asked for", () => {
  expect(place(note("note", { look: "volume" }))).toBeNull();
  expect(sizeOf(place(note("car"), true))).toEqual([1, 0.5, 1.2]);
  expect(sizeOf(place(note("car", { look: "plain" }), true))).not.toEqual([1, 0.5, 1.2]);
});

it("keeps the footprint of a piece that is deeper than wide, however the note is turned", () => {
  const bed = place(note("bed", { size: { w: 1.6, d: 2, h: 0.55 } }))!;
  bed.rotation.z = 0;
  expect(sizeOf(bed)).toEqual([1.6, 2, 0.95]);
});

it("turns a library model along the longer side", () => {
  vi.spyOn(library, "getModel").mockReturnValue(loadedModel("M"));
  const fit = vi.spyOn(library, "instantiateModel").mockImplementation(() => new Group());
  const deep = place(note("plant", { size: { w: 0.4, d: 0.9, h: 0.2 } }));
  expect(fit).toHaveBeenCalledWith(expect.anything(), 0.9, 0.4, undefined);
  expect(deep!.children[0].rotation.z).toBeCloseTo(Math.PI / 2);
  place(note("plant"));
  expect(fit).toHaveBeenLastCalledWith(expect.anything(), 1, 0.5, 1.3 * 1.2);
});

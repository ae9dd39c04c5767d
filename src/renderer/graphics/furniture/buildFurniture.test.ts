import { Box3, type BufferGeometry, Group, type Material, Mesh } from "three";
import { afterEach, expect, it, vi } from "vitest";
import type { Furniture } from "../../../shared/bim/model";
import { DEFAULT_MATERIALS } from "../../../shared/scene/defaultMaterials";
import { loadedModel } from "../fixtures/loadedModel";
import { materialPool } from "../kit/materialPool";
import type { GeometryList } from "../kit/types";
import { library } from "../library";
import { buildFurniture } from "./buildFurniture";

const setup = {
  materials: {
    ...DEFAULT_MATERIALS,
    furniture: { ...DEFAULT_MATERIALS.furniture, name: "Δρυς", pattern: "none" as const },
  },
  furnitureVolumes: false,
};

const piece = (kind: string, width: number, depth: number, parts: Partial<Furniture> = {}): Furniture => ({
  id: "F1",
  storey: 0,
  name: "",
  kind,
  bbox: { minX: 4 - width / 2, maxX: 4 + width / 2, minY: 2 - depth / 2, maxY: 2 + depth / 2 },
  rotation: 0,
  elevation: 3,
  height: 0.9,
  ...parts,
});

const build = (furniture: Furniture, cutZ?: number) => buildFurniture(furniture, materialPool(), setup, [], cutZ)!;

/** Width, depth and height of the parts of a material, to the centimetre. */
const sizesOf = (group: Group, material: string): number[][] =>
  group.children
    .filter((part): part is Mesh<BufferGeometry, Material> => part instanceof Mesh && part.material.name === material)
    .map(({ geometry }) => {
      geometry.computeBoundingBox();
      const { min, max } = geometry.boundingBox!;
      return max
        .sub(min)
        .toArray()
        .map((side) => Number(side.toFixed(2)));
    });

afterEach(() => vi.restoreAllMocks());

it("stands where it was drawn, its length along the longer side", () => {
  const wardrobe = build(piece("wardrobe", 0.6, 2));
  expect(wardrobe.name).toBe("furniture:wardrobe:F1");
  expect(wardrobe.position.toArray()).toEqual([4, 2, 3]);
  expect(wardrobe.rotation.z).toBeCloseTo(Math.PI / 2);
  expect(sizesOf(wardrobe, "Δρυς")).toEqual([[2, 0.6, 2.1]]);

  const placed = build(piece("table", 1, 1, { placed: { center: [1, 1], size: [1.2, 0.6], angle: 0.3 } }));
  expect([placed.position.x, placed.rotation.z]).toEqual([1, 0.3]);
  expect(sizesOf(placed, "Δρυς")).toEqual([[1.2, 0.6, 0.04]]);
  expect(build(piece("table", 0.04, 1))).toBeNull();
});

it.each([
  ["bed", 2, 1, "Μαξιλάρι", [[0.45, 0.7, 0.12]]],
  ["bed", 2, 1.6, "Μαξιλάρι", Array(2).fill([0.45, 0.65, 0.12])],
  ["bed", 1.9, 0.28, "Μαξιλάρι", []],
  ["sofa", 2.2, 0.9, "Ύφασμα (τόνος)", Array(3).fill([0.59, 0.62, 0.1])],
  ["armchair", 0.9, 0.9, "Ύφασμα (τόνος)", [[0.64, 0.62, 0.1]]],
  ["constructor", 1, 0.5, "Δρυς", [[1, 0.5, 0.9]]],
])("gives a %s of %f × %f m its parts", (kind, width, depth, material, sizes) => {
  expect(sizesOf(build(piece(kind, width, depth)), material)).toEqual(sizes);
});

it.each(["wardrobe", "fridge", "shower", "kitchen", "shelf"])("cuts a %s with the plan", (kind) => {
  const top = (cutZ?: number) => new Box3().setFromObject(build(piece(kind, 2, 0.9), cutZ)).max.z - 3;
  expect(top()).toBeGreaterThan(1.7);
  expect(top(1.2)).toBeLessThan(1.2001);
});

it("shares the geometry of equal parts", () => {
  const geometries: GeometryList = [];
  const pool = materialPool();
  for (let i = 0; i < 3; i++) buildFurniture(piece("chair", 0.5, 0.5), pool, setup, geometries);
  expect(geometries).toHaveLength(3);
});

it.each([
  ["a model of its kind", {}, {}, undefined, "kind"],
  ["the chosen model", { look: "oak" }, {}, undefined, "oak"],
  ["a model of its kind when the chosen one is missing", { look: "gone" }, {}, undefined, "kind"],
  ["the chosen model even where models are off", { look: "oak" }, { furnitureModels: false }, undefined, "oak"],
  ["parts where models are off", {}, { furnitureModels: false }, undefined, "parts"],
  ["parts when they are asked for", { look: "plain" }, { furnitureVolumes: true }, undefined, "parts"],
  ["parts in a plan that is cut", {}, {}, 1.2, "parts"],
  ["the chosen model in a plan that is cut", { look: "oak" }, {}, 1.2, "oak"],
  ["a volume where all are volumes", {}, { furnitureVolumes: true }, undefined, "volume"],
])("shows %s", (_, look, changes, cutZ, shown) => {
  vi.spyOn(library, "getModelById").mockImplementation((id) => (id === "oak" ? loadedModel(id) : null));
  vi.spyOn(library, "getModel").mockReturnValue(loadedModel("kind"));
  vi.spyOn(library, "instantiateModel").mockImplementation(({ info }) => Object.assign(new Group(), { name: info.id }));
  const shelf = buildFurniture(piece("shelf", 1, 0.4, look), materialPool(), { ...setup, ...changes }, [], cutZ)!;
  const [first, ...others] = shelf.children;
  expect(first.name || (others.length === 0 ? "volume" : "parts")).toBe(shown);
});

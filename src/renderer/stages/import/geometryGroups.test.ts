/*
 * Checks how geometryGroups sums meshes into rows: by class or name, sorted by triangles and
 * limited in number.
 */
import { expect, it } from "vitest";
import type { ImportedMesh } from "../../../shared/bim/model";
import { geometryGroups } from "./geometryGroups";

/**
 * Only the fields that grouping needs; the cast stands for the rest.
 */
const mesh = (name: string, ifcType: string, triangles: number, material: Partial<ImportedMesh> = {}) =>
  ({ name, ifcType, triangles, ...material }) as ImportedMesh;

it("groups meshes by class or name, the heaviest first, with the material of the first", () => {
  // The two walls make 10 + 20 = 30 triangles and so pass the slab's 15. "constructor" is a name
  // that plain objects inherit, and it must still form a group of its own.
  const meshes = [
    mesh("a", "IfcWall", 10, { materialSlot: "exteriorWall", baseColor: "#ffffff" }),
    mesh("b", "IfcSlab", 15, { baseColor: "#cccccc" }),
    mesh("a", "IfcWall", 20, { baseColor: "#000000" }),
    mesh("constructor", "IfcDoor", 1),
  ];
  expect(geometryGroups(meshes, "ifcType")).toEqual([
    { key: "IfcWall", count: 2, triangles: 30, material: "exteriorWall" },
    { key: "IfcSlab", count: 1, triangles: 15, material: "χρώμα #cccccc" },
    { key: "IfcDoor", count: 1, triangles: 1, material: "—" },
  ]);
  expect(geometryGroups(meshes, "name").map(({ key }) => key)).toEqual(["a", "b", "constructor"]);
  // 99 different names would make 99 groups; 60 are kept.
  expect(
    geometryGroups(
      Array.from({ length: 99 }, (_, i) => mesh(`${i}`, "", i)),
      "name",
    ),
  ).toHaveLength(60);
});

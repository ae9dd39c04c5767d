/*
 * Covers the three things that the OBJ writer answers for: the class read from an element's name,
 * the identifiers made of free text, and the files themselves. The last test compares the whole
 * body, so order, numbering and names are all pinned.
 */
import { expect, it } from "vitest";
import { bimClassOf, type ObjMesh, objIdent, writeObj } from "./objWriter";

// "constructor" would find an inherited property if the classes were kept in a plain object.
it.each([
  ["wall:W0-1:ext#2", "IfcWall"],
  ["wall:PW-1:ext", "IfcWall_Parapet"],
  ["wall:FN0-r1:ext", "Site_Fence"],
  ["opening:O1:door#3", "IfcDoor"],
  ["opening:O1:window", "IfcWindow"],
  ["slab:floor:SL0", "IfcSlab"],
  ["BL1-0", "IfcSlab"],
  ["ceiling-S0-1", "IfcCovering"],
  ["ST0-0-step#1", "IfcStair"],
  ["railing:RL0", "IfcRailing"],
  ["imported:IFCCURTAINWALL:Όψη", "IfcCurtainwall"],
  ["imported:mesh:Όψη", "Mesh"],
  ["trees:auto:1", "Site_Tree"],
  ["constructor", "IfcBuildingElementProxy"],
])("knows %s as %s", (name, known) => expect(bimClassOf(name)).toBe(known));

it.each([
  ["Ξύλο δρυός", "Xylo_dryos"],
  ["Θύρα (Ψ)", "Thyra_Ps"],
  ["«»", "x"],
])("writes %s as %s", (text, written) => expect(objIdent(text)).toBe(written));

/**
 * The second triangle uses corner 0 twice and must not be written. The -0 must come out as "0".
 */
const triangle = (name: string, material: string): ObjMesh => ({
  name,
  material,
  positions: [1, 2, 3, 0, 0, 0, 0, 1, -0],
  indices: [0, 1, 2, 0, 0, 1],
});

it("joins the parts of an element, building before site, and tells equal names apart", () => {
  // Two parts of one element, then another whose name also shrinks to IfcWall_1 and so gets "_2".
  const meshes = [
    triangle("ground", "Α"),
    triangle("wall:1#0", "Β"),
    triangle("wall:1#1", "Α"),
    triangle("wall:«1»", "?"),
  ];
  // The first "Α" is Greek, the last Latin: both become "A", so the later one is renamed. "?"
  // isn't listed at all and falls back to "x".
  const materials = ["Α", "Β", "A"].map((name) => ({ name, color: [1, 0.5, 0] as const }));
  const { obj, mtl, stats } = writeObj(meshes, materials, { title: "Σπίτι", mtlName: "σπίτι.mtl", upAxis: "y" });
  // The three comments of the head are left out. Faces are sorted by material, so the second part,
  // with vertices 4 to 6, comes first.
  expect(obj.split("\n").slice(3)).toEqual([
    "mtllib σπίτι.mtl",
    "",
    "g IfcWall",
    "o IfcWall_1",
    ...["v 1 3 -2", "v 0 0 0", "v 0 0 -1", "v 1 3 -2", "v 0 0 0", "v 0 0 -1"],
    ...["usemtl A", "f 4 5 6", "usemtl V", "f 1 2 3"],
    "o IfcWall_1_2",
    ...["v 1 3 -2", "v 0 0 0", "v 0 0 -1", "usemtl x", "f 7 8 9"],
    "",
    "g Site_Ground",
    "o Site_Ground_ground",
    ...["v 1 3 -2", "v 0 0 0", "v 0 0 -1", "usemtl A", "f 10 11 12"],
    "",
  ]);
  expect(mtl.match(/^newmtl .*/gm)).toEqual(["newmtl A", "newmtl V", "newmtl A_2"]);
  expect(stats).toEqual({
    objects: 3,
    vertices: 12,
    triangles: 4,
    classes: new Map([
      ["IfcWall", 2],
      ["Site_Ground", 1],
    ]),
  });
});

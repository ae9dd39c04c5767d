/*
 * Checks which material slot a picked element belongs to, and what applySet writes for a slot and
 * for the floor of one room.
 */
import { beforeEach, expect, it } from "vitest";
import { defaultSceneSetup } from "../../shared/scene/defaultSetup";
import { house, params } from "../../shared/scene/fixtures/house";
import { open } from "../store/fixtures/opened";
import { store } from "../store/store";
import { applySet, slotFromPick } from "./materialSlots";

beforeEach(() => open({ bim: house(), scene: defaultSceneSetup(house(), params) }));

// An unknown kind gives null. "constructor" is among the names because a lookup in a plain object
// would find an inherited member there; the Map doesn't.
it.each([
  ["wall:W3:ext", "exteriorWall"],
  ["wall:W3:partition", "interiorWall"],
  ["opening:O1:window", "frames"],
  ["frame:O1", "frames"],
  ["glass:O1", "glass"],
  ["door:O1", "doorLeaf"],
  ["slab:roof:SL1", "roof"],
  ["slab:balcony:2", "floor"],
  ["slab:floor:SL0", "slabEdge"],
  ["roof", "roof"],
  ["terrain", "ground"],
  ["furniture:bed:F1", "furniture"],
  ["floor-S0-1", "floor"],
  ["ceiling-S0-1", "ceiling"],
  ["imported:IfcWall:Basic wall", null],
  ["constructor", null],
  ["", null],
])("%s is dressed by %s", (name, slot) => expect(slotFromPick(name)).toBe(slot));

it("dresses slots and rooms in texture sets at their real size", () => {
  // The first number of the size becomes the pattern scale, here 2; the set below has no size and
  // gets 1.
  applySet("exteriorWall", { id: "Bricks01", name: "Τούβλα", size: [2, 1] });
  applySet("space:Κουζίνα", { id: "Marble02", name: "Μάρμαρο" });
  const { materials, spaceFloorOverrides } = store().project.scene!;
  expect(materials.exteriorWall).toMatchObject({ textureSet: "Bricks01", name: "Τούβλα", patternScale: 2 });
  // The room's floor starts as a copy of the general one, so what the set doesn't name stays equal
  // to it.
  expect(spaceFloorOverrides).toMatchObject({
    Κουζίνα: { ...materials.floor, textureSet: "Marble02", name: "Μάρμαρο", patternScale: 1 },
  });
});

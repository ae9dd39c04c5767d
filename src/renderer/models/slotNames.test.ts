/*
 * Compares a table of mesh names and expected slots with what `slotFor` returns, as one whole, so
 * a failure shows all wrong rows together. Several names fit more than one rule, so the table also
 * guards the order of the rules: "WindowFrame01" must give frames, not glass.
 */
import { expect, it } from "vitest";
import { slotFor } from "./slotNames";

it("tells what a mesh is made of by what it is, not by the room or the wall it stands in", () => {
  const names: [name: string, slot: ReturnType<typeof slotFor>][] = [
    ["Bedroom_Wall_North", "exteriorWall"],
    ["ground floor walls", "exteriorWall"],
    ["Outdoor_Wall", "exteriorWall"],
    ["Partition_Bedroom_1", "interiorWall"],
    ["IfcWall_Parapet", "exteriorWall"],
    ["Wall_Cabinet", "furniture"],
    ["Παράθυρο_1", "glass"],
    ["ΤΖΑΜΙ", "glass"],
    ["WindowFrame01", "frames"],
    ["Εσωτερική πόρτα", "doorLeaf"],
    ["1ος όροφος - δάπεδο", "floor"],
    ["Οροφή μπάνιου", "ceiling"],
    ["Roof_Tiles", "roof"],
    ["slab:roof:SL1", "slabEdge"],
    ["Adjustable bed", "furniture"],
    ["KANAPES", "furniture"],
    ["Bath tub", undefined],
    ["Mesh.012", undefined],
  ];
  expect(names.map(([name]) => [name, slotFor(name)])).toEqual(names);
});

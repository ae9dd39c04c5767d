import { expect, it } from "vitest";
import { defaultParams } from "../../shared/bim/params";
import {
  facesOnly,
  flatRoofedHouse,
  gridHouse,
  levelledHouse,
  oldHouse,
  roundHouse,
  steelHall,
} from "../../shared/ifc/fixtures/buildings";
import { importModelFile } from "./importModelFile";

async function read(text: string) {
  const { bim, params } = await importModelFile({ name: "a.ifc", ext: "ifc", text }, defaultParams());
  const { walls, columns, openings, slabs, spaces, imported = [] } = bim;
  return {
    storeys: bim.storeys.map(({ name, elevation }) => `${name} ${elevation}`),
    counts: [walls.length, columns.length, openings.length],
    slabs: slabs.map(({ storey, polygon }) => `${storey}: ${polygon.length}`),
    rooms: spaces.map((room) => `${room.storey}: ${room.name} ${Math.round(room.area)}${room.isOpen ? " open" : ""}`),
    meshes: imported.map(({ storey, ifcType }) => `${storey}: ${ifcType}`),
    params: params.storeys,
  };
}

it.each([
  [
    "in millimetres, in the Greek grid",
    gridHouse,
    {
      storeys: ["Ισόγειο 0", "Όροφος 3"],
      counts: [8, 0, 8],
      slabs: ["0: 1", "1: 2"],
      rooms: ["0: Σαλόνι 0 71", "1: Σαλόνι 1 71"],
      meshes: [],
      params: 2,
    },
  ],
  [
    "at its height above the sea, without storeys",
    () => gridHouse().replace(/.*=IFCBUILDINGSTOREY.*/g, ""),
    {
      storeys: ["Ισόγειο 0", "1ος όροφος 3"],
      slabs: ["0: 1", "1: 2"],
      rooms: ["0: Σαλόνι 0 71", "1: Σαλόνι 1 71"],
      params: 2,
    },
  ],
  [
    "with a level for its footings, its ceiling and its roof terrace",
    levelledHouse,
    { storeys: ["Level 1 0", "Roof 3"], rooms: ["1: Roof 48 open", "0: Χώρος 1 71"], meshes: [], params: 2 },
  ],
  [
    "with a flat roof that is called a floor, and two levels for one storey",
    flatRoofedHouse,
    { storeys: ["Floor 0"], slabs: ["0: 1", "0: 1"], rooms: ["0: Χώρος 1 71"] },
  ],
  [
    "of faces, without rooms",
    facesOnly,
    { storeys: ["EG 0"], counts: [5, 0, 0], rooms: ["0: Χώρος 1 43", "0: Χώρος 2 27"], meshes: ["0: IFCSLAB"] },
  ],
  [
    "of an older schema, with Greek in every way of writing it",
    oldHouse,
    { storeys: ["Ισόγειο 0"], slabs: ["0: 1"], meshes: ["0: IFCWALLSTANDARDCASE", "0: IFCWALLSTANDARDCASE"] },
  ],
  ["with a round wall, which keeps its door", roundHouse, { counts: [0, 0, 0], meshes: ["0: IFCWALL", "0: IFCDOOR"] }],
  [
    "of steel, with all storeys at one height",
    steelHall,
    {
      storeys: ["Ισόγειο 0", "1ος όροφος 3"],
      counts: [0, 6, 0],
      meshes: [...Array(3).fill("1: IFCBEAM"), "0: IFCMEMBER", "0: IFCPIPESEGMENT", "0: IFCPLATE", "1: IFCPLATE"],
      params: 2,
    },
  ],
])("reads a building %s", async (_, building, wanted) => {
  expect(await read(building())).toMatchObject(wanted);
});

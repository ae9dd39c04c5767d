import { expect, it, vi } from "vitest";
import { defaultParams } from "../../shared/bim/params";
import { decodeF32, decodeU32 } from "../../shared/geometry/meshEncoding";
import { mergeMeshes, ownVolume, type TriMesh } from "../../shared/geometry/triMesh";
import { boxes } from "../../shared/meshes/fixtures/meshHouse";
import { importModelFile, type ModelSource } from "./importModelFile";
import type { ModelImportOptions } from "./modelImport";

// The engine's reader of embedded buffers wants it; Node has none.
vi.stubGlobal("ProgressEvent", class extends Event {});

const read = (file: Partial<ModelSource>, options?: ModelImportOptions) =>
  importModelFile({ name: "σπίτι", ext: "obj", ...file }, defaultParams(), options);

/** Objects by name; `unit` metres to a unit, y up. */
const obj = (objects: Record<string, TriMesh>, unit = 1, header = "") => {
  let first = 1;
  const lines = Object.entries(objects).flatMap(([name, { positions, indices }]) => {
    const vertices: string[] = [];
    for (let i = 0; i < positions.length; i += 3) {
      const [x, y, z] = positions.slice(i, i + 3).map((value) => value / unit);
      vertices.push(`v ${x} ${z} ${-y}`);
    }
    const faces: string[] = [];
    for (let i = 0; i < indices.length; i += 3)
      faces.push(
        `f ${indices
          .slice(i, i + 3)
          .map((k) => k + first)
          .join(" ")}`,
      );
    first += vertices.length;
    return [...vertices, `o ${name.replace("/", "\nusemtl ")}`, ...faces];
  });
  return [header, ...lines].join("\n");
};

/** 10 × 8 m, 6 m high, its ground floor 0.3 m above the foot of its walls. */
const HOUSE = {
  "Floor/white": mergeMeshes([0.3, 3.3, 6.3].map((z) => boxes(z - 0.2, z, ["0 0, 10 8"]))),
  "House/brick": boxes(0, 6.1, ["0 0, 10 0.25", "0 7.75, 10 8"]),
  "House/glass": boxes(0, 6.1, ["0 0, 0.25 8", "9.75 0, 10 8"]),
};
/** 32 × 30 m, 1.5 m high, in panels. */
const FENCE = Object.fromEntries(
  ["-10 -10, 6 -9.9", "6 -10, 22 -9.9", "-10 -10, -9.9 20", "21.9 -10, 22 20", "-10 19.9, 22 20"].map((panel, i) => [
    `Panel${i}`,
    boxes(0, 1.5, [panel]),
  ]),
);
/** The house's door, its fence and the trees before it in one mesh, as programs join them. */
const JOINED = {
  ...HOUSE,
  Grass: boxes(-0.3, 0.1, ["-10 -10, 22 20"]),
  Wood: mergeMeshes([
    boxes(0.3, 2.4, ["4 0, 5 0.1"]),
    boxes(0, 1.5, ["-10 -10, 22 -9.9", "-10 -9.9, -9.9 20", "21.9 -9.9, 22 20", "-9.9 19.9, 21.9 20"]),
    boxes(0, 6, ["-6 -6, -5 -5", "17 14, 18 15"]),
  ]),
};
/** Walls that are a plate by their size, and more than the floor that they stand on. */
const FLAT = {
  Shell: boxes(0, 2.7, ["0 0, 7 0.2", "0 13.8, 7 14", ...[2, 4, 6, 8, 10, 12].map((y) => `0 ${y}, 6 ${y + 0.2}`)]),
  Carpet: boxes(-0.02, 0, ["0 0, 7 14"]),
  ...Object.fromEntries([3, 5, 7].map((y) => [`Table${y}`, boxes(0, 0.7, [`2 ${y}, 3 ${y + 0.5}`])])),
};
const MTL = "newmtl brick\nKd 0.8 0.2 0.2\nmap_Kd wall.jpg\nnewmtl glass\nKd 0.1 0.1 0.5\nd 0.4";

it("makes a building of an OBJ: its storeys, rooms, colours and ground floor", async () => {
  const { bim, params, summary } = await read({ text: obj(HOUSE), mtl: MTL });
  expect(bim.storeys.map(({ name, elevation }) => [name, elevation])).toEqual([
    ["Ισόγειο", 0],
    ["1ος όροφος", 3],
  ]);
  expect([bim.spaces.length, params, bim.bbox3]).toEqual([
    2,
    { storeys: 2, storeyHeight: 3 },
    { min: [0, 0, -0.3], max: [10, 8, 6] },
  ]);
  expect(bim.imported).toMatchObject([
    { name: "Floor", materialSlot: "floor" },
    { name: "House brick", baseColor: "#cc3333" },
    { name: "House glass", baseColor: "#1a1a80", opacity: 0.4 },
  ]);
  expect(summary).toContain("10.0 × 8.0 × 6.3 m (άξονας ύψους Y), 2 όροφοι από τις στάθμες δαπέδου. 2 χώροι");
  expect(bim.warnings.join()).toContain("0.30 m πάνω από τη χαμηλότερη γεωμετρία");
});

it("takes the white frames of windows for no glass where the file has clear panes", async () => {
  const [frame, pane] = [boxes(1, 2, ["0 0, 0.1 0.1"]), boxes(1, 2, ["0.1 0, 1 0.1"])];
  const mtl = "newmtl pvc\nKd 0.95 0.95 0.95\nnewmtl clear\nKd 0.1 0.1 0.5\nd 0.3";
  const slots = async (objects: Record<string, TriMesh>) =>
    (await read({ text: obj(objects), mtl })).bim.imported!.map(({ materialSlot }) => materialSlot);
  expect(await slots({ "Window_1/pvc": frame, "Window_2/clear": pane })).toEqual(["frames", undefined]);
  expect(await slots({ "Window_1/pvc": frame })).toEqual(["glass"]);
});

it.each([
  ["d 0.4", 0.4],
  ["Tr 0.6", 0.4],
  ["d 0.4\nTr 0.4", 0.4],
  ["d 1\nTr 1", undefined],
  ["Tr 1\nd 1", undefined],
  ["Tr 1", undefined],
])("reads how clear a material is, as each program writes it: %j", async (said, opacity) => {
  const { bim } = await read({ text: obj({ "Box/a": boxes(0, 3, ["0 0, 5 5"]) }), mtl: `newmtl a\nKd 0 0 1\n${said}` });
  expect(bim.imported?.[0].opacity).toEqual(opacity && expect.closeTo(opacity));
});

it.each<[string, string, ModelImportOptions, number[], string]>([
  ["millimetres", obj(HOUSE, 0.001), {}, [10, 8], "ως mm (μέγεθος 10000)"],
  ["units that the user knows", obj(HOUSE), { unitScale: 0.01 }, [0.1, 0.08], ""],
  ["a quarter turn", obj(HOUSE), { swapXY: true }, [8, 10], ""],
  ["another axis", obj(HOUSE), { upAxis: "z" }, [10, 6.3], ""],
  ["surroundings", obj({ ...HOUSE, Site_Terrain: boxes(-1, 0, ["-500 -500, 500 500"]) }), {}, [10, 8], ""],
  [
    "land and a tree under any name",
    obj({ ...HOUSE, Plane: boxes(-1, 0, ["-150 -150, 150 150"]), Mesh7: boxes(0, 6, ["-120 -20, -114 -14"]) }),
    {},
    [10, 8],
    "2 όροφοι",
  ],
  ["its plot", obj({ ...HOUSE, Plate: boxes(-0.3, 0.1, ["-4 -4, 12 12"]) }), {}, [10, 8], "2 όροφοι"],
  ["a plot that is deeper than wide", obj({ ...HOUSE, Plate: boxes(-0.3, 0.1, ["-2 -3, 12 11"]) }), {}, [10, 8], ""],
  ["its plot, with all that is of one material in one mesh", obj(JOINED), {}, [10, 8], "ύψος 3.00 m; +3.30 m"],
  ["a narrow lawn", obj({ ...HOUSE, Lawn: boxes(-0.3, 0.1, ["-1 -1, 11 9"]) }), {}, [10, 8], "2 όροφοι"],
  ["a terrace", obj({ ...HOUSE, Plate: boxes(0, 0.2, ["-2 0, 10 8"]) }), {}, [12, 8], "2 όροφοι"],
  ["a fence round its plot", obj({ ...HOUSE, Plate: boxes(-0.1, 0, ["-12 -12, 24 22"]), ...FENCE }), {}, [10, 8], ""],
  ["a flat of long walls", obj(FLAT), {}, [7, 14], "Άξονας ύψους: Y"],
])("reads %s", async (_, text, options, size, warning) => {
  const { bim } = await read({ text }, options);
  expect([bim.bbox.maxX, bim.bbox.maxY]).toEqual(size);
  expect(bim.warnings.join()).toContain(warning);
  // Whichever way it is turned, its outside stays outside.
  for (const { positions, indices } of bim.imported!)
    expect(ownVolume({ positions: [...decodeF32(positions)], indices: [...decodeU32(indices)] })).toBeGreaterThan(0);
});

/** Two triangles of a glTF, under these nodes. */
function gltf(nodes: object[], more: object = {}): string {
  const bytes = new Uint8Array(new Float32Array([0, 0, 0, 0, 0, 1, 1, 0, 0, 0, 0, 1, 1, 0, 1, 1, 0, 0]).buffer);
  return JSON.stringify({
    asset: { version: "2.0" },
    scene: 0,
    scenes: [{ nodes: [0] }],
    nodes,
    meshes: [{ primitives: [{ attributes: { POSITION: 0 }, material: 0 }] }],
    materials: [{ pbrMetallicRoughness: { baseColorFactor: [1, 0, 0, 1], baseColorTexture: { index: 0 } } }],
    textures: [{ source: 0 }],
    images: [{ uri: "https://example.com/spy.png" }],
    accessors: [{ bufferView: 0, componentType: 5126, count: 6, type: "VEC3", min: [0, 0, 0], max: [1, 0, 1] }],
    bufferViews: [{ buffer: 0, byteLength: 72 }],
    buffers: [{ byteLength: 72, uri: `data:application/octet-stream;base64,${Buffer.from(bytes).toString("base64")}` }],
    ...more,
  });
}

it("reads a glTF without its pictures, and turns no face over in a mirror", async () => {
  const nodes = [{ children: [1, 2] }, { mesh: 0 }, { mesh: 0, scale: [-1, 1, 1] }];
  const { bim } = await read({ ext: "GLTF", text: gltf(nodes) });
  expect(bim.imported).toMatchObject([{ baseColor: "#ff0000", triangles: 2 }, { triangles: 2 }]);
  for (const { positions, indices } of bim.imported!) {
    const [p, [a, b, c]] = [decodeF32(positions), decodeU32(indices)];
    const cross =
      (p[3 * b] - p[3 * a]) * (p[3 * c + 1] - p[3 * a + 1]) - (p[3 * b + 1] - p[3 * a + 1]) * (p[3 * c] - p[3 * a]);
    expect(cross).toBeGreaterThan(0);
  }
});

it("sees through a glTF's glass, whether it is blended or lets light through", async () => {
  const solid = { extensions: { KHR_materials_transmission: { transmissionFactor: 0.9 } } };
  const blended = { alphaMode: "BLEND", pbrMetallicRoughness: { baseColorFactor: [0, 0, 1, 0.1] } };
  for (const material of [solid, blended]) {
    const { bim } = await read({ ext: "gltf", text: gltf([{ mesh: 0 }], { materials: [material] }) });
    expect(bim.imported?.[0].opacity).toBeCloseTo(0.1);
  }
});

it("dresses what a file leaves nearly white by its name", async () => {
  const box = boxes(0, 3, ["0 0, 5 0.2"]);
  const text = obj({ "Bedroom_Wall/a": box, "Sofa/b": box, "Roof/c": box, "Roof/d": box });
  const [white, red, under, grey] = [
    "0.95 0.95 0.95",
    "0.95 0.3 0.3",
    "0.47 0.47 0.47\nmap_Kd tiles.png",
    "0.4 0.4 0.4",
  ];
  const mtl = `newmtl a\nKd ${white}\nnewmtl b\nKd ${red}\nnewmtl c\nKd ${under}\nnewmtl d\nKd ${grey}`;
  const looks = [
    { materialSlot: "exteriorWall" },
    { baseColor: "#f24d4d" },
    { materialSlot: "roof" },
    { baseColor: "#666666" },
  ];
  expect((await read({ text, mtl })).bim.imported).toMatchObject(looks);
});

it("lays tiles on pitched roofs and on floors, not on flat roofs", async () => {
  const plate = boxes(0, 0.1, ["0 0, 9 8"]);
  const text = obj({ "Tiles/a": boxes(3, 5, ["0 0, 9 8"]), "Square_Tile/a": plate, "Roof/a": plate });
  const { bim } = await read({ text });
  expect(bim.imported?.map(({ materialSlot }) => materialSlot)).toEqual(["roof", "floor", "slabEdge"]);
});

it("paints plants whose pictures are left behind, not the leaf of a door", async () => {
  const parts = { "trees:1/κορμός": 1, "trees:2/φύλλωμα": 2, "Tree/c": 3, "Door leaf/c": 4, "Frame/leaves": 5 };
  const meshes = Object.entries(parts).map(([name, x]) => [name, boxes(0, 3, [`${2 * x} 0, ${2 * x + 1} 1`])] as const);
  const mtl = ["κορμός", "φύλλωμα", "c", "leaves"].map((name) => `newmtl ${name}\nKd 1 1 1`).join("\n");
  const { bim } = await read({ text: obj(Object.fromEntries(meshes)), mtl });
  expect(bim.imported?.map(({ baseColor, materialSlot }) => materialSlot ?? baseColor)).toEqual([
    ...["#5a4030", "#3f6b2e", "#3f6b2e", "doorLeaf", "frames"],
  ]);
});

const ZIPPED = "Το IFC πρέπει να είναι αρχείο κειμένου (STEP).";
const EMPTY = "Το αρχείο δεν περιέχει γεωμετρία (meshes).";

it.each<[string, Partial<ModelSource>, string]>([
  ["an empty IFC", { ext: "ifc" }, ZIPPED],
  ["a zipped IFC", { ext: "ifczip", text: "ISO-10303-21;" }, ZIPPED],
  ["a zipped IFC under another name", { ext: "IFC", text: "PK\u0003\u0004" }, ZIPPED],
  ["an IFC that is cut off", { ext: "ifc", text: "ISO-10303-21;HEADER;ENDSEC;DATA;#1=IFCPROJECT('" }, EMPTY],
  ["a photo", { ext: "ifc", text: "\ufffd\ufffd#1JFIF=(" }, EMPTY],
  ["an OBJ of points", { text: "v 0 0 0\nv 1 0 0\np 1 2" }, EMPTY],
  [
    "a glTF without its buffer",
    { ext: "gltf", text: gltf([{ mesh: 0 }], { buffers: [{ uri: "scene.bin" }] }) },
    "Το glTF αναφέρεται σε εξωτερικό .bin",
  ],
  [
    "nodes that contain each other",
    { ext: "gltf", text: gltf([{ children: [1] }, { children: [0] }]) },
    "περιέχουν τον εαυτό τους",
  ],
  [
    "a compressed glTF",
    { ext: "gltf", text: gltf([], { extensionsRequired: ["KHR_draco_mesh_compression"] }) },
    "συμπιεσμένη",
  ],
  ["a GLB that is none", { ext: "glb", data: "AAAA" }, "Το αρχείο δεν είναι glTF"],
  ["a glTF without a scene", { ext: "gltf", text: gltf([], { scenes: undefined, scene: undefined }) }, EMPTY],
  [
    "a glTF whose buffer is too short",
    { ext: "gltf", text: gltf([{ mesh: 0 }], { bufferViews: [{ buffer: 0, byteLength: 40 }] }) },
    "κατεστραμμένο",
  ],
  ["another kind", { ext: "fbx", text: "x" }, "Μη υποστηριζόμενη μορφή: .fbx"],
])("refuses %s", async (_, file, message) => {
  await expect(read(file)).rejects.toThrow(message);
});

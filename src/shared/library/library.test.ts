/*
 * Checks the library's modules on small made-up lists and on the bundled materials: sorting into
 * categories, keys, the assistant's text, selections, size estimates and the packing of models.
 * Many expectations fix the order as well as the content. A change to the order of the rules, a
 * quota, an average size or the bundled list can therefore show up here.
 */
import { describe, expect, it } from "vitest";
import { acg, BUNDLED_LIBRARY } from "./bundledLibrary";
import { byCategoryOf, categoryOf } from "./categories";
import { selectHdris, selectMaterials, selectModels } from "./downloadSelection";
import { readLibraryKey } from "./libraryMaterial";
import { estimateLibraryBytes, formatBytes, sizeLabel } from "./libraryPresets";
import { hdrisForPrompt, libraryForPromptMarked } from "./libraryPrompt";
import type { OnlineHdri, OnlineModel } from "./onlineAssets";
import { packGltfToGlb } from "./packGlb";

// Several ids contain the words of more than one rule, so these cases guard the order of the
// rules. "PaintedPlaster017" also matches plaster, "cobblestone_floor_001" also stone, and
// "RoofingTiles013A" would be tiles if the roofing rule came later.
it.each([
  ["Plaster001", "plaster"],
  ["PaintedPlaster017", "paint"],
  ["Ground079S", "ground"],
  ["cobblestone_floor_001", "paving"],
  ["roof_tiles_14", "roofing"],
  ["stone_tiles_02", "stone"],
  ["Tiles074", "tiles"],
  ["Roofing Tiles RoofingTiles013A", "roofing"],
  ["herringbone_parquet", "wood-floor"],
  ["xyz", "other"],
])("sorts %s as %s", (id, category) => expect(categoryOf(id)).toBe(category));

it("has a list of its own in every category that the catalogues have", () => {
  expect(BUNDLED_LIBRARY).toHaveLength(260);
  expect(new Set(BUNDLED_LIBRARY.map(({ key }) => key)).size).toBe(260);
  // The map runs through categories as they first appear, so the expected text also fixes their
  // order in the bundled list.
  const counts = [...byCategoryOf(BUNDLED_LIBRARY)].map(([category, items]) => `${category} ${items.length}`);
  expect(counts.join(", ")).toBe(
    "plaster 9, paint 12, concrete 14, bricks 13, stone 27, marble 14, tiles 16, terrazzo 9, wood 16, wood-floor 13, wood-siding 12, metal 13, roofing 11, paving 13, ground 14, grass 9, gravel 9, asphalt 12, fabric 13, facade 11",
  );
  // An empty entry uses up no rank: "Xyz2" follows "Oak1" directly, at 9998.
  expect(acg("Concrete047A, Oak1,,Xyz2").map(({ name, rank }) => [name, rank])).toEqual([
    ["Concrete 047A", 10000],
    ["Oak 1", 9999],
    ["Xyz 2", 9998],
  ]);
});

// "constructor" is a property that every plain object inherits, so this key is refused only
// because the source must be an own property of the table. ".." consists of permitted characters
// and needs the separate check for two dots.
it.each(["polyhaven:", "polyhaven:../../x", "polyhaven:a/b", "elsewhere:Rock058", "polyhaven:..", "constructor:a"])(
  "takes %s for no key",
  (key) => expect(readLibraryKey(key)).toBeNull(),
);

it("tells the assistant of what is here first", () => {
  // Ranks fall along the list, so Bricks24 is the least popular. Being on the machine moves it to
  // the front, which leaves nine of the ten places for Bricks0 to Bricks8. Bricks also come before
  // wood, because lines follow the category list and not the items.
  const bricks = acg(Array.from({ length: 25 }, (_, i) => `Bricks${i}`).join(" "));
  const line = libraryForPromptMarked([...acg("Wood1"), ...bricks], new Set(["ambientcg:Bricks24"]));
  expect(line.split("\n")[0]).toMatch(/^bricks: ambientcg:Bricks24\*, ambientcg:Bricks0, .*Bricks8$/);
  expect(hdrisForPrompt([{ id: "dusk", time: "sunset" }, { id: "plain" }])).toBe("dusk (sunset), plain");
});

describe("a download's choice", () => {
  it("spreads materials over the categories", () => {
    const chosen = selectMaterials(BUNDLED_LIBRARY, 25);
    expect(chosen.slice(0, 3).map(({ id }) => id)).toEqual(["Plaster001", "PaintedPlaster017", "Concrete034"]);
    // The bundled list fills 20 categories, so each gets one material and five of them a second.
    expect(byCategoryOf(chosen).size).toBe(20);
    expect(chosen).toHaveLength(25);
    expect(selectMaterials([], "curated")).toHaveLength(260);
    // An empty text reads as the number 0 and "many" as NaN; both must be refused like 0 and -5.
    for (const count of [0, -5, "", "many"]) expect(() => selectMaterials(BUNDLED_LIBRARY, count)).toThrow("δόθηκε");
  });

  it("takes curated skies first, then others of the open air", () => {
    // Every sky is tagged "sunrise", which shows where the time comes from: the curated one keeps
    // its own "morning", the others get "sunset" from the tag.
    const sky = (id: string, categories: string[], rank: number): OnlineHdri => {
      return { id, name: id, categories, rank, tags: ["sunrise"] };
    };
    // Without a live catalogue no curated sky is filtered out, and there are 16 of them.
    expect(selectHdris([], 16)).toHaveLength(16);
    // The ranks work against the expected result: "hall" has the highest but is indoors, and the
    // curated sky has the lowest but must come first.
    const live = [
      sky("street", ["urban"], 1),
      sky("field", ["nature"], 2),
      sky("hall", ["indoor", "urban"], 9),
      sky("kiara_1_dawn", ["skies"], 0),
    ];
    expect(selectHdris(live, "all").map(({ id, time }) => `${id} ${time}`)).toEqual([
      "kiara_1_dawn morning",
      "field sunset",
      "street sunset",
    ]);
  });

  it("takes a few models of each kind before it looks at popularity", () => {
    const model = (id: string, kind: string | null, rank: number): OnlineModel => {
      return { id, name: id, kind, rank, tags: [], categories: [] };
    };
    const lamps = Array.from({ length: 9 }, (_, i) => model(`lamp${i}`, "lamp", 100 - i));
    // The vase has the highest rank but no kind, so it must appear in neither selection; "all"
    // gives 10 of the 11.
    const all = [...lamps, model("vase", null, 999), model("sofa", "sofa", 1)];
    expect(selectModels(all, 4).map(({ id }) => id)).toEqual(["sofa", "lamp0", "lamp1", "lamp2"]);
    expect(selectModels(all, "all")).toHaveLength(10);
  });
});

it("says how large the library will be", () => {
  // The unit is chosen before rounding, so one byte below a gigabyte reads "1024 MB". From 10 GB
  // on the decimal is dropped.
  expect([1073741823, 1073741824, 10737418240].map(formatBytes)).toEqual(["1024 MB", "1.0 GB", "10 GB"]);
  expect(sizeLabel(estimateLibraryBytes("basic"))).toBe("≈ 1,7 GB – 2,4 GB");
  expect(sizeLabel(estimateLibraryBytes("full-1k"))).toBe("≈ 13 GB – 18 GB");
  expect(sizeLabel(estimateLibraryBytes("full-2k"))).toBe("≈ 34 GB – 49 GB");
});

it("packs a document, its buffers and its images into one file", async () => {
  // The first key has a plain space where the document says "%20", so the lookup succeeds only
  // with a decoded address. The capital letters in ".PNG" check that the type is found regardless
  // of case.
  const files = new Map([
    ["a b.bin", Uint8Array.of(1, 2, 3, 4, 5)],
    ["t/x.PNG", Uint8Array.of(9, 9, 9)],
  ]);
  const gltf = {
    asset: { version: "2.0", generator: "Scanner" },
    buffers: [
      { uri: "a%20b.bin", byteLength: 5 },
      { uri: "data:application/octet-stream;base64,BgcICQoLDA0=", byteLength: 8 },
    ],
    bufferViews: [
      { buffer: 0, byteLength: 5 },
      { buffer: 1, byteOffset: 4, byteLength: 4 },
    ],
    images: [{ uri: "t/x.PNG" }, { bufferView: 0, mimeType: "image/webp" }],
  };
  // Kept for comparison, since packing must leave the caller's document as it was.
  const before = structuredClone(gltf);
  const glb = await packGltfToGlb(gltf, async (uri) => files.get(uri)!);
  expect(gltf).toEqual(before);

  // The fourth word is the padded length of the JSON; the lines below use it to find where the
  // text ends and the binary part begins.
  const words = new Uint32Array(glb.buffer, 0, 5);
  expect([...words]).toEqual([0x46546c67, 2, glb.length, words[3], 0x4e4f534a]);
  const document = JSON.parse(new TextDecoder().decode(glb.subarray(20, 20 + words[3])));
  expect(document).toEqual({
    asset: { version: "2.0", generator: "Scanner · packed by Tirva" },
    buffers: [{ byteLength: 20 }],
    bufferViews: [
      { buffer: 0, byteOffset: 0, byteLength: 5 },
      { buffer: 0, byteOffset: 12, byteLength: 4 },
      { buffer: 0, byteOffset: 16, byteLength: 3 },
    ],
    images: [{ bufferView: 2, mimeType: "image/png" }, gltf.images[1]],
  });
  // The headers take 28 bytes: 12 for the file and 8 for each of two chunks. Every piece is filled
  // up with zeros to a multiple of 4, so 5, 8 and 3 bytes take 8, 8 and 4, together the 20 of the
  // buffer.
  expect([...glb.subarray(28 + words[3])]).toEqual([
    ...[1, 2, 3, 4, 5, 0, 0, 0],
    ...[6, 7, 8, 9, 10, 11, 12, 13],
    ...[9, 9, 9, 0],
  ]);
  await expect(packGltfToGlb({ buffers: [{ byteLength: 1 }] }, async () => glb)).rejects.toThrow("without uri");
});

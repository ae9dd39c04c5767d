/*
 * Times the material library, archive unpacking and a furnished house scene, each against a
 * plainer job on the same data. Loading the module prepares that data once: a temporary folder
 * with a folder for each material, a zip archive, a large house and a stock of models. The runs
 * share it, and the library runs also depend on the state of the index file, which the first
 * benchmark rewrites and the second leaves alone. `end` deletes the folder, so it has to come
 * after the last run that reads from it.
 */
import "../src/renderer/graphics/fixtures/pageCanvas";
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { unzipSync, zipSync } from "fflate";
import { type BufferGeometry, type Mesh, SphereGeometry } from "three";
import { openLibraryAssets } from "../src/main/library/libraryAssets";
import { openLibraryRoots } from "../src/main/library/libraryRoots";
import { unzip } from "../src/main/library/unzip";
import { loadedModel } from "../src/renderer/graphics/fixtures/loadedModel";
import { disposeScene, withMergedParts } from "../src/renderer/graphics/frame/mergedScene";
import { library } from "../src/renderer/graphics/library";
import { buildScene } from "../src/renderer/graphics/scene/buildScene";
import { defaultParams } from "../src/shared/bim/params";
import { defaultSceneSetup } from "../src/shared/scene/defaultSetup";
import type { Benches } from "./bench";
import { heapMegabytes } from "./heapMegabytes";
import { largeHouse } from "./largeHouse";

const SETS = 2500;
const MAPS = ["color", "normal", "roughness", "displacement", "ao"];

const userData = mkdtempSync(join(tmpdir(), "tirva-bench-"));
const materials = Array.from({ length: SETS }, (_, i) => ({
  id: `Set${i}`,
  key: `ambientcg:Set${i}`,
  name: `Set ${i}`,
}));
const folderOf = ({ id }: { id: string }) => join(userData, "library/materials", id);
for (const material of materials) {
  mkdirSync(folderOf(material), { recursive: true });
  // The maps are empty files, so just their names and places matter to a listing. The preview
  // below has real content, 3,000 bytes of the repeated id, because the yardstick reads and
  // encodes it.
  for (const map of MAPS) writeFileSync(join(folderOf(material), `${map}.jpg`), "");
  writeFileSync(join(folderOf(material), "preview.jpg"), Buffer.alloc(3000, material.id));
}
const indexFile = join(userData, "library/index.json");
/**
 * Each write makes the index one character longer: `x` in round 1, `xx` in round 2. Its size
 * changes even if two writes get the same time stamp.
 */
let round = 0;
/** The list is known until the index changes. */
const touchIndex = () => writeFileSync(indexFile, JSON.stringify({ round: "x".repeat(++round), materials }));
touchIndex();

const settings = { getPrefs: () => ({}), setPrefs: () => ({}) };
const assets = openLibraryAssets(openLibraryRoots({ userData, resources: userData }, settings, {}));

/**
 * Reads in batches of 32 to limit the files open at once. 2,500 previews make 78 full batches and
 * a last one of 4.
 */
const readPreviews = async () => {
  for (let from = 0; from < SETS; from += 32) {
    await Promise.all(
      materials.slice(from, from + 32).map((material) => readFile(join(folderOf(material), "preview.jpg"), "base64")),
    );
  }
};

/** As large as a set of 2K: images hardly pack. */
const noise = Uint8Array.from({ length: 3_000_000 }, (_, i) => (Math.imul(i + 1, 2654435761) >>> 13) & 255);
/**
 * All five entries share one array, so the archive unpacks to 15 million bytes.
 */
const archive = zipSync(Object.fromEntries(MAPS.map((map) => [`${map}.jpg`, noise])), { level: 1 });

const bim = largeHouse();
const params = defaultParams();
const setup = { ...defaultSceneSetup(bim, params), furnitureVolumes: false };

/** Of 40,000 triangles each. */
const models = Array.from({ length: 30 }, (_, i) => {
  const model = loadedModel(`M${i}`);
  const mesh = model.scene.children[0] as Mesh<BufferGeometry>;
  // The two rows at the poles have one triangle per segment, the others two: 2 × 200 × (101 − 1) =
  // 40,000.
  mesh.geometry = new SphereGeometry(0.5, 200, 101);
  return model;
});
/**
 * The same seed gets the same model in every run. For "ab" the sum is 97 + 98 = 195, and 195 % 30
 * picks model 15; an empty seed picks model 0.
 */
const choose = (_kind: string, seed = "") =>
  models[[...seed].reduce((sum, letter) => sum + letter.charCodeAt(0), 0) % 30];

/**
 * The scene builder takes its models from the shared `library`, so its `getModel` is swapped for
 * the build and the merging, then put back. The copy of `bim` is a new record each time, so
 * nothing remembered for an earlier record can shorten the run.
 */
const sceneWith = (getModel: typeof library.getModel) => () => {
  const before = library.getModel;
  library.getModel = getModel;
  const built = buildScene({ ...bim }, setup, params);
  withMergedParts(built, () => {});
  library.getModel = before;
  return built;
};
const furnished = sceneWith(choose);
const plain = sceneWith(() => null);

export default {
  "The list of 2,500 texture sets, beside reading and encoding their previews": {
    run: async () => {
      // Without this the list would still be known from the run before, which is what the next
      // benchmark measures.
      touchIndex();
      await assets.bundledTextureSets();
    },
    yardstick: readPreviews,
    bar: 1.5,
  },
  "The same list again": { run: assets.bundledTextureSets, yardstick: readPreviews, bar: 0.1 },
  "Unpacking a material, beside fflate": {
    run: () => unzip(archive, () => true),
    yardstick: () => unzipSync(archive),
    bar: 1,
  },
  "The scene of a house with 500 pieces of 30 library models, beside simple shapes": {
    run: () => disposeScene(furnished()),
    yardstick: () => disposeScene(plain()),
    bar: 1.5,
  },
  "What its meshes hold": { count: () => heapMegabytes(furnished, "arrayBuffers"), unit: "MB", bar: 150 },
} satisfies Benches;

export const end = () => rmSync(userData, { recursive: true, force: true });

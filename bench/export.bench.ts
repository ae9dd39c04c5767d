import "../src/renderer/graphics/fixtures/pageCanvas";
import { GLTFExporter } from "three/examples/jsm/exporters/GLTFExporter.js";
import { OBJExporter } from "three/examples/jsm/exporters/OBJExporter.js";
import { IfcAPI, LogLevel } from "web-ifc";
import { exportGlb } from "../src/renderer/graphics/export/exportGlb";
import { sceneForFiles } from "../src/renderer/graphics/export/sceneForFiles";
import { sceneToObj } from "../src/renderer/graphics/export/sceneToObj";
import { bimOf } from "../src/shared/bim/fixtures/bimOf";
import type { ImportedMesh } from "../src/shared/bim/model";
import { defaultParams } from "../src/shared/bim/params";
import { encodeF32, encodeU32 } from "../src/shared/geometry/meshEncoding";
import { writeIfc } from "../src/shared/ifc/write/writeIfc";
import { defaultSceneSetup } from "../src/shared/scene/defaultSetup";
import type { Benches } from "./bench";
import { largeHouse } from "./largeHouse";

const api = new IfcAPI();
await api.Init();
api.SetLogLevel(LogLevel.LOG_LEVEL_OFF);

// As in the window, where the engine codes in base64 by itself.
Object.assign(Uint8Array.prototype, {
  toBase64(this: Uint8Array) {
    return Buffer.from(this.buffer, this.byteOffset, this.byteLength).toString("base64");
  },
});

/** Hills of 100 × 100 cells, 20,000 triangles each. */
function hills(count: number): ImportedMesh[] {
  const side = 101;
  return Array.from({ length: count }, (_, k) => {
    const positions = Array.from({ length: side * side }, (_, i) => {
      const [x, y] = [i % side, Math.floor(i / side)];
      return [x / 7 + 20 * k, y / 7, Math.sin(x / 9 + k) * Math.cos(y / 11)];
    }).flat();
    const indices: number[] = [];
    for (let y = 0; y + 1 < side; y++) {
      for (let x = 0; x + 1 < side; x++) {
        const a = y * side + x;
        indices.push(a, a + 1, a + side + 1, a, a + side + 1, a + side);
      }
    }
    const buffers = { positions: encodeF32(positions), indices: encodeU32(indices) };
    return { id: `M${k}`, name: `Λόφος ${k}`, ifcType: "mesh", storey: 0, triangles: indices.length / 3, ...buffers };
  });
}

const million = bimOf({ imported: hills(50) });
const write = () => writeIfc(million, { projectName: "Λόφοι" });
const file = new TextEncoder().encode(write());

const house = largeHouse();
const params = defaultParams();
const setup = { ...defaultSceneSetup(house, params), furnitureVolumes: false };
const built = sceneForFiles(house, setup, params);

export default {
  "Writing an IFC of a million triangles, beside another's opening it": {
    run: () => void write(),
    yardstick: () => api.CloseModel(api.OpenModel(file)),
    bar: 2,
  },
  "A house with 5 storeys as OBJ, beside the engine's own exporter": {
    run: () => void sceneToObj(built, { title: "", mtlName: "" }),
    yardstick: () => void new OBJExporter().parse(built.scene),
    bar: 1,
  },
  "The same as GLB, beside the engine's exporter alone": {
    run: async () => void (await exportGlb(built.scene)),
    yardstick: async () => void (await new GLTFExporter().parseAsync(built.scene, { binary: true })),
    bar: 1.1,
  },
} satisfies Benches;

import { createCanvas, ImageData } from "@napi-rs/canvas";
import { BoxGeometry, Group, Mesh, MeshPhysicalMaterial } from "three";
import { buildScene } from "../src/renderer/graphics/scene/buildScene";
import { defaultParams } from "../src/shared/bim/params";
import { defaultSceneSetup } from "../src/shared/scene/defaultSetup";
import type { Benches } from "./bench";
import { largeHouse } from "./largeHouse";

// Patterns are painted as in the page, in the first round.
Object.assign(globalThis, { document: { createElement: () => createCanvas(1, 1) }, ImageData });

const house = largeHouse();
const params = defaultParams();
const setup = { ...defaultSceneSetup(house, params), furnitureVolumes: false };
const material = new MeshPhysicalMaterial();

/** What an edit costs in the 3D view, beside the engine's own work for as many parts. */
export default {
  "The scene of a furnished house with 5 storeys, 410 walls and 250 openings": {
    // Every edit makes a new record of the model.
    run: () => buildScene({ ...house }, setup, params).dispose(),
    yardstick: () => {
      const parts = new Group();
      for (let i = 0; i < 8_000; i++) parts.add(new Mesh(new BoxGeometry(1, 1, 1), material));
      parts.updateMatrixWorld(true);
    },
    bar: 2.5,
  },
} satisfies Benches;

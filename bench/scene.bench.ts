import { createCanvas, ImageData } from "@napi-rs/canvas";
import { BoxGeometry, Group, Mesh, MeshPhysicalMaterial } from "three";
import { buildScene } from "../src/renderer/graphics/scene/buildScene";
import { buildBimFromPlans } from "../src/shared/bim/assembly/buildBim";
import type { BimModel } from "../src/shared/bim/model";
import { defaultParams } from "../src/shared/bim/params";
import { parseDxf } from "../src/shared/dxf/parse";
import { heuristicInterpretation } from "../src/shared/interpretation/heuristic";
import { defaultSceneSetup } from "../src/shared/scene/defaultSetup";
import type { Benches } from "./bench";
import { largeHouse } from "./largeHouse";
import { housingEstate } from "./largePlans";

// Patterns are painted as in the page, in the first round.
Object.assign(globalThis, { document: { createElement: () => createCanvas(1, 1) }, ImageData });

const params = defaultParams();
const material = new MeshPhysicalMaterial();

function estate(): BimModel {
  const dxf = parseDxf(housingEstate(10), "estate.dxf");
  return buildBimFromPlans([{ id: "estate", dxf, interp: heuristicInterpretation(dxf) }], params);
}

/** Every edit makes a new record of the model. */
function sceneOf(model: BimModel) {
  const setup = { ...defaultSceneSetup(model, params), furnitureVolumes: false };
  return () => buildScene({ ...model }, setup, params).dispose();
}

const engineWork = (parts: number) => () => {
  const group = new Group();
  for (let i = 0; i < parts; i++) group.add(new Mesh(new BoxGeometry(1, 1, 1), material));
  group.updateMatrixWorld(true);
};

/** What an edit costs in the 3D view, beside the engine's own work for as many parts. */
export default {
  "The scene of a furnished house with 5 storeys, 410 walls and 250 openings": {
    run: sceneOf(largeHouse()),
    yardstick: engineWork(8_000),
    bar: 2.5,
  },
  "The scene of ten long houses with 1,000 rooms": {
    run: sceneOf(estate()),
    yardstick: engineWork(18_000),
    bar: 2.5,
  },
} satisfies Benches;

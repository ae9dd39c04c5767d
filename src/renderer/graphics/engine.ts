// All that a 3D view runs on, in one chunk that loads with the first view.
export { extrasAtHand, loadSceneExtras } from "../lib/sceneExtras";
export { paintAhead } from "./materials/patternTextures";
export { buildScene } from "./scene/buildScene";
export { closeViewport, openViewport } from "./viewport/openViewport";

// All that a 3D view runs on, in one chunk that loads with the first view.

export { paintAhead } from "./materials/patternTextures";
export { buildScene } from "./scene/buildScene";
export { extrasAtHand, loadSceneExtras } from "./scene/sceneExtras";
export { closeViewport, openViewport } from "./viewport/openViewport";

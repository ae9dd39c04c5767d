// All that a 3D view runs on, in one chunk that loads with the first view.

export { exportGlb } from "./export/exportGlb";
export { sceneForFiles } from "./export/sceneForFiles";
export { sceneToObj } from "./export/sceneToObj";
export { paintAhead } from "./materials/patternTextures";
export { buildScene } from "./scene/buildScene";
export { extrasAtHand, loadSceneExtras } from "./scene/sceneExtras";
export { closeViewport, openViewport } from "./viewport/openViewport";

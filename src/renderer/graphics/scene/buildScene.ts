import { DirectionalLight, Group, HemisphereLight, Scene, Texture } from "three";
import type { BimModel } from "../../../shared/bim/model";
import type { BuildParams } from "../../../shared/bim/params";
import { bboxCenter, bboxSize } from "../../../shared/geometry/box";
import type { SceneSetup } from "../../../shared/scene/setup";
import { toV3 } from "./frames";
import { disposeMaterial, materialPool } from "./materialPool";
import { box } from "./solids";
import type { BuiltScene, GeometryList, SceneExtras } from "./types";

/** The model dressed as its setup says. Whatever must be loaded for it is loaded before. */
export function buildScene(
  bim: BimModel,
  setup: SceneSetup,
  _params: BuildParams,
  _extras: SceneExtras = {},
): BuiltScene {
  const scene = new Scene();
  const root = new Group();
  root.rotation.x = -Math.PI / 2;
  scene.add(root);
  const pool = materialPool();
  const geometries: GeometryList = [];

  const { bbox, bbox3 } = bim;
  const [cx, cy] = bboxCenter(bbox);
  const [width, depth] = bboxSize(bbox);
  const top = bbox3.max[2];
  root.add(box(width, depth, top, cx, cy, top / 2, pool.get(setup.materials.exteriorWall), geometries));

  const sun = new DirectionalLight();
  const hemi = new HemisphereLight();
  scene.add(sun, sun.target, hemi);
  return {
    scene,
    root,
    sun,
    hemi,
    envTexture: new Texture(),
    center: toV3([cx, cy, top / 2]),
    radius: Math.max(10, 0.75 * Math.hypot(width, depth, top)),
    extents: { x: [bbox.minX, bbox.maxX], y: [bbox.minY, bbox.maxY], z: [Math.min(0, bbox3.min[2]), top] },
    dispose() {
      for (const geometry of geometries) geometry.dispose();
      for (const material of pool.all) disposeMaterial(material);
    },
  };
}

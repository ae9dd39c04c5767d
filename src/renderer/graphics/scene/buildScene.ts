import {
  Color,
  Group,
  type Material,
  MathUtils,
  Mesh,
  MeshPhysicalMaterial,
  type Object3D,
  PlaneGeometry,
  Scene,
} from "three";
import type { Annotation } from "../../../shared/bim/annotation";
import { planCorners } from "../../../shared/bim/assembly/extents";
import type { BimModel } from "../../../shared/bim/model";
import { noteFoot } from "../../../shared/bim/noteFoot";
import type { BuildParams } from "../../../shared/bim/params";
import { groundHeight } from "../../../shared/bim/terrainHeight";
import { bboxCenter, bboxSize } from "../../../shared/geometry/box";
import { convexHull } from "../../../shared/geometry/hull";
import type { SceneSetup } from "../../../shared/scene/setup";
import { addBaseboards } from "../details/baseboards";
import { addElements } from "../details/elements";
import { addRoofAndFacadeDetails } from "../details/facade";
import { buildFurniture } from "../furniture/buildFurniture";
import { turnedFurniture } from "../furniture/facing";
import { fromV3, toV3 } from "../kit/axes";
import { disposeMaterial, inRooms, knowingSlots, materialPool } from "../kit/materialPool";
import { annotationName } from "../kit/names";
import { plainMaterial } from "../kit/plainMaterial";
import { onlyLit, solid } from "../kit/solids";
import type { BuiltScene, Glass, SceneBuild, SceneExtras } from "../kit/types";
import { contactShadows } from "./contactShadows";
import { addContextProps } from "./contextProps";
import { addDaylight, mirrorSky } from "./daylight";
import { addEarth } from "./earth";
import { isEyeIndoors } from "./eyeIndoors";
import { addGround } from "./ground";
import { addImportedMeshes } from "./importedMeshes";
import { lightFromWindows } from "./lightFromWindows";
import { buildAnnotationPlaceholder } from "./notePlaceholders";
import { addOpenLand, LAND_LAYER } from "./openLand";
import { addPlotFence, followsGround } from "./plotFence";
import { addPitchedRoof } from "./roof";
import { addRooms } from "./rooms";
import { addColumns, addRailings, addSlabs, addStairs } from "./structure";
import { addSurroundings } from "./surroundings";
import { wallMesh } from "./walls";
import { windowLights } from "./windowLights";

/** The model dressed as its setup says. Whatever must be loaded for it is loaded before. */
export function buildScene(
  bim: BimModel,
  asked: SceneSetup,
  params: BuildParams,
  extras: SceneExtras = {},
): BuiltScene {
  // A setup outlives its model, and the next one may be a whole house, or a plan.
  const setup = { ...knowingSlots(asked), plan3d: bim.plan3d && (asked.plan3d ?? { cut: "dark" }) };
  const scene = new Scene();
  const root = new Group();
  root.rotation.x = -Math.PI / 2;
  scene.add(root);
  const daylightInside = lightFromWindows({ bim, setup });
  const pool = materialPool(daylightInside);
  const build: SceneBuild = { bim, setup, params, pool, root, geometries: [] };
  const rooms = inRooms(build);

  addWalls(build);
  addSlabs(build);
  const lamps = addRooms(rooms);
  addStairs(rooms);
  addRailings(build);
  addColumns(build);
  addFurniture(rooms);
  addElements(build);
  addBaseboards(rooms);
  if (!bim.plan3d) addRoofAndFacadeDetails(build);
  addPitchedRoof(build);
  addPinnedObjects(build, extras.annotations ?? []);
  addContextProps(build);
  addSurroundings(build, extras.surroundings ?? null);
  addImportedMeshes(build);
  addGround(build);

  const extent = extentOf(bim);
  const daylight = addDaylight(scene, setup, params, extras, extent, reachOfTrees(build, extent.radius));
  if (bim.plan3d) addBackdrop(build, scene, extent.radius);
  else {
    addOpenLand(build, scene, extent.radius);
    addEarth(build, scene);
  }
  mirrorSky(scene, pool);
  const shadows = contactShadows(build);
  shadows.rotation.copy(root.rotation);
  shadows.layers.set(LAND_LAYER);
  scene.add(shadows);
  holdStill(root);
  return {
    scene,
    root,
    sun: daylight.sun,
    hemi: daylight.hemi,
    ...lamps,
    windowLights: windowLights(build),
    contactShadows: shadows,
    glass: glassOf(build),
    isIndoors: (place) => isEyeIndoors(bim, fromV3(place)),
    groundAt: ({ x, z }) => groundHeight(bim, [x, -z]),
    isCutOpen: Boolean(bim.plan3d),
    lampsInDoorways: pool.lampsInDoorways,
    daylightInside,
    envTexture: daylight.envTexture,
    ...extent,
    dispose() {
      for (const geometry of build.geometries) geometry.dispose();
      for (const material of pool.all) disposeMaterial(material);
      daylightInside.map.value.dispose();
      // Its shadow map.
      daylight.sun.dispose();
      daylight.release();
    },
  };
}

function addWalls(build: SceneBuild): void {
  const { bim, setup, pool, root, geometries } = build;
  for (const wall of bim.walls) {
    if (followsGround(wall, bim)) {
      addPlotFence(build, wall);
      continue;
    }
    const group = wallMesh(wall, bim, setup, pool);
    group.traverse((part) => {
      if (part instanceof Mesh) geometries.push(part.geometry);
    });
    root.add(group);
  }
}

function addFurniture({ bim, setup, pool, root, geometries }: SceneBuild): void {
  const cutZ = bim.plan3d && Math.max(bim.plan3d.wallHeight, 0.9);
  for (const piece of turnedFurniture(bim)) {
    const group = buildFurniture(piece, pool, setup, geometries, cutZ);
    if (group) root.add(group);
  }
}

function addPinnedObjects({ bim, setup, pool, root, geometries }: SceneBuild, notes: readonly Annotation[]): void {
  for (const note of notes) {
    const group = note.placeholder ? buildAnnotationPlaceholder(note, pool, setup, geometries) : null;
    if (!group) continue;
    group.position.set(...note.position, noteFoot(note, bim));
    group.rotation.z = MathUtils.degToRad(note.rotationDeg ?? 0);
    group.name = annotationName(note.id);
    root.add(group);
  }
}

function glassOf({ setup, pool }: SceneBuild): Glass[] {
  // In the evening the rooms are as bright as the street.
  const hides = setup.plan3d ? 0 : 0.9 * MathUtils.clamp(setup.sun.elevationDeg / 8, 0, 1);
  return pool.all.filter(isGlass).map((material) => {
    const { transmission, color, ior } = material;
    return {
      material,
      transmission,
      ior,
      color: color.clone(),
      hides: material.name === setup.materials.glass.name ? hides : 0,
    };
  });
}

function extentOf(bim: BimModel): Pick<BuiltScene, "center" | "radius" | "extents" | "outline"> {
  const { bbox, bbox3, imported } = bim;
  const [cx, cy] = bboxCenter(bbox);
  const bottom = Math.min(0, bbox3.min[2]);
  const top = bbox3.max[2];
  return {
    center: toV3([cx, cy, top / 2]),
    radius: Math.max(10, 0.75 * Math.hypot(...bboxSize(bbox), top)),
    extents: { x: [bbox.minX, bbox.maxX], y: [bbox.minY, bbox.maxY], z: [bottom, top] },
    ...(!imported?.length && { outline: convexHull(planCorners(bim)) }),
  };
}

/** Metres from the middle of the house to the end of the trees about it; the woods beyond throw no shadow. */
function reachOfTrees({ bim, root }: SceneBuild, radius: number): number {
  const [x, y] = bboxCenter(bim.bbox);
  const reaches = root.children
    .filter(({ name }) => name.startsWith("trees:"))
    .map(({ position }) => Math.hypot(position.x - x, position.y - y) + WIDEST_CROWN);
  return Math.max(0, ...reaches.filter((reach) => reach < 2.5 * radius));
}

const WIDEST_CROWN = 2.5;

/** A plan stands on paper: one colour behind it, and below it where there is no ground. */
function addBackdrop({ bim, setup, pool, root, geometries }: SceneBuild, scene: Scene, radius: number): void {
  const color = setup.plan3d?.backdrop ?? "#eef0f2";
  scene.background = new Color(color);
  if (setup.context.ground) return;
  const plane = new PlaneGeometry(60 * radius, 60 * radius);
  const paper = onlyLit(solid(plane, pool.get(plainMaterial("Φόντο", color, 1)), geometries, "backdrop"));
  paper.position.set(...bboxCenter(bim.bbox), Math.min(0, bim.bbox3.min[2]) - 0.012);
  root.add(paper);
}

/** Nothing moves in a built scene, so no frame needs to place ten thousand parts again. */
function holdStill(root: Object3D): void {
  root.traverse((part) => {
    part.updateMatrix();
    part.matrixAutoUpdate = false;
    // Shadow maps know no glass: it would keep the sun out of every room.
    if (part instanceof Mesh && isGlass(part.material)) part.castShadow = false;
  });
  root.updateMatrixWorld(true);
}

const isGlass = (material: Material | Material[]): material is MeshPhysicalMaterial =>
  material instanceof MeshPhysicalMaterial && material.transmission > 0;

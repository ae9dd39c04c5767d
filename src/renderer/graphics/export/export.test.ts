/*
 * Writes a whole house with its site to GLB and OBJ, reads the files back with the loaders of
 * three, and compares size, sun, triangles and materials with the scene they came from. The first
 * three tests share one scene, which is built once and disposed after the last test, so none of
 * them may change it. The last two build small scenes of their own, for a plan and for a mirrored
 * box.
 */
import { validateBytes } from "gltf-validator";
// After the validator, which would take Node for a browser.
import "../fixtures/pageCanvas";
import { Box3, BoxGeometry, DirectionalLight, Group, Mesh, MeshPhongMaterial, Scene, Texture, Vector3 } from "three";
import { GLTFLoader } from "three/examples/jsm/loaders/GLTFLoader.js";
import { MTLLoader } from "three/examples/jsm/loaders/MTLLoader.js";
import { OBJLoader } from "three/examples/jsm/loaders/OBJLoader.js";
import { afterAll, expect, it } from "vitest";
import { bimOf } from "../../../shared/bim/fixtures/bimOf";
import { defaultParams } from "../../../shared/bim/params";
import { base64ToBytes } from "../../../shared/geometry/meshEncoding";
import { ownVolume } from "../../../shared/geometry/triMesh";
import { wholeHouse } from "../../../shared/ifc/fixtures/wholeHouse";
import { defaultSceneSetup } from "../../../shared/scene/defaultSetup";
import { exportGlb } from "./exportGlb";
import { sceneForFiles } from "./sceneForFiles";
import { sceneToObj } from "./sceneToObj";

const params = defaultParams();
const bim = wholeHouse();
const setup = defaultSceneSetup(bim, params);
// Has to come before the scene is built: it puts in the site parts that the size checks and the
// `buildingOnly` test depend on.
Object.assign(setup.context, { ground: true, trees: true, skyline: true, people: 3, car: true });
const built = sceneForFiles(bim, setup, params);
afterAll(() => built.dispose());

/**
 * The second line of the title looks like an OBJ vertex. If it got into the file as a line of its
 * own, the count of `v` lines would be one more than `stats.vertices`.
 */
const options = { title: "Σπίτι\nv 1 2 3", mtlName: "a.mtl" };
const sizeOf = (group: Group | Scene) => new Box3().setFromObject(group).getSize(new Vector3()).toArray();
const rounded = (values: number[]) => values.map((value) => Number(value.toFixed(2)));

it("gives other programs a GLB without errors, upright, as large as the site, under the same sun", async () => {
  const file = base64ToBytes(await exportGlb(built.scene));
  const { issues } = await validateBytes(file);
  expect(issues.numErrors).toBe(0);

  const loader = new GLTFLoader();
  // Node reads no images; the validator has.
  loader.register(() => ({ name: "images", loadTexture: async () => new Texture() }));
  const { scene } = await loader.parseAsync(file.buffer, "");
  const [width, height, depth] = rounded(sizeOf(scene));
  // The file holds the whole scene but is measured against the root alone, so land left in beside
  // the root would show up here as extra size.
  expect([width, height, depth]).toEqual(rounded(sizeOf(built.root)));
  expect([width, depth].every((side) => side <= 200) && height < 11).toBe(true);
  const suns: DirectionalLight[] = [];
  scene.traverse((part) => part instanceof DirectionalLight && suns.push(part));
  // `getWorldDirection` gives a light's +z, while lights in files shine along -z; hence the turn.
  // The comparison with a list of one also fails if a second sun is exported.
  const shining = suns.map((sun) => sun.getWorldDirection(new Vector3()).negate().toArray());
  const towards = built.center.clone().sub(built.sun.position).normalize().toArray();
  expect(shining).toEqual([towards.map((value) => expect.closeTo(value, 5))]);
});

it("gives them an OBJ with the same triangles, one group a class, in the colours of the scene", () => {
  const { obj, mtl, stats } = sceneToObj(built, options);
  const read = new OBJLoader().setMaterials(new MTLLoader().parse(mtl, "")).parse(obj);
  const [x, y, z] = rounded(sizeOf(read));
  // The OBJ has z up by default, the engine y, so the last two sizes change places.
  expect([x, z, y]).toEqual(rounded(sizeOf(built.root)));
  expect(read.children).toHaveLength(stats.objects);
  expect(obj.match(/^v /gm)).toHaveLength(stats.vertices);
  expect(Object.fromEntries(stats.classes)).toMatchObject({ IfcDoor: 7, IfcWindow: 9, IfcStair: 1, IfcRailing: 4 });
  expect(obj.match(/^g .*/gm)).toEqual([...stats.classes.keys()].map((name) => `g ${name}`));
  // The tiles alone: an underside would show through them.
  const roof = obj.split(/^g /m).find((group) => group.startsWith("IfcRoof"));
  expect(new Set(roof?.match(/^usemtl .*/gm)).size).toBe(1);

  const floor = /^newmtl Dryino_parke\n(?:.*\n)Kd (.*)$/m.exec(mtl)![1];
  const { baseColor } = defaultSceneSetup(bim, params).materials.floor;
  // `Kd` holds sRGB parts from 0 to 1, so 255 times each is the byte in the hex colour of the
  // record.
  const hex = floor.split(" ").map((value) => Math.round(255 * Number(value)).toString(16));
  expect(`#${hex.join("")}`).toBe(baseColor);
  // The sides and places of one record are one material.
  expect(mtl).not.toMatch(/^newmtl .*_\d$/m);
});

it("leaves the site out when only the building is wanted, and turns y up", () => {
  const { stats, obj } = sceneToObj(built, { ...options, buildingOnly: true, upAxis: "y" });
  expect([...stats.classes.keys()].filter((name) => name.startsWith("Site_"))).toEqual([]);
  // With y up the second size is the height; left with z up it would be a side of the house.
  expect(rounded(sizeOf(new OBJLoader().parse(obj)))[1]).toBeLessThan(11);
});

it("takes the paper from under a plan", () => {
  const plan = bimOf({ plan3d: { wallHeight: 1.2 } });
  const { root } = sceneForFiles(
    plan,
    { ...defaultSceneSetup(plan, params), context: { ground: false } as never },
    params,
  );
  expect(root.getObjectByName("backdrop")).toBeUndefined();
});

it("keeps faces outward in a mirror, and hidden parts out", () => {
  const [scene, root] = [new Scene(), new Group()];
  const box = new Mesh(new BoxGeometry(1, 2, 3), new MeshPhongMaterial());
  box.scale.x = -1;
  // The copy is itself visible. Only its parent is hidden, so the walk has to stop at the group,
  // or there would be 24 triangles instead of 12.
  const hidden = new Group().add(box.clone());
  hidden.visible = false;
  scene.add(root.add(box, hidden));
  const { obj, stats } = sceneToObj({ scene, root }, options);
  const numbers = (key: string) =>
    [...obj.matchAll(new RegExp(`^${key} (.*)`, "gm"))].flatMap(([, line]) => line.split(" ").map(Number));
  expect(stats.triangles).toBe(12);
  // OBJ counts vertices from 1, the mesh from 0. The box holds 1 × 2 × 3 = 6.
  expect(ownVolume({ positions: numbers("v"), indices: numbers("f").map((i) => i - 1) })).toBeCloseTo(6);
});

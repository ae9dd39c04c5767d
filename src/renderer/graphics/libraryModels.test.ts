import "./fixtures/pageCanvas";
import { Box3, InstancedMesh, type Mesh, SphereGeometry, Vector3 } from "three";
import { GLTFExporter } from "three/addons/exporters/GLTFExporter.js";
import { afterEach, expect, it, vi } from "vitest";
import type { LibraryModel } from "../../shared/channels/library";
import { bytesToBase64 } from "../../shared/geometry/meshEncoding";
import { loadedModel } from "./fixtures/loadedModel";
import { copiesOf, instancedParts } from "./frame/instancedParts";
import { mergeParts } from "./frame/mergeParts";
import { thinned } from "./frame/thinned";
import { isOfModel, placeModel } from "./furniture/placeModel";
import { disposeMaterial, materialPool, placeOf } from "./kit/materialPool";
import { refreshModels } from "./libraryLists";
import { getModel, instantiateModel, preloadModelsFor } from "./libraryModels";

afterEach(() => vi.unstubAllGlobals());

it.each([
  ["shrinks no further than to a half", [2, 1, 1], [0.8, 0.4], undefined, [1, 0.5, 0.5]],
  ["grows no further than by a half and a bit", [2, 1, 1], [5, 2.5], undefined, [3.2, 1.6, 1.6]],
  ["keeps under a height", [2, 1, 1], [5, 2.5], 1.04, [2.08, 1.04, 1.04]],
  ["isn't pressed flat", [2, 1, 1], [5, 2.5], 0.2, [0.8, 0.4, 0.4]],
  ["lays its longer side along x", [1, 0.5, 2], [2, 1], undefined, [2, 1, 0.5]],
] as const)("a model in a footprint %s", (_, size, [long, deep], maxHeight, expected) => {
  const model = loadedModel("M", size);
  // As files have them: anywhere.
  model.scene.position.set(3, 4, 5);
  model.scene.updateMatrixWorld(true);
  model.box.setFromObject(model.scene);
  const box = new Box3().setFromObject(instantiateModel(model, long, deep, maxHeight));
  const sides = box.getSize(new Vector3()).toArray();
  expect(sides.map((side) => Math.round(side * 1000) / 1000)).toEqual(expected);
  const [x, y] = box.getCenter(new Vector3()).toArray();
  expect([x, y, box.min.z].every((value) => Math.abs(value) < 1e-6)).toBe(true);
});

it("loads only the models that the pieces get, and another where one is broken", async () => {
  const glb = (await new GLTFExporter().parseAsync(loadedModel("").scene, { binary: true })) as ArrayBuffer;
  const model = vi.fn(async (id: string) => (id === "B" ? "bm8gbW9kZWw=" : bytesToBase64(glb)));
  const models = async () => ["A", "B", "C", "D"].map((id) => ({ id, kind: "chair", path: id }) as LibraryModel);
  vi.stubGlobal("window", { tirva: { library: { model, models } } });
  vi.stubGlobal("self", globalThis);
  await refreshModels();
  const pieces = ["F1", "F2"].map((id) => ({ id, kind: "chair" }));
  await preloadModelsFor([...pieces, { id: "F3", kind: "piano" }]);
  const asked = model.mock.calls.length;
  expect(asked).toBeLessThanOrEqual(3);
  const chosen = pieces.map(({ id }) => getModel("chair", id)?.info.id);
  expect(chosen.every((id) => id && id !== "B")).toBe(true);
  expect(getModel("piano", "F3")).toBeNull();
  await preloadModelsFor(pieces);
  expect(model).toHaveBeenCalledTimes(asked);
});

it("draws thirty chairs as one, in the light of their room, and leaves the model whole for the next scene", () => {
  const model = loadedModel("M");
  const shared = (model.scene.children[0] as Mesh).geometry;
  const gone = vi.fn();
  shared.addEventListener("dispose", gone);
  const pool = materialPool();
  const rooms = { ...pool, adopt: pool.adoptIndoors };
  const geometries: Mesh["geometry"][] = [];
  const root = loadedModel("wall").scene;
  for (let i = 0; i < 30; i++) {
    const chair = placeModel(model, [1, 1, 1], rooms, geometries);
    chair.position.x = 2 * i;
    root.add(chair);
  }
  root.updateMatrixWorld(true);
  const [parts, ...others] = instancedParts(root);
  expect([parts.count, others.length, geometries.length, pool.all.length]).toEqual([30, 0, 1, 1]);
  expect(parts).toBeInstanceOf(InstancedMesh);
  expect(placeOf(pool.all[0])).toBe("indoors");
  expect(mergeParts(root, (part) => !isOfModel(part))).toHaveLength(1);
  // Path tracers know no instances.
  expect(copiesOf([parts])[0].geometry.index?.count).toBe(30 * 36);
  for (const geometry of geometries) geometry.dispose();
  for (const material of pool.all) disposeMaterial(material);
  expect(gone).not.toHaveBeenCalled();
});

it("thins a dense surface out, and keeps its shape and both its sides", () => {
  const ball = new SphereGeometry(1, 200, 100);
  const thin = thinned(ball, 0.125);
  const share = thin.index!.count / ball.index!.count;
  expect(share).toBeGreaterThan(0.06);
  expect(share).toBeLessThan(0.2);
  const places = thin.attributes.position;
  const center = new Vector3();
  for (let i = 0; i < thin.index!.count; i += 3) {
    const corners = [0, 1, 2].map((k) => new Vector3().fromBufferAttribute(places, thin.index!.getX(i + k)));
    center.set(0, 0, 0);
    for (const corner of corners) center.addScaledVector(corner, 1 / 3);
    expect(center.length()).toBeGreaterThan(0.97);
  }
});

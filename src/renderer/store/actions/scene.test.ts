import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { applyPreset } from "../../../shared/scene/applyPreset";
import { defaultSceneSetup } from "../../../shared/scene/defaultSetup";
import { house, params } from "../../../shared/scene/fixtures/house";
import type { MaterialDef } from "../../../shared/scene/material";
import type { SceneSetup } from "../../../shared/scene/setup";
import { STYLE_PRESETS } from "../../../shared/scene/stylePresets";
import { open } from "../fixtures/opened";
import { provide, services } from "../services";
import { store } from "../store";

const scene = () => store().project.scene as SceneSetup;
const defaults = { ...services };
const BRICKS = "ambientcg:Bricks075A";

/** A library that has the bricks; other keys are missing. */
const found = (material: MaterialDef): MaterialDef =>
  material.library === BRICKS ? { ...material, textureSet: "Bricks075A" } : material;
const each = <T extends Record<string, MaterialDef>>(materials: T) =>
  Object.fromEntries(Object.entries(materials).map(([name, material]) => [name, found(material)])) as T;
let installed: string[][];

beforeEach(() => {
  installed = [];
  provide({
    textureSetFor: (key) => (key === BRICKS ? "Bricks075A" : undefined),
    resolveLibraryRefs: (setup) => {
      const all = [...Object.values(setup.materials), ...Object.values(setup.spaceFloorOverrides)];
      const missing = all.flatMap(({ library }) => (library && library !== BRICKS ? [library] : []));
      const { materials, spaceFloorOverrides } = setup;
      return {
        setup: { ...setup, materials: each(materials), spaceFloorOverrides: each(spaceFloorOverrides) },
        missing,
      };
    },
    installMissingLibrary: async (keys) => void installed.push(keys),
  });
  const bim = house();
  open({ bim, scene: defaultSceneSetup(bim, params) });
});
afterEach(() => {
  provide(defaults);
  vi.useRealTimers();
});

test("a texture or pattern chosen by hand is not undone by the library", () => {
  const wall = () => scene().materials.exteriorWall;
  store().patchScene({ materials: { exteriorWall: { library: BRICKS } } });
  expect(wall().textureSet).toBe("Bricks075A");
  store().patchScene({ materials: { exteriorWall: { roughness: 0.3, textureSet: "Bricks075A" } } });
  expect(wall()).toMatchObject({ library: BRICKS, roughness: 0.3 });
  store().patchScene({ materials: { exteriorWall: { textureSet: "Wood01" } } });
  expect(wall().textureSet).toBe("Wood01");
  expect(wall()).not.toHaveProperty("library");

  store().patchScene({ materials: { exteriorWall: { library: BRICKS } } });
  store().patchScene({ materials: { exteriorWall: { pattern: "plaster", textureSet: "" } } });
  expect(wall()).toMatchObject({ pattern: "plaster", textureSet: "" });
});

test("a look that is newer than a library's wins, and asks for no texture later", () => {
  const wall = () => scene().materials.exteriorWall;
  const plaster = { name: "Σοβάς", baseColor: "#eeeeee", pattern: "plaster", patternScale: 1 } as const;
  store().patchScene({ materials: { exteriorWall: { ...plaster, library: BRICKS } } });
  store().patchScene({ materials: { exteriorWall: { ...plaster, roughness: 0.5 } } });
  expect(wall().textureSet).toBe("Bricks075A");
  store().patchScene({ materials: { exteriorWall: { ...plaster, baseColor: "#ff0000" } } });
  expect([wall().textureSet, wall().library]).toEqual([undefined, undefined]);

  store().patchScene({ materials: { exteriorWall: { library: "polyhaven:oak" } } });
  store().patchScene({ materials: { exteriorWall: { baseColor: "#0000ff" } } });
  expect(wall().library).toBeUndefined();
  store().patchScene({ materials: { exteriorWall: { library: BRICKS } } });
  store().setScene(applyPreset(scene(), STYLE_PRESETS[0]));
  expect([wall().textureSet, wall().library]).toEqual([undefined, undefined]);
});

test("a room's floor copied from the general one follows the same rules; only new keys are fetched", () => {
  store().patchScene({ materials: { floor: { library: "polyhaven:oak" }, roof: { library: "ambientcg:Tiles" } } });
  store().patchScene({
    spaceFloorOverrides: {
      __proto__: null,
      constructor: { ...scene().materials.floor, textureSet: "Wood01" },
    } as never,
  });
  store().patchScene({ spaceFloorOverrides: { WC: { ...scene().materials.floor, library: BRICKS } } });
  expect(scene().spaceFloorOverrides.WC.textureSet).toBe("Bricks075A");
  expect(scene().spaceFloorOverrides.constructor).not.toHaveProperty("library");
  expect(installed).toEqual([["polyhaven:oak", "ambientcg:Tiles"]]);
});

test("the sun moves with its time, and stays while the date field is empty", () => {
  const { azimuthDeg } = scene().sun;
  store().patchScene({ exposure: 1.4 });
  store().patchScene({ sun: { dateTime: "" } });
  expect(scene().sun.azimuthDeg).toBe(azimuthDeg);
  store().patchScene({ sun: { dateTime: "2026-06-21T09:00" } });
  expect(scene().sun.azimuthDeg).toBeLessThan(azimuthDeg);
});

test("the sun of a new sky comes later and touches nothing else", async () => {
  let loaded: (sun: number) => void = () => {};
  const sky = (hdriPath: string) => store().patchScene({ environment: { hdriPath } });
  provide({
    syncSunWithHdri: (setup) =>
      new Promise((resolve) => {
        loaded = (azimuthDeg) => resolve({ ...setup, sun: { ...setup.sun, azimuthDeg } });
      }),
  });
  const settle = async (azimuth: number) => {
    loaded(azimuth);
    await new Promise((resolve) => setTimeout(resolve));
  };
  sky("a.hdr");
  store().patchScene({ sun: { intensity: 9 }, environment: { rotationDeg: 45 } });
  await settle(123);
  expect(scene()).toMatchObject({ sun: { azimuthDeg: 123, intensity: 9 }, environment: { rotationDeg: 45 } });
  expect(store().history).toHaveLength(3);

  sky("b.hdr");
  await settle(123);
  expect(store().history).toHaveLength(4);

  sky("c.hdr");
  const lateForC = loaded;
  sky("d.hdr");
  lateForC(7);
  await settle(123);
  expect(scene().sun.azimuthDeg).toBe(123);

  sky("e.hdr");
  const { scene: same } = store().project;
  open({ bim: house(), scene: same });
  await settle(7);
  expect(scene()).toBe(same);
});

test("cameras say what they show", () => {
  open({ bim: house() });
  const made = store().ensureScene();
  expect(store().ensureScene()).toBe(made);
  expect(store().history).toHaveLength(1);
  expect(store().normalizeSceneCameras()).toEqual([]);
  expect(scene()).toBe(made);

  const camera = () => scene().cameras[0];
  store().setCameraSemantics("ext-0", { room: "WC" });
  expect(camera().typeLocked).toBeFalsy();
  store().setCameraSemantics("ext-0", { type: "interior", typeLocked: false });
  const { updatedAt } = store().project;
  expect(store().normalizeSceneCameras()).toHaveLength(1);
  expect(store().project.updatedAt).toBe(updatedAt);
  store().setCameraSemantics("ext-0", { type: "interior" });
  expect(camera()).toMatchObject({ type: "interior", typeLocked: true });
  expect(store().normalizeSceneCameras()).toEqual([]);
});

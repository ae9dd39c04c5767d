import { describe, expect, it } from "vitest";
import { defaultSceneSetup } from "./defaultSetup";
import { house, params } from "./fixtures/house";
import { mergeScene } from "./mergeScene";
import type { ScenePatch, SceneSetup } from "./setup";

const base = defaultSceneSetup(house(), params);
const wood = { ...base.materials.floor, name: "Ξύλο" };
const sky = { hdriPath: "/skies/noon.hdr", intensity: 2, rotationDeg: 40, sunFromHdri: false };

it("copies the base for an empty patch and shares nothing with it", () => {
  const merged = mergeScene(base, {});
  expect(merged).toEqual(base);
  merged.materials.glass.opacity = 1;
  merged.cameras[0].position[0] = 99;
  expect(base.materials.glass.opacity).toBe(0.25);
  expect(base.cameras[0].position[0]).not.toBe(99);
});

describe("lays over the base", () => {
  const cases: [string, Partial<SceneSetup>, unknown, unknown][] = [
    [
      "single fields of a slot, never a new slot",
      {},
      { materials: { glass: { opacity: 0.5 }, curtain: { name: "?" }, floor: null, constructor: { name: "?" } } },
      { materials: { ...base.materials, glass: { ...base.materials.glass, opacity: 0.5 } } },
    ],
    [
      "whole rooms' floors",
      { spaceFloorOverrides: { WC: { ...wood, bump: 2 }, ΣΑΛΟΝΙ: wood } },
      { spaceFloorOverrides: { WC: wood } },
      { spaceFloorOverrides: { WC: wood, ΣΑΛΟΝΙ: wood } },
    ],
    [
      "numbers and texts of any value but a wrong type",
      { notes: "α" },
      { exposure: 0, notes: "" },
      { exposure: 0, notes: "" },
    ],
    ["nothing of a wrong type", {}, { exposure: "2", toneMapping: "", night: "yes", style: null }, {}],
    [
      "a sky image over its defaults",
      {},
      { environment: { hdriPath: "/a.hdr" } },
      {
        environment: { hdriPath: "/a.hdr", intensity: 1, rotationDeg: 0, sunFromHdri: true },
      },
    ],
    [
      "one field of the sky image",
      { environment: sky },
      { environment: { intensity: 3 } },
      {
        environment: { ...sky, intensity: 3 },
      },
    ],
    ["no sky image", { environment: sky }, { environment: null }, { environment: undefined }],
    [
      "nothing of the sky image when it isn't named",
      { environment: sky },
      { night: true },
      { environment: sky, night: true },
    ],
    ["the cut of a plan", {}, { plan3d: { backdrop: "#fff" } }, { plan3d: { cut: "dark", backdrop: "#fff" } }],
    [
      "a field that it clears",
      { plan3d: { cut: "wall", backdrop: "#fff" } },
      { plan3d: { backdrop: undefined } },
      {
        plan3d: { cut: "wall" },
      },
    ],
  ];
  it.each(cases)("%s", (_, own, patch, expected) => {
    const start = { ...base, ...own };
    expect(mergeScene(start, patch as ScenePatch)).toEqual({ ...start, ...(expected as object) });
  });
});

describe("cameras", () => {
  it("are matched by id, new ones come last, none goes", () => {
    const patch = {
      cameras: [
        { id: "cam-1", name: "Κήπος" },
        { id: "ext-1", fov: 35 },
        { id: "cam-1", fov: 60 },
      ],
    };
    const { cameras } = mergeScene(base, patch);
    expect(cameras).toHaveLength(base.cameras.length + 1);
    expect(cameras[1]).toEqual({ ...base.cameras[1], fov: 35 });
    expect(cameras.at(-1)).toEqual({
      id: "cam-1",
      name: "Κήπος",
      type: "exterior",
      position: [0, 0, 1.6],
      target: [0, 0, 1.6],
      fov: 60,
    });
  });

  it("become active when they exist after the merge", () => {
    expect(mergeScene(base, { cameras: [{ id: "cam-1" }], activeCameraId: "cam-1" }).activeCameraId).toBe("cam-1");
    expect(mergeScene(base, { activeCameraId: "cam-1" }).activeCameraId).toBe("ext-0");
  });
});

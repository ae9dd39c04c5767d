import { Box3, type Mesh } from "three";
import { expect, it, vi } from "vitest";
import type { Opening } from "../../../shared/bim/model";
import { round } from "../../../shared/geometry/vector";
import { DEFAULT_MATERIALS } from "../../../shared/scene/defaultMaterials";
import type { DetailSettings } from "../../../shared/scene/setup";
import { materialPool } from "../kit/materialPool";
import { openingDetails } from "./openings";
import { planOpeningDetails } from "./planOpenings";

// They are painted on canvases, which tests have none of.
vi.mock("../materials/patternTextures", () => ({
  textures: () => ({ map: null, roughnessMap: null, normalMap: null }),
}));

const WALL = { isExterior: true, t: 0.3, plusIsOutward: true };

interface Hole {
  kind: Opening["kind"];
  width: number;
  height?: number;
  swing?: Opening["swing"];
}

/** The parts of an opening that begins 1 m along its wall; windows stand 0.9 m above its base. */
function fill({ kind, width, height = 1.3, swing }: Hole, detail: Partial<DetailSettings>, wall: Partial<typeof WALL>) {
  const { isExterior, t, plusIsOutward } = { ...WALL, ...wall };
  const z0 = kind === "door" ? 0 : 0.9;
  const span = { a: 1, b: 1 + width, z0, z1: z0 + height, t, plusIsOutward };
  const setup = { materials: DEFAULT_MATERIALS, detail };
  return openingDetails({ id: "O1", kind, swing }, { isExterior }, span, setup, materialPool(), []);
}

/** "door 1, frame 4" */
function countsOf(meshes: Mesh[]): string {
  const names = meshes.map(({ name }) => name.replace(":O1", "")).sort();
  return [...new Set(names)].map((name) => `${name} ${names.filter((other) => other === name).length}`).join(", ");
}

const boundsOf = (meshes: Mesh[], part: string): number[] => {
  const box = new Box3();
  for (const mesh of meshes) if (mesh.name === `${part}:O1`) box.expandByObject(mesh);
  return [...box.min, ...box.max].map((value) => round(value, 3));
};

const window = (width: number, height?: number): Hole => ({ kind: "window", width, height });
const door = (width: number): Hole => ({ kind: "door", width, height: 2.1 });

it.each<[string, Hole, Partial<DetailSettings>, Partial<typeof WALL>, string]>([
  ["a window", window(1.4), {}, {}, "board 1, frame 4, glass 1, sill 1"],
  ["a wide window", window(1.5), {}, {}, "board 1, frame 5, glass 1, sill 1"],
  ["a window in an inner wall", window(1), { shutters: "hinged" }, { isExterior: false }, "frame 4, glass 1, sill 1"],
  ["a window with glazing bars", window(1), { glazingBars: true }, {}, "board 1, frame 6, glass 1, sill 1"],
  ["hinged shutters", window(1), { shutters: "hinged" }, {}, "board 1, frame 4, glass 1, shutter 12, sill 1"],
  ["no hinged shutters on a low one", window(1, 0.5), { shutters: "hinged" }, {}, "board 1, frame 4, glass 1, sill 1"],
  [
    "rolling shutters on any",
    window(1, 0.5),
    { shutters: "rolling" },
    {},
    "board 1, frame 4, glass 1, guide 2, shutterbox 1, sill 1",
  ],
  [
    "a plain window with a surround",
    window(1),
    { level: "basic", cornice: true },
    {},
    "frame 4, glass 1, sill 1, surround 3",
  ],
  ["a door", door(1), {}, {}, "door 1, frame 3, handle 1, lintel 1, threshold 1"],
  ["a door in an inner wall", door(1), {}, { isExterior: false }, "door 1, frame 3, handle 1, threshold 1"],
  ["a plain door", door(1), { level: "basic" }, {}, "door 1, frame 3, handle 1"],
])("gives %s its parts", (_, hole, detail, wall, parts) => {
  expect(countsOf(fill(hole, detail, wall))).toBe(parts);
});

it("sets frames back from the outer face, and little in a thin wall", () => {
  const depthOf = (wall: Partial<typeof WALL>) => {
    const [, , near, , , far] = boundsOf(fill(window(1), { reveal: 0.18 }, wall), "frame");
    return [near, far];
  };
  expect(depthOf({})).toEqual([0.04, 0.12]);
  expect(depthOf({ plusIsOutward: false })).toEqual([0.18, 0.26]);
  expect(depthOf({ t: 0.1 })).toEqual([-0.01, 0.07]);
  expect(depthOf({ isExterior: false })).toEqual([0.11, 0.19]);
});

it("lets nothing lie in one plane with the faces of the wall", () => {
  const rolling = fill(window(1), { shutters: "rolling" }, {});
  expect(boundsOf(rolling, "shutterbox")).toEqual([0.92, 2.199, 0.161, 2.08, 2.419, 0.301]);
  expect(boundsOf(rolling, "guide")).toEqual([0.961, 0.9, 0.251, 2.039, 2.2, 0.301]);
  expect(boundsOf(rolling, "sill")[4]).toBe(0.901);
  expect(boundsOf(rolling, "board")[4]).toBe(0.901);
});

it.each([
  ["at the far end when nothing is known", undefined, [1.78, 1.9]],
  ["away from the hinge", { hinge: "end", side: "plus", angleDeg: 90 } as const, [1.1, 1.22]],
])("puts a lever on both sides of a door, %s", (_, swing, [from, to]) => {
  const parts = fill({ ...door(1), swing }, {}, { isExterior: false, plusIsOutward: false });
  expect(boundsOf(parts, "handle")).toEqual([from, 0.99, 0.09, to, 1.01, 0.21]);
});

const swing = { hinge: "start", side: "minus", angleDeg: 90 } as const;

it.each<[string, Hole, boolean, string]>([
  ["a window", window(1, 0.3), false, "frame 4, glass 1, sill 1"],
  ["no window below the cut", window(1, 0.02), false, ""],
  ["an opened door", { ...door(0.9), swing }, false, "door 1, threshold 1"],
  ["a wide door without its leaves", { ...door(1.7), swing }, false, "threshold 1"],
  ["a glass door", door(1.2), true, "frame 3, glass 1, threshold 1"],
  ["a wide glass door", door(1.4), true, "frame 4, glass 1, threshold 1"],
])("shows %s in a plan", (_, { kind, width, height = 1, swing }, glazed, parts) => {
  const span = { a: 1, b: 1 + width, z0: 0, z1: height, t: 0.3 };
  const setup = { materials: DEFAULT_MATERIALS };
  const meshes = planOpeningDetails({ id: "O1", kind, swing }, span, setup, materialPool(), [], { glazed });
  expect(countsOf(meshes)).toBe(parts);
});

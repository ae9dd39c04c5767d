import { Box3, type Material, Mesh, type MeshPhysicalMaterial, Raycaster, Vector3 } from "three";
import { describe, expect, it } from "vitest";
import { bimOf, openingOf, spaceOf, wallOf } from "../../../shared/bim/fixtures/bimOf";
import type { BimModel, Wall } from "../../../shared/bim/model";
import { defaultParams } from "../../../shared/bim/params";
import { points } from "../../../shared/fixtures/points";
import { defaultSceneSetup } from "../../../shared/scene/defaultSetup";
import { MATERIAL_SLOTS } from "../../../shared/scene/material";
import type { SceneSetup } from "../../../shared/scene/setup";
import { materialPool, placeOf } from "../kit/materialPool";
import { wallMesh } from "./walls";

/** Every material is named after its slot. */
function plainSetup(bim: BimModel, parts: Partial<SceneSetup> = {}): SceneSetup {
  const setup = defaultSceneSetup(bim, defaultParams());
  for (const slot of MATERIAL_SLOTS) setup.materials[slot] = { ...setup.materials[slot], name: slot, pattern: "none" };
  return { ...setup, ...parts };
}

/** The wall's mesh; the building lies to the left of walls that run along x. */
function meshOf(wall: Partial<Wall>, parts: Partial<BimModel> = {}, setup: Partial<SceneSetup> = {}): Mesh {
  const record = wallOf("0 0, 5 0", { thickness: 0.25, isExterior: true, ...wall });
  const bim = bimOf({ walls: [record], ...parts });
  const group = wallMesh(record, bim, plainSetup(bim, setup), materialPool());
  group.updateMatrixWorld(true);
  return group.children.find((part): part is Mesh => part instanceof Mesh)!;
}

/** The material that a ray meets on its way through a point. */
function seenFrom(mesh: Mesh, from: Vector3, direction: Vector3): string | undefined {
  const [hit] = new Raycaster(from, direction).intersectObject(mesh);
  const index = hit?.face?.materialIndex;
  return index === undefined ? undefined : (mesh.material as Material[])[index].name;
}

const SOUTH = new Vector3(0, -1, 0);
const NORTH = new Vector3(0, 1, 0);
const DOWN = new Vector3(0, 0, -1);

describe("a wall", () => {
  it("shows the outside to the street and the inside to the room, whichever way it runs", () => {
    for (const ends of [{}, { start: [5, 0] as [number, number], end: [0, 0] as [number, number] }]) {
      const mesh = meshOf(ends);
      expect(seenFrom(mesh, new Vector3(2, -5, 1), NORTH)).toBe("exteriorWall");
      expect(seenFrom(mesh, new Vector3(2, 5, 1), SOUTH)).toBe("interiorWall");
      expect(seenFrom(mesh, new Vector3(2, 0, 5), DOWN)).toBe("exteriorWall");
    }
    expect(seenFrom(meshOf({ isExterior: false }), new Vector3(2, -5, 1), NORTH)).toBe("interiorWall");
  });

  it.each<[string, Partial<Wall>]>([
    ["a drawn parapet", { kind: "parapet" }],
    ["the parapet of a flat roof", { id: "PW-0" }],
    ["a garden wall", { kind: "fence" }],
  ])("wears the plaster of the facade all round as %s, where no lamp reaches it", (_, wall) => {
    const materials = meshOf(wall).material as Material[];
    expect(materials.map((material) => `${material.name} ${placeOf(material)}`)).toEqual(
      Array(3).fill("exteriorWall outdoors"),
    );
  });

  it("turns its outside away from its room, also in the corner of an L and as the parapet above it", () => {
    const room = spaceOf("ΓΚΑΡΑΖ", "0 -4, 5 -4, 5 -0.2, 0 -0.2");
    for (const storey of [room.storey, room.storey + 1]) {
      const mesh = meshOf({ storey }, { spaces: [room] });
      expect(seenFrom(mesh, new Vector3(2, 5, 1), SOUTH)).toBe("exteriorWall");
      expect(seenFrom(mesh, new Vector3(2, -5, 1), NORTH)).toBe("interiorWall");
    }
  });

  it("shows its outside before a shaft that is no room, where the rest of it stands between rooms", () => {
    const floor = { id: "SL0", storey: 0, kind: "floor" as const, thickness: 0.2, elevation: 0 };
    const slabs = [{ ...floor, polygon: [points("0 -4, 5 -4, 5 0.1, 1 0.1, 1 4, 0 4")] }];
    const spaces = [spaceOf("ΣΑΛΟΝΙ", "0 0.2, 3.9 0.2, 3.9 4, 0 4"), spaceOf("ΝΤΟΥΛΑΠΑ", "0 -4, 1 -4, 1 -0.2, 0 -0.2")];
    const mesh = meshOf({}, { spaces, slabs });
    expect(seenFrom(mesh, new Vector3(4.5, 5, 1), SOUTH)).toBe("exteriorWall");
    expect(seenFrom(mesh, new Vector3(4.5, -5, 1), NORTH)).toBe("interiorWall");
  });

  it("is a wall between rooms beyond the porch that it runs past, and a facade again where the house changes sides", () => {
    const rooms = [
      spaceOf("ΣΑΛΟΝΙ", "0 0.125, 7 0.125, 7 4, 0 4", { id: "a", area: 27 }),
      spaceOf("ΥΠΝΟΔΩΜΑΤΙΟ", "4 -4, 10 -4, 10 -0.125, 4 -0.125", { id: "b", area: 23 }),
    ];
    const around = ["0 0, 0 4", "0 4, 7 4", "7 4, 7 0", "4 0, 4 -4", "4 -4, 10 -4", "10 -4, 10 0"];
    const long = wallOf("0 0, 10 0", { thickness: 0.25, isExterior: true });
    const walls = [long, ...around.map((axis, i) => wallOf(axis, { id: `W${i}`, isExterior: true }))];
    const mesh = meshOf(long, { spaces: rooms, walls });
    const sides = [2, 5.5, 9].map((x) => [
      seenFrom(mesh, new Vector3(x, -2, 1), NORTH),
      seenFrom(mesh, new Vector3(x, 2, 1), SOUTH),
    ]);
    expect(sides).toEqual([
      ["exteriorWall", "interiorWall"],
      ["interiorWall", "interiorWall"],
      ["interiorWall", "exteriorWall"],
    ]);
  });

  it("has one draw group for each kind of face", () => {
    const window = { ...openingOf("window", 1, 1.2), offset: 1 };
    const { groups, attributes } = meshOf({}, { openings: [window] }).geometry;
    expect(groups.map((group) => group.materialIndex)).toEqual([0, 1, 2]);
    expect(groups.reduce((sum, group) => sum + group.count, 0)).toBe(attributes.position.count);
  });

  it("keeps a strip between an opening and its ends and top", () => {
    const openings = [
      { ...openingOf("window", 9, 9), offset: 4, sill: 1 },
      { ...openingOf("window", 1, 1), id: "O0-1", offset: 1, sill: 2.9 },
    ];
    const mesh = meshOf({ height: 2.8 }, { openings });
    const box = new Box3().setFromObject(mesh);
    expect([box.max.x, box.max.z]).toEqual([5, expect.closeTo(2.8, 5)]);
    expect(seenFrom(mesh, new Vector3(4.5, -5, 2), NORTH)).toBeUndefined();
    expect(seenFrom(mesh, new Vector3(4.995, -5, 2), NORTH)).toBe("exteriorWall");
    expect(seenFrom(mesh, new Vector3(4.5, -5, 2.79), NORTH)).toBe("exteriorWall");
  });
});

it("wears the room's plaster round its openings up to the frames, and keeps lamps behind closed doors", () => {
  const openings = [
    { ...openingOf("door", 1, 2), offset: 1 },
    { ...openingOf("window", 1, 1), id: "O0-1", offset: 3 },
  ];
  const mesh = meshOf({}, { openings });
  const jambs = [-0.1, 0.1].flatMap((y) =>
    [1.5, 3.5].map((x) => {
      const [hit] = new Raycaster(new Vector3(x, y, 1.5), new Vector3(1, 0, 0)).intersectObject(mesh);
      const material = (mesh.material as Material[])[hit.face!.materialIndex];
      return `${material.name} ${placeOf(material)}`;
    }),
  );
  expect(jambs).toEqual([
    ...["exteriorWall outdoors", "exteriorWall between"],
    ...["interiorWall indoors", "interiorWall indoors"],
  ]);
});

it("leaves the windows open of a wall that runs beside it, also where it begins in the middle of one", () => {
  const window = { ...openingOf("window", 1.2, 1), offset: 1.4, sill: 1 };
  const facade = wallOf("0 0, 5 0", { id: "W0-1", thickness: 0.25, isExterior: true });
  const lining = { start: [5, 0.15] as [number, number], end: [2, 0.15] as [number, number], thickness: 0.1 };
  const mesh = meshOf(lining, { walls: [facade], openings: [{ ...window, wallId: facade.id }] });
  const materials = [2.3, 2.8].map((x) => seenFrom(mesh, new Vector3(x, -5, 1.5), NORTH));
  expect(materials).toEqual([undefined, "exteriorWall"]);
  expect(seenFrom(mesh, new Vector3(2.3, -5, 0.5), NORTH)).toBe("exteriorWall");
});

it("opens shutters where they lie on the wall, not over the next window or round a corner", () => {
  const wall = wallOf("0 0, 10 0", { thickness: 0.25, isExterior: true });
  const windows = [0.2, 2.5, 3.7, 7].map((offset, i) => ({ ...openingOf("window", 1, 1, `O0-${i}`), offset }));
  const bim = bimOf({ walls: [wall], openings: windows, storeys: [{ index: 0, name: "", elevation: 0, height: 3 }] });
  const group = wallMesh(wall, bim, plainSetup(bim, { detail: { shutters: "hinged" } }), materialPool());
  const withShutters = windows.filter(({ id }) => group.getObjectByName(`shutter:${id}`));
  expect(withShutters.map(({ offset }) => offset)).toEqual([7]);
});

it("wears its outer plaster on both sides of the tip that stands out at a corner", () => {
  const rooms = [spaceOf("ΣΑΛΟΝΙ", "0 0.125, 5 0.125, 5 4, 0 4")];
  const mesh = meshOf({ startExt: 0.3 }, { spaces: rooms });
  expect(seenFrom(mesh, new Vector3(-0.1, 2, 1), SOUTH)).toBe("exteriorWall");
  expect(seenFrom(mesh, new Vector3(0.1, 2, 1), SOUTH)).toBe("interiorWall");
});

it("wears its outer plaster where its end stands out before the next facade, and the room's behind that", () => {
  const rooms = [spaceOf("ΣΑΛΟΝΙ", "0 0.4, 5 0.4, 5 -0.2, 8 -0.2, 8 4, 0 4")];
  const mesh = meshOf({ thickness: 0.8 }, { spaces: rooms });
  const ends = [-0.37, 0.3].map((y) => seenFrom(mesh, new Vector3(7, y, 1), new Vector3(-1, 0, 0)));
  expect(ends).toEqual(["exteriorWall", "interiorWall"]);
});

it("ends behind the facade as an inner wall of a model file, which reaches to its outer face", () => {
  const facade = wallOf("0 0, 5 0", { id: "W0-1", thickness: 0.25, isExterior: true });
  const inner = wallOf("2 -0.126, 2 4", { thickness: 0.1, isExterior: false });
  expect(new Box3().setFromObject(meshOf(inner, { walls: [facade, inner] })).min.y).toBeCloseTo(0.125, 2);
});

it("wears the room's plaster where it ends in one, also before a thinner wall that goes on from it", () => {
  const spaces = [spaceOf("ΥΠΝΟΔΩΜΑΤΙΟ", "0 0.125, 5 0.125, 5 0.05, 9 0.05, 9 4, 0 4")];
  const mesh = meshOf({}, { spaces });
  expect(seenFrom(mesh, new Vector3(7, 0.1, 1), new Vector3(-1, 0, 0))).toBe("interiorWall");
});

it("hides an inner wall along a facade behind its plaster, but none that goes on in its line", () => {
  const inner = { isExterior: false, thickness: 0.35 };
  const spaces = [spaceOf("Σαλόνι", "0 0.125, 9 0.125, 9 5, 0 5")];
  const bounds = ["0 0, 5 0", "4.9 0, 9 0"].map((ends) => {
    const facade = wallOf(ends, { id: "W9", thickness: 0.25, isExterior: true });
    const bim = { spaces, walls: [facade] };
    const { min, max } = new Box3().setFromObject(meshOf({ ...inner, start: [0, 0.05], end: [5, 0.05] }, bim));
    return [min.y, max.y].map((y) => Math.round(1000 * y) / 1000);
  });
  expect(bounds).toEqual([
    [-0.119, 0.225],
    [-0.125, 0.225],
  ]);
});

describe("a wall of a plan that is cut open", () => {
  const plan3d = { wallHeight: 2.2 };
  const openings = [
    { ...openingOf("window", 1, 1.3), offset: 1 },
    { ...openingOf("door", 1, 2.1), id: "O0-1", offset: 3 },
  ];
  const cut = meshOf({ height: 2.2 }, { plan3d, openings }, { plan3d: { cut: "dark" } });

  it("is open above its sills, and shows the cut only at its full height", () => {
    expect(seenFrom(cut, new Vector3(0.5, 0, 5), DOWN)).toBe("Τομή τοίχου");
    expect(seenFrom(cut, new Vector3(1.5, 0, 5), DOWN)).toBe("exteriorWall");
    expect(seenFrom(cut, new Vector3(3.5, 0, 5), DOWN)).toBeUndefined();
    expect(cut.geometry.groups).toHaveLength(4);
  });

  it("has doors of glass to a balcony as the building has, whatever their swing", () => {
    const swing = { hinge: "start", side: "plus", angleDeg: 90 } as const;
    const wall = wallOf("0 0, 5 0", { isExterior: true, height: 2.2 });
    const spaces = [spaceOf("Υπνοδωμάτιο", "0 0.1, 5 0.1, 5 4, 0 4")];
    const outside = { id: "BL0", storey: 0, kind: "balcony" as const, thickness: 0.2, elevation: 0 };
    const slabs = [{ ...outside, polygon: [points("0 -1.5, 5 -1.5, 5 0, 0 0")] }];
    const openingParts = [[], slabs].map((balconies) => {
      const door = { ...openingOf("door", 0.9, 2.1), offset: 1, swing };
      const bim = bimOf({ walls: [wall], openings: [door], spaces, slabs: balconies, plan3d });
      const group = wallMesh(wall, bim, plainSetup(bim), materialPool());
      return ["door", "glass"].filter((part) => group.getObjectByName(`${part}:${door.id}`));
    });
    expect(openingParts).toEqual([["door"], ["glass"]]);
  });

  it("keeps its lintels under a ceiling, and garden walls stand whole", () => {
    const covered = meshOf({ height: 2.2 }, { plan3d: { ...plan3d, ceiling: true }, openings });
    expect(seenFrom(covered, new Vector3(3.5, 0, 5), DOWN)).toBe("Τομή τοίχου");
    const fence = meshOf({ kind: "fence" }, { plan3d, openings });
    expect((fence.material as MeshPhysicalMaterial[]).map((material) => material.name)).not.toContain("Τομή τοίχου");
  });
});

it.each([
  ["stops at the side of another wall", "2 0, 2 4", 0.125],
  ["fills the corner with another wall", "0 0, 0 4", -0.125],
  ["goes on in another wall without running into it", "0.01 0, -4 0", 0.005],
])("%s", (_, axis, reach) => {
  const facade = wallOf("0 0, 5 0", { id: "W0-1", thickness: 0.25, startExt: 0.1, endExt: 0.1 });
  const wall = wallOf(axis, { thickness: 0.2, startExt: 0.1 });
  const { min, max } = new Box3().setFromObject(meshOf(wall, { walls: [facade, wall] }));
  expect(axis.includes("-4") ? max.x : min.y).toBeCloseTo(reach, 2);
});

it.each([
  [
    "at a corner beyond which one of them was to reach",
    { startExt: 0.075 },
    "0 0, 0 4",
    { startExt: 0.3 },
    [0.03, -0.09],
  ],
  ["between walls in line that end just before each other", {}, "-0.06 0.05, -4 0.05", {}, [-0.03, 0.05]],
] as const)("leaves no slit %s", (_, ends, axis, otherEnds, [x, y]) => {
  const parts = { isExterior: true, thickness: 0.25 };
  const walls = [
    wallOf("0 0, 5 0", { ...parts, ...ends }),
    wallOf(axis, { ...parts, id: "W0-1", thickness: 0.15, ...otherEnds }),
  ];
  const isFilled = walls.some((wall) => seenFrom(meshOf(wall, { walls }), new Vector3(x, y, 5), DOWN));
  expect(isFilled).toBe(true);
});

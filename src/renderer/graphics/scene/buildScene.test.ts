import {
  Box3,
  type BufferGeometry,
  type Material,
  Mesh,
  type Object3D,
  PerspectiveCamera,
  Raycaster,
  Vector3,
} from "three";
import { describe, expect, it, vi } from "vitest";
import { buildBimFromPlans } from "../../../shared/bim/assembly/buildBim";
import { bimOf, openingOf, spaceOf, wallOf } from "../../../shared/bim/fixtures/bimOf";
import { drawnHouse } from "../../../shared/bim/fixtures/drawnHouse";
import type { BimModel, Point3, SiteElement } from "../../../shared/bim/model";
import { defaultParams } from "../../../shared/bim/params";
import { buildRoof } from "../../../shared/bim/roof/buildRoof";
import { points } from "../../../shared/fixtures/points";
import { encodeF32, encodeU32 } from "../../../shared/geometry/meshEncoding";
import { type Point, round } from "../../../shared/geometry/vector";
import { boxes, importedOf } from "../../../shared/meshes/fixtures/meshHouse";
import { defaultSceneSetup } from "../../../shared/scene/defaultSetup";
import { terrain } from "../../../shared/scene/fixtures/house";
import { mergeScene } from "../../../shared/scene/mergeScene";
import type { ScenePatch } from "../../../shared/scene/setup";
import { toV3 } from "../kit/axes";
import { placeOf } from "../kit/materialPool";
import type { BuiltScene, SceneExtras } from "../kit/types";
import { dressedForTracing } from "../pathtrace/dressForTracing";
import { firstHit } from "../viewport/picking";
import { buildScene } from "./buildScene";
import { LAND_LAYER } from "./openLand";
import { prepareForRealtime, prepareForTracing } from "./prepareScene";

const params = defaultParams();

// They are painted on canvases, which tests have none of.
vi.mock("../materials/patternTextures", () => ({
  textures: () => ({ map: null, roughnessMap: null, normalMap: null }),
}));

const sceneOf = (bim: BimModel, patch: ScenePatch = {}, extras: SceneExtras = {}): BuiltScene =>
  buildScene(bim, mergeScene(defaultSceneSetup(bim, params), patch), params, extras);

const named = ({ root }: BuiltScene, name: string | RegExp): Object3D[] => {
  const found: Object3D[] = [];
  root.traverse((part) => {
    if (typeof name === "string" ? part.name === name : name.test(part.name)) found.push(part);
  });
  return found;
};

/** Drawing space. */
const boundsOf = (part: Object3D) => {
  const { min, max } = new Box3().setFromObject(part);
  return [min.x, -max.z, min.y, max.x, -min.z, max.y].map((value) => round(value, 3));
};

const room = spaceOf("Σαλόνι", "0 0, 4 0, 4 3, 0 3", { centroid: [2, 1.5] });

/** The material that is seen on the way down at a place of the plan, and its height. */
function seenFromAbove({ scene }: BuiltScene, [x, y]: Point): [material: string, height: number] {
  const [hit] = new Raycaster(toV3([x, y, 50]), new Vector3(0, -1, 0)).intersectObject(scene);
  const { material } = hit.object as Mesh;
  const seen = Array.isArray(material) ? material[hit.face!.materialIndex] : material;
  return [seen.name, round(hit.point.y, 3)];
}

describe("rooms", () => {
  it("have a floor, a ceiling and a lamp; those of a plan that is cut open only a floor", () => {
    const house = sceneOf(bimOf({ spaces: [room] }));
    expect(boundsOf(named(house, "floor-S0-0")[0])).toEqual([0, 0, 0.006, 4, 3, 0.006]);
    expect(boundsOf(named(house, "ceiling-S0-0")[0])).toEqual([0, 0, 2.794, 4, 3, 2.794]);
    expect(house.lamps[0].position.toArray()).toEqual([2, 1.5, 2.5]);

    const interiorLights = { enabled: true, intensity: 1, colorTemperature: 3000 };
    const plan = sceneOf(bimOf({ spaces: [room], plan3d: { wallHeight: 1.2 } }), { interiorLights });
    expect([named(plan, /^ceiling/), plan.lamps]).toEqual([[], []]);
  });

  it("take the floor that was chosen for their name", () => {
    const rooms = [room, { ...room, id: "S0-1", name: "constructor" }];
    const marble = { name: "Μάρμαρο", baseColor: "#eeeeee", roughness: 0.3, metalness: 0, patternScale: 1 };
    const scene = sceneOf(bimOf({ spaces: rooms }), {
      spaceFloorOverrides: { Σαλόνι: { ...marble, pattern: "none" } },
    });
    const materials = named(scene, /^floor-/).map((floor) => ((floor as Mesh).material as { name: string }).name);
    expect(materials).toEqual(["Μάρμαρο", "Δρύινο παρκέ"]);
  });
});

describe("the ground", () => {
  const pool = {
    id: "P",
    storey: 0,
    kind: "pool" as const,
    polygon: points("15 1, 19.5 2.5, 18 7, 13.5 5.5"),
    elevation: 0,
    height: 1.5,
  };
  const context = { ground: true, trees: true };
  /** Names of the ground that a drop meets, from above. */
  const below = (scene: BuiltScene, x: number, y: number) =>
    new Raycaster(new Vector3(x, 50, -y), new Vector3(0, -1, 0))
      .intersectObject(scene.root)
      .map((hit) => `${hit.object.name} ${hit.point.y.toFixed(2)}`);

  it.each([
    ["a lawn", undefined, "ground -0.02"],
    ["a terrain", terrain(() => 0), "terrain -0.01"],
  ])("of %s is open where a pool lies, and nowhere else", (_, site, surface) => {
    const scene = sceneOf(bimOf({ siteElements: [pool], site }), { context: { ...context, trees: false } });
    expect(below(scene, 16.5, 4)).not.toContain(surface);
    for (const [x, y] of points("13.1 1.2, 13.5 2.1, 19.7 6.8, 13.4 7.2, 30.1 30.2")) {
      expect(below(scene, x, y), `${x} ${y}`).toEqual([surface]);
    }
  });

  it.each([
    ["a lawn", undefined],
    ["a terrain", terrain(() => 0)],
  ])("of %s leaves out the house over its cellar, or it would lie in the stairwell", (_, site) => {
    const storeys = [-3, 0].map((elevation, index) => ({ index, name: "", elevation, height: 3 }));
    const floor = { id: "SL1", storey: 1, kind: "floor" as const, thickness: 0.2, elevation: 0 };
    const well = points("14 3, 14 5, 16 5, 16 3");
    const slabs = [{ ...floor, polygon: [points("12 1, 19 1, 19 7, 12 7"), well] }];
    const scene = sceneOf(bimOf({ storeys, slabs, site }), { context: { ...context, trees: false } });
    expect(below(scene, 15, 4)).toEqual([]);
    expect(below(scene, 11.9, 4)).toHaveLength(1);
  });

  it("goes on beyond the survey without a step", () => {
    const scene = sceneOf(bimOf({ site: terrain((_, y) => y / 10) }), { context });
    expect(below(scene, 45.9, 20.1)).toEqual(["terrain 2.00"]);
    expect(below(scene, 46.1, 20.1)).toEqual(["ground 2.00"]);
    expect(below(scene, 75.9, 20.1)).toEqual(["ground 2.00"]);
  });

  it("takes the shadows of all its trees", () => {
    const scene = sceneOf(bimOf({ bbox: { minX: 0, minY: 0, maxX: 20, maxY: 8 } }), { context });
    const { right } = scene.sun.shadow.camera;
    const trees = named(scene, /^trees:/).map(({ position: { x, y } }) => Math.hypot(x - 10, y - 4));
    expect(Math.max(...trees)).toBeGreaterThan(1.4 * scene.radius);
    expect(Math.max(...trees)).toBeLessThan(right - 2);
  });

  it("is left to an imported model that brings its own", () => {
    const mesh = {
      id: "M",
      ifcType: "site",
      storey: 0,
      triangles: 1,
      positions: encodeF32([0, 0, 0, 9, 0, 0, 0, 9, 0]),
      indices: encodeU32([0, 1, 2]),
    };
    const names = (name: string) =>
      sceneOf(bimOf({ imported: [{ ...mesh, name }] }), { context }).root.children.map((part) => part.name);
    expect(names("Terrain 1")).toEqual(["imported:site:Terrain 1"]);
    expect(names("Fountain")).toContain("ground");
  });
});

it("gives imported faces normals of their own, and metres to the patterns of the scene", () => {
  const mesh = {
    id: "M",
    name: "Slab",
    ifcType: "IFCSLAB",
    storey: 0,
    triangles: 2,
    positions: encodeF32([0, 0, 3, 2, 0, 3, 2, 1, 3, 0, 0, 0]),
    indices: encodeU32([0, 1, 2, 0, 3, 1]),
  };
  const imported = [mesh, { ...mesh, materialSlot: "floor" }, { ...mesh, positions: "" }, mesh];
  const [plain, floor, alike, ...others] = named(sceneOf(bimOf({ imported })), "imported:IFCSLAB:Slab") as Mesh[];
  expect(others).toEqual([]);
  expect(alike.material).toBe(plain.material);
  const normals = plain.geometry.getAttribute("normal");
  expect([0, 3].map((corner) => [normals.getY(corner), normals.getZ(corner)])).toEqual([
    [0, 1],
    [-1, 0],
  ]);
  expect([...floor.geometry.getAttribute("uv").array]).toEqual([0, 0, 2, 0, 2, 1, 0, 3, 0, 0, 2, 3]);
});

describe("the material under a click", () => {
  const slab = { id: "SL", storey: 1, thickness: 0.2, elevation: 3, polygon: [points("0 0, 4 0, 4 3, 0 3")] };
  const house = bimOf({
    walls: [wallOf("0 0, 4 0", { isExterior: true })],
    spaces: [{ ...room, withoutCeiling: true }],
    slabs: [{ ...slab, kind: "roof" }],
    roof: buildRoof(slab.polygon[0], "flat", 3, 0, 0),
  });
  const clay = { materials: { roof: { name: "Βυζαντινό κεραμίδι", baseColor: "#a2553a", pattern: "tiles" as const } } };
  it.each<[string, from: Point3, to: Point3, patch: ScenePatch, slot: string]>([
    ["is the plaster outside", [2, -5, 1.5], [2, 0, 1.5], {}, "exteriorWall"],
    ["is that of the room inside", [2, 1.5, 1.5], [2, 0, 1.5], {}, "interiorWall"],
    ["is no clay on a flat roof that nobody has dressed", [2, 1, 9], [2, 1.5, 3], {}, "slabEdge"],
    ["nor that of a style", [2, 1, 9], [2, 1.5, 3], { ...clay, presetId: "neoclassical" }, "slabEdge"],
    ["is what the user has chosen for the roof", [2, 1, 9], [2, 1.5, 3], clay, "roof"],
  ])("%s", (_, from, to, patch, slot) => {
    const camera = new PerspectiveCamera(50);
    camera.position.copy(toV3(from));
    camera.lookAt(toV3(to));
    expect(firstHit(sceneOf(house, patch), camera, 0, 0)?.slot).toBe(slot);
  });
});

it("stands people, planters and a car before the entrance", () => {
  const door = { id: "O", kind: "door" as const, wallId: "W", offset: 4, width: 1, sill: 0, height: 2.1 };
  const scene = sceneOf(
    bimOf({
      walls: [wallOf("0 0, 10 0", { id: "W", isExterior: true })],
      openings: [{ ...door, center: [4.5, 0], sourceIds: [] }],
    }),
    { context: { people: 7, car: true, planters: true, ground: false } },
  );
  const places = named(scene, /^prop:/).map(({ position: { x, y } }) => [x, y].map((value) => round(value, 1)));
  expect(places).toEqual([
    [4.5, -2.2],
    [3.6, -3],
    [7, -5.5],
    [1.5, -9],
  ]);
});

it("receives them at the front door, not at the garage's or a balcony's, and keeps them out of the pool", () => {
  const doorAt = (offset: number, width: number, id: string) => ({ ...openingOf("door", width, 2.1, id), offset });
  const openings = [doorAt(1, 1, "O0"), doorAt(5, 1, "O1"), doorAt(9, 1, "O2")].map((door) => ({
    ...door,
    wallId: "W",
  }));
  const outside = { storey: 0, elevation: 0 };
  const scene = sceneOf(
    bimOf({
      walls: [wallOf("0 0, 12 0", { id: "W", isExterior: true })],
      openings,
      spaces: [spaceOf("ΓΚΑΡΑΖ", "0 0, 4 0, 4 5, 0 5"), spaceOf("ΧΩΛ", "4 0, 12 0, 12 5, 4 5")],
      slabs: [{ ...outside, id: "BL0", kind: "balcony", thickness: 0.2, polygon: [points("4 -1, 7 -1, 7 0, 4 0")] }],
      siteElements: [
        { ...outside, id: "PL0", kind: "pool", polygon: points("9.1 -4, 20 -4, 20 -2, 9.1 -2"), height: 1 },
      ],
    }),
    { context: { people: 2, ground: false } },
  );
  const people = named(scene, "prop:person").map(boundsOf);
  expect(people.map(([minX, , minZ, maxX, , maxZ]) => [round((minX + maxX) / 2, 1), minZ, maxZ])).toEqual([
    [9.5, 0, 1.75],
    [8.6, 0, 1.65],
  ]);
});

it("stands them in the yard of a house with a wing, not in its rooms", () => {
  const door = { ...openingOf("door", 1, 2.1), offset: 1, center: [5.5, 4] as [number, number] };
  const scene = sceneOf(
    bimOf({
      walls: [wallOf("4.5 4, 10 4", { id: door.wallId, isExterior: true })],
      openings: [door],
      spaces: [spaceOf("Σαλόνι", "0 0, 10 0, 10 4, 0 4"), spaceOf("Υπνοδωμάτιο", "0 4, 4.5 4, 4.5 14, 0 14")],
      slabs: [
        {
          ...{ id: "SL0", storey: 0, kind: "floor", thickness: 0.2, elevation: 0 },
          polygon: [points("0 0, 10 0, 10 4, 4.5 4, 4.5 14, 0 14")],
        },
      ],
    }),
    { context: { people: 3, car: true, ground: false } },
  );
  const places = named(scene, /^prop:/).map(({ position: { x, y } }) => [x, y]);
  expect(places).toHaveLength(4);
  expect(places.filter(([x, y]) => y < 4 || x < 4.5)).toEqual([]);
});

it("parks the car beside the trees, not under one", () => {
  const house = bimOf({
    bbox: { minX: 0, minY: 0, maxX: 5, maxY: 5 },
    bbox3: { min: [0, 0, 0], max: [5, 5, 3] },
  });
  const scene = sceneOf(house, { context: { car: true, trees: true, ground: true } });
  const [car] = named(scene, "prop:car").map(({ position }) => position);
  const trees = named(scene, /^trees:auto/).map(({ position }) => position);
  // Half its length, and the crown's radius.
  expect(Math.min(...trees.map(({ x, y }) => Math.hypot(x - car.x, y - car.y)))).toBeGreaterThan(2.2 + 1.4);
});

it("builds what the surroundings sheet tells, but not what the survey drew already", () => {
  const item = { text: "", source: "user" as const };
  const items = [
    { ...item, kind: "trees" as const, dir: "N" as const, height: 12 },
    { ...item, kind: "fence" as const, dir: "W" as const, height: 0.2 },
    { ...item, kind: "road" as const, dir: "S" as const, distance: 20 },
    { ...item, kind: "trees" as const, dir: "E" as const, source: "survey" as const },
  ];
  const surroundings = { neighbourhood: "", items, locked: false, source: "user" as const };
  const scene = sceneOf(bimOf(), {}, { surroundings });
  expect(new Set(scene.root.children.map((part) => part.name))).toEqual(new Set(["trees:0", "fence:1", "road:2"]));
  // Held at 9 m: the crown's centre stands at 55 % of it.
  expect(named(scene, "trees:0")[1].position.z).toBeCloseTo(4.95);
  expect(boundsOf(named(scene, "fence:1")[0])).toEqual([-10.1, -5, 0, -9.9, 15, 0.6]);
  expect(boundsOf(named(scene, "road:2")[0])).toEqual([-25, -18, 0.03, 35, -12, 0.03]);
});

describe("daylight", () => {
  it.each([
    [-1, 0],
    [0, 0.35],
    [90, 1],
  ])("of a sun at %d° has %d of its strength", (elevationDeg, share) => {
    const scene = sceneOf(bimOf(), { sun: { elevationDeg, intensity: 4 } });
    expect(scene.sun.intensity / 4).toBeCloseTo(share, 3);
  });

  it("is that of a house, though the setup was made for a plan", () => {
    const [house, left] = [{}, { plan3d: { cut: "dark" as const } }].map((patch) => sceneOf(bimOf(), patch).scene);
    expect(left.children).toHaveLength(house.children.length);
    expect(left.environmentIntensity).toBe(house.environmentIntensity);
  });

  it("shares its sky between scenes, and lets it go with the last one", () => {
    const gone: string[] = [];
    const under = (azimuthDeg: number, name: string) => {
      const scene = sceneOf(bimOf(), { sun: { azimuthDeg, elevationDeg: 40 } });
      scene.envTexture.addEventListener("dispose", () => gone.push(name));
      return scene;
    };
    const morning = under(90, "morning");
    const again = under(90, "morning again");
    expect(again.envTexture).toBe(morning.envTexture);
    const evening = under(270, "evening");
    again.dispose();
    expect(gone).toEqual([]);
    morning.dispose();
    expect(gone).toEqual(["morning", "morning again"]);
    // The next scene may want it.
    evening.dispose();
    expect(gone).toHaveLength(2);
  });
});

it("releases every geometry and material that it made", () => {
  const bim = buildBimFromPlans([drawnHouse()], params);
  const bed = { id: "F", storey: 0, name: "", kind: "bed", rotation: 0, elevation: 0, height: 0.5 };
  const furniture = [{ ...bed, bbox: { minX: 9, minY: 5, maxX: 11, maxY: 6.6 } }];
  const scene = sceneOf(
    { ...bim, furniture },
    { furnitureVolumes: false, night: true, context: { ground: true, trees: true } },
  );
  const held = new Set<BufferGeometry | Material>();
  scene.root.traverse((part) => {
    if (part instanceof Mesh) for (const one of [part.geometry, part.material].flat()) held.add(one);
  });
  expect(held.size).toBeGreaterThan(100);
  for (const one of held) one.addEventListener("dispose", () => held.delete(one));
  scene.dispose();
  expect([...held]).toEqual([]);
});

it("stands on land that is no part of the building, with a hole for each pool", () => {
  const pool = {
    id: "P",
    storey: 0,
    kind: "pool",
    polygon: points("20 0, 24 0, 24 3, 20 3"),
    elevation: 0,
    height: 1.5,
  };
  const { scene, root } = sceneOf(bimOf({ siteElements: [pool as SiteElement] }));
  scene.updateMatrixWorld();
  const below = (x: number, y: number) => {
    const ray = new Raycaster(new Vector3(x, 50, -y), new Vector3(0, -1, 0));
    ray.layers.set(LAND_LAYER);
    return [ray.intersectObject(scene).map(({ point }) => round(point.y, 3)), ray.intersectObject(root).length];
  };
  expect(below(10, 10)).toEqual([[-0.02], 0]);
  expect(below(22, 1.5)).toEqual([[], 0]);
});

it("is grass beside a floor and in a court, and not under the floor", () => {
  const floor = { storey: 0, kind: "floor" as const, thickness: 0.2, elevation: 0 };
  const wings = ["0 0, 12 0, 12 3, 0 3", "0 3, 3 3, 3 9, 0 9", "9 3, 12 3, 12 9, 9 9", "0 9, 12 9, 12 12, 0 12"];
  const seen = [wings.slice(0, 1), wings].map((rings) => {
    const slabs = rings.map((ring, i) => ({ ...floor, id: `SL${i}`, polygon: [points(ring)] }));
    const { scene } = sceneOf(bimOf({ slabs }));
    scene.updateMatrixWorld();
    const places = points("6 1.5, 6 -1, 6 6");
    return places.map(([x, y]) => {
      const ray = new Raycaster(new Vector3(x, 50, -y), new Vector3(0, -1, 0));
      ray.layers.set(LAND_LAYER);
      return ray.intersectObject(scene).length > 0;
    });
  });
  expect(seen).toEqual([
    [false, true, true],
    [true, true, true],
  ]);
});

it("is earth before the windows of a cellar, and nothing before those over it", () => {
  const storeys = [-3, 0].map((elevation, index) => ({ index, name: "", elevation, height: 3 }));
  const slabs = storeys.map(({ index, elevation }) => {
    const polygon = [points("0 0, 10 0, 10 8, 0 8")];
    return { id: `SL${index}`, storey: index, kind: "floor" as const, thickness: 0.2, elevation, polygon };
  });
  const { scene } = sceneOf(bimOf({ storeys, slabs }));
  scene.updateMatrixWorld();
  const before = [-1.5, 1.5].map((z) => {
    const ray = new Raycaster(toV3([5, 4, z]), new Vector3(1, 0, 0), 0, 20);
    ray.layers.set(LAND_LAYER);
    return ray.intersectObject(scene)[0]?.distance;
  });
  expect(before).toEqual([expect.closeTo(5.02, 3), undefined]);
});

it("never lies over a surveyed site, wherever the house stands on it", () => {
  const site = terrain((x) => -x / 10);
  const survey = { ...site, terrain: { ...site.terrain!, minX: -240, cellSize: 3 } };
  const { scene } = sceneOf(bimOf({ site: survey }), { context: { ground: true, trees: false } });
  scene.updateMatrixWorld();
  const ray = new Raycaster(new Vector3(2, 50, -2), new Vector3(0, -1, 0));
  ray.layers.set(LAND_LAYER);
  expect(ray.intersectObject(scene)).toEqual([]);
});

it("shows the rooms of a cut plan as bright from above as from within", () => {
  const above = new Vector3(2, 20, -2);
  const share = [undefined, { wallHeight: 1.2 }].map((plan3d) => {
    const scene = sceneOf(bimOf({ spaces: [room], plan3d }));
    prepareForRealtime(scene, above);
    return scene.daylightInside.share.value;
  });
  expect(share).toEqual([expect.closeTo(0.3), 1]);
});

it("shows realtime renderers the nearest lamps and blended glass, and path tracers everything", () => {
  const spaces = Array.from({ length: 40 }, (_, i) => ({
    ...room,
    id: `S0-${i}`,
    polygon: room.polygon.map(([x, y]) => [x + 5 * i, y] as [number, number]),
    centroid: [2 + 5 * i, 1.5] as [number, number],
  }));
  const pane = { id: "M", name: "Pane", ifcType: "IFCPLATE", storey: 0, triangles: 1, materialSlot: "glass" };
  const triangle = { positions: encodeF32([0, 0, 0, 1, 0, 0, 0, 0, 1]), indices: encodeU32([0, 1, 2]) };
  const blue = { baseColor: "#0080bf", opacity: 0.1, materialSlot: undefined };
  const box = importedOf("Pane", boxes(0, 1, ["0 0, 1 0.02"]));
  const imported = [
    ...[pane, { ...pane, ...blue }].map((mesh) => ({ ...mesh, ...triangle })),
    { ...box, ...blue, baseColor: "#0080c0" },
    { ...pane, ...triangle, ...blue, opacity: 0.5 },
  ];
  const scene = sceneOf(bimOf({ spaces, imported }));
  const [glass, ofFile, solid, halfClear] = scene.glass.map(({ material }) => material);

  prepareForRealtime(scene, new Vector3(197, 2.5, 5));
  expect(scene.lamps.map((lamp) => lamp.visible).indexOf(true)).toBe(16);
  // By day one hardly sees into a room, but well out of it.
  expect([glass.transmission, glass.opacity]).toEqual([0, expect.closeTo(0.9)]);
  expect(scene.lampsInDoorways.value).toBe(0);
  prepareForRealtime(scene, new Vector3(2, 1.5, -1.5));
  expect([glass.transmission, glass.opacity]).toEqual([0, expect.closeTo(0.1)]);
  expect(scene.lampsInDoorways.value).toBe(1);
  prepareForTracing(scene);
  expect(scene.lamps.every((lamp) => lamp.visible)).toBe(true);
  expect([glass.transmission, glass.opacity]).toEqual([0.9, 1]);
  // As clear as the file says, and hardly blue.
  expect([ofFile.transmission, ofFile.color.r, ofFile.roughness]).toEqual([0.9, expect.closeTo(0.9), glass.roughness]);
  // One looks through both faces of a box.
  expect(solid.transmission ** 2).toBeCloseTo(0.9);
  expect(halfClear.transmission).toBeGreaterThan(0.8);
});

it("cuts the columns and stairs of a plan like its walls, and shows the treads of what it cuts off", () => {
  const step = (x: number, height: number) => ({
    ...{ polygon: points(`${x} 2, ${x + 0.3} 2, ${x + 0.3} 3, ${x} 3`), elevation: 0, height },
  });
  const stair = { storey: 0, polygon: [], direction: [1, 0] as Point, totalRise: 3, riser: 0.18, tread: 0.3, width: 1 };
  const plan = sceneOf(
    bimOf({
      plan3d: { wallHeight: 1.1 },
      walls: [wallOf("0 0, 5 0", { thickness: 0.25, height: 1.1 })],
      columns: [
        { id: "C0", storey: 0, polygon: points("1 -0.1, 1.4 -0.1, 1.4 0.4, 1 0.4"), elevation: 0, height: 1.1 },
      ],
      stairs: [{ ...stair, id: "ST0", steps: [step(1, 0.18), step(1.3, 1.1)], sourceIds: [] }],
    }),
    { materials: { floor: { name: "Παρκέ" } } },
  );
  expect(seenFromAbove(plan, [1.2, 0])).toEqual(["Τομή τοίχου", 1.1]);
  expect(seenFromAbove(plan, [1.2, 0.3])).toEqual(["Τομή τοίχου", 1.098]);
  expect(seenFromAbove(plan, [1.15, 2.5])).toEqual(["Παρκέ", 0.18]);
  expect(seenFromAbove(plan, [1.45, 2.5])).toEqual(["Παρκέ", 1.094]);
  expect(seenFromAbove(plan, [1.305, 2.5])).toEqual(["Τομή τοίχου", 1.088]);
});

it("stands the columns under a house and pergolas on surveyed ground, and the columns of rooms on their floor", () => {
  const column = { storey: 0, elevation: 0, height: 2.8 };
  const bim = bimOf({
    site: terrain(() => -0.15),
    slabs: [
      { id: "SL0", storey: 0, polygon: [points("4 0, 8 0, 8 4, 4 4")], thickness: 0.3, elevation: 0, kind: "floor" },
    ],
    columns: [
      { ...column, id: "C0-0", polygon: points("0 0, 0.4 0, 0.4 0.4, 0 0.4") },
      { ...column, id: "C0-1", polygon: points("5 1, 5.4 1, 5.4 1.4, 5 1.4") },
    ],
    siteElements: [{ ...column, id: "PG0-0", kind: "pergola", polygon: points("0 5, 3 5, 3 8, 0 8") }],
  });
  const feet = named(sceneOf(bim), /^(column|site):/).map((part) => [part.name, boundsOf(part)[2]]);
  expect(Object.fromEntries(feet)).toEqual({ "column:C0-0": -0.15, "column:C0-1": 0, "site:PG0-0": -0.15 });
});

it("lays the parquet of the house on its own stair, not on the steps before the door", () => {
  const stairAt = (id: string, y: number) => ({
    ...{ id, storey: 0, polygon: [], direction: [1, 0] as Point, totalRise: 3, riser: 0.18, tread: 0.3, width: 1 },
    steps: [{ polygon: points(`1 ${y}, 2 ${y}, 2 ${y + 1}, 1 ${y + 1}`), elevation: 0, height: 0.18 }],
    sourceIds: [],
  });
  const polygon = [points("0 0, 5 0, 5 5, 0 5")];
  const house = sceneOf(
    bimOf({
      slabs: [{ id: "SL0", storey: 0, polygon, thickness: 0.3, elevation: 0, kind: "floor" }],
      stairs: [stairAt("ST0", 2), stairAt("ST1", -1)],
    }),
    { materials: { floor: { name: "Παρκέ" }, slabEdge: { name: "Σκυρόδεμα" } } },
  );
  expect([2.5, -0.5].map((y) => seenFromAbove(house, [1.5, y])[0])).toEqual(["Παρκέ", "Σκυρόδεμα"]);
});

it("leaves the pool out of the paving that is drawn under it", () => {
  const element = { storey: 0, elevation: 0 };
  const garden = sceneOf(
    bimOf({
      siteElements: [
        { ...element, id: "PV0", kind: "paving", polygon: points("0 0, 10 0, 10 8, 0 8"), height: 0.03 },
        { ...element, id: "PL0", kind: "pool", polygon: points("3 2, 7 2, 7 6, 3 6"), height: 1.5 },
        { ...element, id: "PL1", kind: "pool", polygon: points("9 2, 12 2, 12 6, 9 6"), height: 1.5 },
      ],
    }),
  );
  const seen = [1, 5, 9.5].map((x) => seenFromAbove(garden, [x, 4])[0]);
  expect(seen).toEqual(["Πλακόστρωση", "Νερό", "Νερό"]);
});

it("lights the sides of a stairwell as the rooms that see them", () => {
  const floor = { storey: 1, elevation: 3, thickness: 0.2, kind: "floor" as const };
  const well = points("2 2, 3 2, 3 4, 2 4");
  const { scene } = sceneOf(bimOf({ slabs: [{ ...floor, id: "SL1", polygon: [points("0 0, 6 0, 6 5, 0 5"), well] }] }));
  const placesSeen = [toV3([2.5, 3, 2.9]), toV3([9, 3, 2.9])].map((from) => {
    const [hit] = new Raycaster(from, new Vector3(-1, 0, 0)).intersectObject(scene);
    return placeOf(((hit.object as Mesh).material as Material[])[hit.face!.materialIndex]);
  });
  expect(placesSeen).toEqual(["indoors", "outdoors"]);
});

it("hands its leaves to path tracers without the shade that these find themselves, and has it back afterwards", () => {
  const built = sceneOf(bimOf(), { context: { ground: true, trees: true } });
  const shaded = () => {
    const leaves: boolean[] = [];
    built.root.traverse((part) => {
      if (part instanceof Mesh && part.geometry.hasAttribute("color")) leaves.push(part.material.vertexColors);
    });
    return leaves;
  };
  expect(new Set(shaded())).toEqual(new Set([true]));
  expect(dressedForTracing(built, 0.5, new Vector3(0, 2, 30), () => new Set(shaded()), [])).toEqual(new Set([false]));
  expect(new Set(shaded())).toEqual(new Set([true]));
});

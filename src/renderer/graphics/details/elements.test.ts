import { Box3, Group, type Object3D } from "three";
import { expect, it, vi } from "vitest";
import { bimOf, openingOf, spaceOf, wallOf } from "../../../shared/bim/fixtures/bimOf";
import type { BimModel, Point3, Roof, SiteElement } from "../../../shared/bim/model";
import { defaultParams } from "../../../shared/bim/params";
import { buildRoof } from "../../../shared/bim/roof/buildRoof";
import { points } from "../../../shared/fixtures/points";
import { round } from "../../../shared/geometry/vector";
import { defaultSceneSetup } from "../../../shared/scene/defaultSetup";
import type { SceneSetup } from "../../../shared/scene/setup";
import { materialPool } from "../kit/materialPool";
import type { SceneBuild } from "../kit/types";
import { addBaseboards } from "./baseboards";
import { addElements } from "./elements";
import { addRoofAndFacadeDetails } from "./facade";
import { detailSettings } from "./settings";

// They are painted on canvases, which tests have none of.
vi.mock("../materials/patternTextures", () => ({
  textures: () => ({ map: null, roughnessMap: null, normalMap: null }),
}));

const params = defaultParams();

/** What a builder adds for a model, as [min x, y, z, max x, y, z] by name. */
function added(builder: (build: SceneBuild) => void, bim: BimModel, changes: Partial<SceneSetup> = {}) {
  const root = new Group();
  const setup = { ...defaultSceneSetup(bim, params), ...changes };
  builder({ bim, setup, params, pool: materialPool(), root, geometries: [] });
  return (name: string): number[][] => {
    const found: Object3D[] = [];
    root.traverse((part) => {
      if (part.name === name) found.push(part);
    });
    return found.map((part) => {
      const { min, max } = new Box3().setFromObject(part, true);
      return [...min, ...max].map((value) => round(value, 3));
    });
  };
}

it("lays the user's changes over the style of the details", () => {
  const settings = detailSettings({ presetId: "cycladic", detail: { shutters: "none" } });
  expect(settings).toMatchObject({ shutters: "none", reveal: 0.18, gutters: false, baseboards: true });
  expect(detailSettings({ presetId: "constructor" })).toMatchObject({ reveal: 0.12, gutters: true });
});

it("runs baseboards round rooms, with gaps at the doors of their own storey", () => {
  const door = (id: string, wallId: string, x: number) => ({
    ...openingOf("door", 0.9, 2.1, id),
    wallId,
    offset: x - 0.45,
    // The middle of its swing.
    center: points(`${x} 0.45`)[0],
  });
  const bim = bimOf({
    spaces: [spaceOf("Σαλόνι", "0 0, 4 0, 4 3, 0 3")],
    walls: [wallOf("0 0, 4 0", { id: "W0" }), wallOf("0 0, 4 0", { id: "W1", storey: 1 })],
    openings: [door("D0", "W0", 2), door("D1", "W0", 2.3), door("D2", "W1", 0.6)],
  });
  const alongSouth = (detail = {}) =>
    added(addBaseboards, bim, { detail })("baseboard:S0-0")
      .filter(([, , , , maxY]) => maxY < 0.1)
      .map(([minX, , , maxX]) => [minX, maxX]);
  expect(alongSouth()).toEqual([
    [0, 1.5],
    [2.8, 4],
  ]);
  expect(alongSouth({ level: "basic" })).toEqual([]);
  // Where another room begins is no wall.
  bim.spaces.push(spaceOf("Κουζίνα", "0 0, 0 -3, 1 -3, 1 0", { id: "S0-1" }));
  expect(alongSouth()[0]).toEqual([1, 1.5]);
});

const kitchen = {
  id: "K",
  storey: 0,
  kind: "kitchen" as const,
  polygon: points("0 0.1, 4 0.1, 4 0.7, 0 0.7"),
  elevation: 0,
  height: 0.9,
};

it.each<[string, Partial<BimModel>, number[][]]>([
  ["over the whole counter", {}, [[0, 4]]],
  [
    "beside a window",
    { openings: [{ ...openingOf("window", 1, 1.3), offset: 1 }] },
    [
      [0, 1],
      [2, 4],
    ],
  ],
  ["over a low window", { openings: [{ ...openingOf("window", 1, 0.5), offset: 1 }] }, [[0, 4]]],
  [
    "no farther than the counter, where the wall goes on to a window",
    { walls: [wallOf("0 0, 9 0")], openings: [{ ...openingOf("window", 1, 1.3), offset: 6 }] },
    [[0, 4]],
  ],
  ["nowhere away from walls", { walls: [wallOf("0 -1, 4 -1")] }, []],
  ["nowhere at a garden wall", { walls: [wallOf("0 0, 4 0", { kind: "fence" })] }, []],
  ["nowhere in a plan that is cut below them", { plan3d: { wallHeight: 1.2 } }, []],
])("hangs upper cabinets %s", (_, parts, stretches) => {
  const find = added(addElements, bimOf({ walls: [wallOf("0 0, 4 0")], casework: [kitchen], ...parts }));
  expect(find("casework:K:upper").map(([minX, , , maxX]) => [minX, maxX])).toEqual(stretches);
  expect([find("casework:K:plinth")[0][2], find("casework:K:worktop")[0][5]]).toEqual([0.001, 0.9]);
});

const onRoof = (kind: SiteElement["kind"]): SiteElement => ({
  id: "E",
  storey: 0,
  kind,
  polygon: points("2 2, 3 2, 3 3, 2 3"),
  elevation: 0,
  height: 0.8,
});

const roof = (parts: Partial<Roof>): Roof => ({
  id: "R",
  type: "gable",
  footprint: points("0 0, 8 0, 8 6, 0 6"),
  elevation: 3.2,
  pitchDeg: 25,
  overhang: 0.5,
  ridgeHeight: 3,
  faces: [],
  ...parts,
});

it("takes chimneys through the roof, and sets skylights on its slab", () => {
  const chimney = added(addElements, bimOf({ roof: roof({}), siteElements: [onRoof("chimney")] }));
  expect(chimney("site:E")).toEqual([[2, 2, 0, 3, 3, 5.8]]);

  const slab = {
    id: "SL",
    storey: 1,
    kind: "roof" as const,
    polygon: [roof({}).footprint],
    thickness: 0.2,
    elevation: 3,
  };
  const flat = { roof: roof({ type: "flat", ridgeHeight: 0 }), slabs: [slab], siteElements: [onRoof("skylight")] };
  expect(added(addElements, bimOf(flat))("site:E:curb")[0][2]).toBe(3);

  // A slope of 1:1 that begins at the front.
  const faces = [
    [
      [0, 0, 3],
      [8, 0, 3],
      [8, 6, 9],
      [0, 6, 9],
    ] satisfies Point3[],
  ];
  const [[, , foot, , , top]] = added(
    addElements,
    bimOf({ roof: roof({ faces }), siteElements: [onRoof("skylight")] }),
  )("site:E:curb");
  expect([foot, top]).toEqual([expect.closeTo(3 + 1.92), expect.closeTo(3 + 3.08 + 0.25)]);

  // The same under a ridge that crosses its place.
  const lower = faces.map((face) => face.map(([x, y, z]): Point3 => [x, (y * 2.8) / 6, z]));
  const below = bimOf({ roof: roof({ faces: lower }), siteElements: [onRoof("skylight")] });
  expect(added(addElements, below)("site:E:frame")[0][4]).toBeCloseTo(2.8 - 0.15);
});

it("digs pools down from the ground, and plants what is wide enough", () => {
  const find = added(addElements, bimOf({ siteElements: [onRoof("pool")] }));
  expect(find("site:E:walls")).toEqual([[2, 2, -0.8, 3, 3, 0]]);
  expect(find("site:E:water")[0][5]).toBe(-0.14);

  const planter = added(addElements, bimOf({ siteElements: [onRoof("planter")] }));
  expect(planter("site:E:soil")).toEqual([[2.08, 2.08, 0, 2.92, 2.92, 0.72]]);
});

it("gives pitched roofs gutters, and classical facades a cornice", () => {
  const walls = [wallOf("0 0, 8 0", { isExterior: true })];
  const bim = bimOf({ roof: roof({}), walls, openings: [{ ...openingOf("door", 1, 2.1), offset: 2 }] });
  const shown = (changes: Partial<SceneSetup>, model = bim) => {
    const find = added(addRoofAndFacadeDetails, model, changes);
    return ["gutter", "downpipe", "cornice", "plinth"].map((name) => find(name).length);
  };
  expect(shown({})).toEqual([4, 2, 0, 0]);
  // The door interrupts the plinth.
  expect(shown({ presetId: "neoclassical" })).toEqual([4, 2, 1, 2]);
  expect(shown({ presetId: "neoclassical", detail: { level: "basic" } })).toEqual([0, 0, 0, 0]);
  expect(shown({}, { ...bim, roof: roof({ type: "flat" }) })).toEqual([0, 0, 0, 0]);
  // No water runs to the gables.
  const gabled = buildRoof(points("0 0, 8 0, 8 6, 0 6"), "gable", 3, 25, 0.5);
  expect(shown({}, { ...bim, roof: gabled })).toEqual([2, 2, 0, 0]);
  // The slope passes through the upper edge of the slab: a cornice that rises so high would come out of the tiles.
  const [band] = added(
    addRoofAndFacadeDetails,
    { ...bim, roof: roof({ elevation: 2.77 }) },
    { presetId: "neoclassical" },
  )("cornice");
  expect(band[5]).toBeLessThan(walls[0].height + params.slabThickness);
});

it("builds a beam once, however many lines it is drawn with, and none within a wall", () => {
  const beam = (id: string, line: string) => {
    const [start, end] = points(line);
    return { id, storey: 0, start, end, width: 0.25, depth: 0.5, elevation: 3 };
  };
  const beams = [beam("B0", "0 0.05, 6 0.05"), beam("B1", "0 4, 6 4"), beam("B2", "6 4.1, 0 4.1")];
  const find = added(addElements, bimOf({ walls: [wallOf("0 0, 3 0"), wallOf("3 0, 6 0", { id: "W1" })], beams }));
  expect(beams.map(({ id }) => find(`beam:${id}`))).toEqual([[], [[0, 3.875, 2.499, 6, 4.125, 2.999]], []]);
});

import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";
import type { BimModel, ImportedMesh } from "../../shared/bim/model";
import { decodeF32, decodeU32 } from "../../shared/geometry/meshEncoding";
import { polygonArea } from "../../shared/geometry/polygon";
import { ownVolume } from "../../shared/geometry/triMesh";
import type { Point } from "../../shared/geometry/vector";
import type { Point3 } from "../../shared/geometry/vector3";
import { IfcWriter } from "../../shared/ifc/fixtures/ifcWriter";
import { importIfc } from "../../shared/ifc/import/importIfc";
import { csgBoolean } from "./meshBooleans";

/** A corner of the Greek grid, above the sea. */
const GRID: Point3 = [476000.3, 4205000.7, 120];

const volumeOf = ({ positions, indices }: ImportedMesh) =>
  ownVolume({ positions: [...decodeF32(positions)], indices: [...decodeU32(indices)] });
const read = (ifc: IfcWriter) => importIfc(ifc.text(), "a.ifc", { storeyHeight: 3 }, { csg: csgBoolean });
const rectangle = (x: number, y: number, width: number, depth: number): Point[] => [
  [x, y],
  [x + width, y],
  [x + width, y + depth],
  [x, y + depth],
];

it("moves a building in the Greek grid near the origin, without crushing it", () => {
  const ifc = new IfcWriter();
  ifc.product("IFCWALL", ifc.placement(GRID), [ifc.box(5, 0.25, 3)], null);
  ifc.product("IFCBEAM", ifc.placement(GRID), [ifc.box(0.2, 0.3, 3)], null);
  const { bim, warnings } = read(ifc);
  expect(bim.walls).toMatchObject([{ start: [0.3, 0.825], end: [5.3, 0.825], thickness: 0.25, height: 3 }]);
  expect(volumeOf(bim.imported![0])).toBeCloseTo(0.18, 5);
  expect(warnings[1]).toContain("(-476000, -4205000) m");
});

it("leaves the house of a newer version where it was, whatever is built on its west", () => {
  const ifc = new IfcWriter();
  ifc.product("IFCWALL", ifc.placement(GRID), [ifc.box(5, 0.25, 3)], null);
  ifc.product("IFCWALL", ifc.placement([GRID[0] - 3, GRID[1], GRID[2]]), [ifc.box(2, 0.25, 3)], null);
  const { origin: last } = importIfc(ifc.text(), "", { storeyHeight: 3 }).bim.fileSays!;
  expect(last).toEqual([475997, 4205000, 0]);
  const { bim } = importIfc(ifc.text(), "", { storeyHeight: 3 }, { last: [476000, 4205000] });
  expect(bim.walls.map(({ start }) => start[0])).toEqual([0.3, -2.7]);
});

it("lays a newer version in other coordinates where the last one lay, by its rooms", () => {
  const version = (at: Point3, last?: BimModel) => {
    const ifc = new IfcWriter();
    const rooms = ["Hall", "Kitchen", "Bath"];
    for (const i of rooms.keys()) {
      ifc.product("IFCSPACE", ifc.placement(at), [ifc.prism(rectangle(4 * i, 0, 3.9, 5), 2.7)]);
    }
    ifc.product("IFCWALL", ifc.placement(at), [ifc.box(12, 0.25, 3)], null);
    ifc.storey("Ground", ifc.placement(at), []);
    const text = rooms.reduce((written, name) => written.replace("'IFCSPACE'", `'${name}'`), ifc.text());
    const known = { last: last?.fileSays?.origin, lastRooms: last?.spaces };
    return importIfc(text, "", { storeyHeight: 3 }, known).bim;
  };
  const [local, far] = [version([0, 0, 0]), version(GRID)];
  expect(version(GRID, local)).toMatchObject({ spaces: local.spaces, fileSays: { origin: GRID } });
  expect(version([0, 0, 0], far).spaces).toEqual(far.spaces);
});

it("leaves the ground floor at its height when a newer version has a cellar", () => {
  const version = (levels: number[], last?: Point3) => {
    const ifc = new IfcWriter();
    for (const level of levels) ifc.storey(`${level}`, ifc.placement([0, 0, level]), []);
    return importIfc(ifc.text(), "", { storeyHeight: 3 }, { last }).bim;
  };
  const { fileSays, storeys } = version([85, 88]);
  expect(storeys.map(({ elevation }) => elevation)).toEqual([0, 3]);
  expect(version([82, 85, 88], fileSays?.origin).storeys.map(({ elevation }) => elevation)).toEqual([-3, 0, 3]);
});

it("keeps the gable of a wall, with its flush windows cut out", () => {
  const ifc = new IfcWriter();
  const at = ifc.placement(GRID);
  const wall = ifc.product("IFCWALL", at, [ifc.cut(ifc.box(8, 0.25, 7), ifc.above([0, 0, 2], [-1, 0, 2]))], null);
  for (const x of [1, 3, 5]) ifc.opening(wall, at, [ifc.prism(rectangle(x, 0, 1, 0.25), 1.1, 0.9)]);
  const { bim } = read(ifc);
  expect([bim.walls.length, bim.openings.length]).toEqual([0, 0]);
  expect(volumeOf(bim.imported![0])).toBeCloseTo((8 * 4 - 3 * 1.1) * 0.25, 3);
});

it("keeps a wall straight that is drawn too high and cut level", () => {
  const ifc = new IfcWriter();
  const body = ifc.cut(ifc.box(5, 0.25, 6), ifc.above([0, 0, 2.8], [0, 0, 1]));
  ifc.product("IFCWALL", ifc.placement([0, 0, 0]), [body], null);
  expect(read(ifc).bim.walls).toMatchObject([{ height: 2.8 }]);
});

it("leaves a door on its floor in a wall that begins lower", () => {
  const ifc = new IfcWriter();
  const at = ifc.placement([0, 0, 0]);
  const wall = ifc.product("IFCWALL", at, [ifc.box(5, 0.25, 3.5, -0.5)], null);
  const opening = ifc.opening(wall, at, [ifc.prism(rectangle(1, 0, 0.9, 0.25), 2.1)]);
  ifc.relate("IFCRELFILLSELEMENT", opening, ifc.product("IFCDOOR", at, [ifc.box(0.9, 0.05, 2.1)]));
  expect(read(ifc).bim.openings).toMatchObject([{ kind: "door", sill: 0.5, height: 2.1 }]);
});

it("opens a floor for its stairs, and cuts a notch at its edge out of its mesh", () => {
  const ifc = new IfcWriter();
  const at = ifc.placement([0, 0, 0]);
  const slabs = [0, 3].map((z) => ifc.product("IFCSLAB", at, [ifc.box(10, 8, 0.2, z)], ".FLOOR."));
  ifc.opening(slabs[0], at, [ifc.prism(rectangle(2, 2, 3, 2), 0.4, -0.1)]);
  ifc.opening(slabs[1], at, [ifc.prism(rectangle(9, 2, 3, 2), 0.4, 2.9)]);
  const { bim } = read(ifc);
  expect(bim.slabs.map(({ polygon }) => polygon.map((ring) => Math.abs(polygonArea(ring))))).toEqual([[80, 6]]);
  expect(volumeOf(bim.imported![0])).toBeCloseTo(78 * 0.2, 3);
});

it("knows a pitched roof by its slope, and lets no ceiling float above it", () => {
  const ifc = new IfcWriter();
  const at = ifc.placement([0, 0, 0]);
  // It rises from 2 to 6 m.
  ifc.product("IFCSLAB", at, [ifc.cut(ifc.box(8, 6, 7), ifc.above([0, 0, 2], [-1, 0, 2]))], ".NOTDEFINED.");
  for (const height of [5, 2.2]) ifc.product("IFCSPACE", at, [ifc.prism(rectangle(2, 1, 5, 4), height)]);
  const { imported, spaces } = read(ifc).bim;
  expect(imported).toMatchObject([{ materialSlot: "roof" }]);
  expect(spaces.map(({ withoutCeiling }) => withoutCeiling)).toEqual([true, undefined]);
});

it("sees through the pane of a copied window, but not through its frame", () => {
  const ifc = new IfcWriter();
  const frame = ifc.paint(ifc.box(1, 0.1, 0.1), 0.8, 0.2, 0.2);
  const pane = ifc.paint(ifc.box(1, 0.02, 1, 0.1), 0.5, 0.5, 1, 0.75);
  const map = ifc.add("IFCREPRESENTATIONMAP", ifc.axes(), ifc.shape(frame, pane, ifc.box(1, 0.1, 0.1, 1.1)));
  ifc.product("IFCWINDOW", ifc.placement([5, 5, 1]), [ifc.copy(map)], null, null);
  const { imported } = read(ifc).bim;
  expect(imported).toMatchObject([
    { baseColor: "#cc3333", triangles: 24 },
    { baseColor: "#8080ff", opacity: 0.25, triangles: 12 },
  ]);
  expect(imported![0]).not.toHaveProperty("opacity");
});

const house = join(process.env.SAMPLE_MODELS ?? "", "IFC/AC14-FZK-Haus.ifc");

it.skipIf(!existsSync(house))("reads the house of a CAD program (skipped where SAMPLE_MODELS has none)", () => {
  const { bim } = importIfc(readFileSync(house, "latin1"), "haus.ifc", { storeyHeight: 3 }, { csg: csgBoolean });
  expect([bim.storeys.length, bim.walls.length, bim.stats.doors, bim.stats.windows]).toEqual([2, 9, 5, 9]);
  expect(bim.spaces.map(({ name }) => name)).toContain("Küche");
  // The upper floor with its stairwell.
  expect(bim.slabs.map(({ polygon }) => polygon.length)).toContain(2);
});

/*
 * Checks the IFC writer from end to end, mostly by reading its output again. The text of one whole
 * house is held against the schema and opened in other readers. Further tests write smaller houses
 * of their own and either import them to compare walls, storeys and quantities, or look up single
 * entities in the parsed text. One test depends on a sample file on disk and is skipped without
 * it.
 */
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { getEntityMetadata, IfcParser } from "@ifc-lite/parser";
import { expect, it, vi } from "vitest";
import { IFCGEOGRAPHICELEMENT, IFCSPACE } from "web-ifc";
import { bimOf, openingOf, spaceOf, wallOf } from "../../bim/fixtures/bimOf";
import type { ScheduleItem } from "../../bim/schedule";
import { wallLength } from "../../bim/walls/measures";
import { wallPolygon } from "../../bim/walls/wallAxis";
import { computeQuantities } from "../../export/quantities";
import { points } from "../../fixtures/points";
import { meshBounds, ownVolume } from "../../geometry/triMesh";
import { boxes, importedOf } from "../../meshes/fixtures/meshHouse";
import { readElsewhere } from "../fixtures/foreignReader";
import { houseParams, twoStoreys, wholeHouse } from "../fixtures/wholeHouse";
import { importIfc } from "../import/importIfc";
import { parseStep } from "../step/parseStep";
import type { StepEntity } from "../step/stepModel";
import { writeIfc } from "./writeIfc";

/**
 * Written once for several tests, which may only read it.
 */
const bim = wholeHouse();
const text = writeIfc(bim, { projectName: "Κατοικία" });
const m = parseStep(text);

it("gives every entity the attributes that its schema asks for", () => {
  const entities = [...m.byType.keys()].flatMap((type) => m.ofType(type));
  // A type that the schema doesn't know is odd too, since `undefined` equals no number of
  // arguments.
  const isOdd = (e: StepEntity) => getEntityMetadata(e.type)?.allAttributes?.length !== m.args(e).length;
  // Without this, a text that yields no entities would pass the check below.
  expect(entities.length).toBeGreaterThan(1000);
  expect(entities.filter(isOdd).map((e) => `${e.type} ${m.args(e).length}`)).toEqual([]);
});

it("puts every element on its storey, under its Greek name, in another reader", async () => {
  // It tells all its steps.
  vi.spyOn(console, "log").mockImplementation(() => {});
  const { buffer } = new TextEncoder().encode(text);
  const store = await new IfcParser().parseColumnar(buffer, { disableWorkerScan: true });
  vi.restoreAllMocks();
  const { byStorey, bySite } = store.spatialHierarchy!;
  const namesOf = (places: Map<number, number[]>) =>
    [...places.values()].map((ids) => ids.map((id) => store.entities.getName(id)));
  const [ground, upper] = namesOf(byStorey);
  expect(ground).toEqual(expect.arrayContaining(["Δοκός B1", "Πισίνα SE1", "Κλίμακα ST0-0"]));
  expect(upper).toEqual(expect.arrayContaining(["Στέγη", "Πάγκος κουζίνας K1", "Κουπαστή"]));
  expect(namesOf(bySite).flat()).toEqual(
    expect.arrayContaining([
      "Έδαφος (τοπογραφικό)",
      "Όρια οικοπέδου",
      "Δρόμος 1.1",
      "Δέντρο 1",
      "Γειτονικό κτίριο (Ανατολή) — ύψος 6.5 m (εκτίμηση)",
    ]),
  );
  const walls = bim.walls.map(({ id }) => id);
  // A wall's name ends in its id, so the last word tells which names are walls. The count is off
  // if one is lost or stands on both storeys.
  expect([...ground, ...upper].filter((name) => walls.includes(name.split(" ").at(-1)!))).toHaveLength(walls.length);
});

it("builds walls less their openings, rooms and ground in another reader", async () => {
  const products = await readElsewhere(text);
  for (const wall of bim.walls) {
    // Attribute 7, counted from 0, is the tag, where the writer puts the model's id.
    const written = m.ofType("IFCWALL").find((e) => m.argStr(e, 7) === wall.id)!;
    const open = bim.openings
      .filter(({ wallId }) => wallId === wall.id)
      .reduce((sum, o) => sum + o.width * o.height, 0);
    // The body is longer than the axis by both extensions. A wall of 5 m with 0.1 at each end, 3
    // high and 0.2 thick, with 2 m² of openings, holds (5.2 × 3 − 2) × 0.2 = 2.72 m³.
    const length = wallLength(wall) + wall.startExt + wall.endExt;
    expect(ownVolume(products.get(written.id)!)).toBeCloseTo((length * wall.height - open) * wall.thickness, 3);
  }
  const rooms = await readElsewhere(text, [IFCSPACE]);
  const volumes = bim.spaces.map(({ area, height }) => expect.closeTo(area * height, 1));
  // Compared by position, so the rooms must come in the model's order.
  expect([...rooms.values()].map(ownVolume)).toEqual(volumes);
  // Of 161 × 121 nodes every third one.
  const [ground] = (await readElsewhere(text, [IFCGEOGRAPHICELEMENT])).values();
  // 54 × 41 nodes remain, which makes 53 × 40 cells of two triangles with three indices each.
  expect(ground.indices).toHaveLength(3 * 2 * 53 * 40);
  // Of the columns 0 to 160 the last one kept is 159, at -20 + 159 × 0.5 = 59.5. The rows 0 to 120
  // divide evenly by 3 and so reach 40.
  expect(meshBounds(ground)).toMatchObject({
    min: [-20, -20, expect.closeTo(0)],
    max: [59.5, 40, expect.closeTo(3.18)],
  });
});

it("comes back as the same house", () => {
  const whole = twoStoreys();
  // As a room is that has others within.
  const [first, ...others] = whole.spaces;
  // The area is set apart from the outline, so the file has to carry it as a value of its own.
  const house = { ...whole, spaces: [{ ...first, area: 10 }, ...others] };
  const params = houseParams();
  const { bim: back, warnings } = importIfc(writeIfc(house, { projectName: "" }), "house.ifc", params);
  expect(warnings).toEqual([]);
  expect(back.storeys.map(({ name, elevation }) => [name, elevation])).toEqual([
    ["Ισόγειο", 0],
    ["1ος όροφος", 3],
  ]);
  // Ends that reach into a corner come back as length.
  const corners = (walls: typeof house.walls) =>
    walls.map((wall) =>
      wallPolygon(wall)
        .map((corner) => corner.map((value) => value.toFixed(2)).join(" "))
        .sort(),
    );
  // Corners are rounded to centimetres and sorted within each wall, so a wall may come back
  // running the other way. The walls themselves must keep their order.
  expect(corners(back.walls)).toEqual(corners(house.walls));
  // Takes out the totals and storeys, which are compared more loosely below; what is left must
  // match exactly.
  const [{ totals, storeys, ...rest }, before] = [back, house].map((model) => computeQuantities(model, params));
  expect(rest).toEqual({ schedule: before.schedule, orientation: before.orientation });
  expect(storeys.map(({ rooms }) => rooms)).toEqual(before.storeys.map(({ rooms }) => rooms));
  // One decimal allows a difference of less than 0.05.
  const close = Object.entries(before.totals).map(([name, value]) => [name, expect.closeTo(value, 1)]);
  expect(totals).toEqual(Object.fromEntries(close));
});

it("comes back with the same footprint, and the same floor beside a terrace", () => {
  // An L-shaped floor of 10 × 4 + 6 × 4 = 64 m². Upstairs it divides into 48 m² that are enclosed
  // and a terrace of 16 m².
  const [whole, upstairs, terrace] = [
    "0 0, 10 0, 10 4, 6 4, 6 8, 0 8",
    "0 0, 6 0, 6 8, 0 8",
    "6 0, 10 0, 10 4, 6 4",
  ].map((path) => [points(path)]);
  const slab = { id: "SL0", storey: 0, polygon: whole, thickness: 0.2, elevation: 0, kind: "floor" } as const;
  const house = bimOf({
    storeys: [0, 1].map((index) => ({ index, name: `${index}`, elevation: 3 * index, height: 3 })),
    walls: [wallOf("0 0, 10 0"), wallOf("0 8, 6 8")],
    slabs: [slab, { ...slab, id: "SL1", storey: 1, elevation: 3, terraces: [terrace], enclosed: upstairs }],
  });
  const { bim: back } = importIfc(writeIfc(house, { projectName: "" }), "house.ifc", { storeyHeight: 3 });
  expect(back.stats.footprintArea).toBe(64);
  for (const model of [house, back]) {
    const { storeys } = computeQuantities(model, { northAngleDeg: 0 });
    // The upper storey counts without its terrace: 64 − 16 = 48.
    expect(storeys.map(({ grossArea }) => grossArea)).toEqual([64, 48]);
  }
});

it("comes back with its north and ground, and with parapets, plinth and the plot's wall apart from the house's masonry", () => {
  const outer = { isExterior: true, height: 3 };
  // Fence, parapet and plinth are exterior like the walls of the house, so that flag can't be what
  // keeps them out of its masonry.
  const walls = [
    ...["0 0, 10 0", "10 0, 10 8", "10 8, 0 8", "0 8, 0 0"].map((axis, i) => wallOf(axis, { ...outer, id: `W0-${i}` })),
    wallOf("-5 -5, 15 -5", { ...outer, id: "FN0", height: 1.6, kind: "fence" }),
    wallOf("0 0, 10 0", { ...outer, id: "PW-0", storey: 1, elevation: 3, height: 0.6 }),
    wallOf("0 0, 10 0", { ...outer, id: "PB-0", storey: -1, elevation: -0.85, height: 0.55, kind: "plinth" }),
  ];
  const params = { northAngleDeg: 30 };
  const roof = { id: "SL-ROOF", storey: 1, kind: "roof", thickness: 0.2, elevation: 3.2 } as const;
  const house = bimOf({
    walls,
    groundLevel: -0.85,
    spaces: [spaceOf("Σαλόνι", "0.1 0.1, 9.9 0.1, 9.9 7.9, 0.1 7.9", { area: 76.44 })],
    slabs: [{ ...roof, polygon: [points("0 0, 10 0, 10 8, 0 8")] }],
  });
  const back = importIfc(writeIfc(house, { projectName: "", ...params }), "house.ifc", { storeyHeight: 3 });
  expect(back.params.northAngleDeg).toBe(30);
  expect(back.bim.groundLevel).toBe(-0.85);
  // Up to the top of its roof, as storeys count.
  expect(back.bim.storeys.map(({ height }) => height)).toEqual([3.2]);
  const [after, before] = [back.bim, house].map((model) => computeQuantities(model, params));
  expect(after).toEqual(before);
  // The four walls of the house are 36 m long and 3 m high, hence 108 m² with nothing added by
  // parapet or plinth. The fence has 20 × 1.6 = 32 m².
  expect([after.totals.extWallAreaNet, after.fences?.area]).toEqual([108, 32]);
});

/**
 * Without the variable the path is relative to the working directory.
 */
const realHouse = join(process.env.SAMPLE_MODELS ?? "", "IFC/AC14-FZK-Haus.ifc");

it.skipIf(!existsSync(realHouse))(
  "hands on the house of a CAD program as it was read (skipped where SAMPLE_MODELS has none)",
  () => {
    const read = (file: string) => importIfc(file, "haus.ifc", { storeyHeight: 3 }).bim;
    // Latin-1 turns each byte into one character, so no byte of the file can fail to decode.
    const house = read(readFileSync(realHouse, "latin1"));
    // One import is compared with the next, so whatever the first reading leaves out of the CAD
    // file doesn't matter here.
    const back = read(writeIfc(house, { projectName: "Haus" }));
    expect(back.stats).toEqual(house.stats);
    const [quantities, before] = [back, house].map((model) => computeQuantities(model, { northAngleDeg: 0 }));
    expect(quantities).toEqual(before);
  },
);

it("names doors after the designer's schedule, and leaves out openings without a wall", () => {
  const doors = ["O1", "O2", "O3"].map((id) => openingOf("door", 0.9, 2.1, id));
  // O4 names a wall that doesn't exist; O3 has a wall but no item in the schedule.
  const house = bimOf({ walls: [wallOf("0 0, 5 0")], openings: [...doors, { ...doors[0], id: "O4", wallId: "none" }] });
  const item = { code: "Θ1", kind: "door", width: 0.9, height: 2.1 } as const;
  const schedule = new Map<string, ScheduleItem>([
    ["O1", { ...item, description: "Πυράντοχη", material: "Χάλυβας" }],
    ["O2", item],
  ]);
  const written = parseStep(writeIfc(house, { projectName: "", schedule }));
  // Counted from 0, these are the name, the object type and the tag.
  const texts = written.ofType("IFCDOOR").map((e) => [2, 4, 7].map((i) => written.argStr(e, i)));
  expect(texts).toEqual([
    ["Θ1 — Πυράντοχη", "Θ1", "Θ1"],
    ["Θ1", "Θ1", "Θ1"],
    ["Πόρτα O3", "", "O3"],
  ]);
  expect(written.ofType("IFCOPENINGELEMENT")).toHaveLength(3);
  const properties = written.ofType("IFCPROPERTYSINGLEVALUE").map((e) => written.argStr(e, 0));
  // The first two belong to the wall's own set, which is written before the doors. Then O1 has
  // both properties, O2 has no material and O3 has no set at all.
  expect(properties.slice(2)).toEqual(["Reference", "FrameMaterial", "Reference"]);
});

it("writes a storey without elements, and slabs of the roof on the top storey", () => {
  const empty = writeIfc(bimOf(), { projectName: "" });
  // IFC wants at least one object in such a relation, so with nothing to relate there must be
  // none.
  expect(empty).not.toMatch(/IFCRELCONTAINED|IFCRELASSOCIATES/);
  // The materials are written whether or not an element uses them.
  expect(empty.match(/IFCMATERIAL\(/g)).toHaveLength(5);
  const polygon = bim.slabs[0].polygon;
  const slab = { id: "SL1", storey: 1, polygon, thickness: 0.2, elevation: 3, kind: "roof" } as const;
  // Some imported models have the bare outline.
  const bare = { ...slab, polygon: polygon[0] as never };
  for (const roof of [slab, bare])
    expect(writeIfc(bimOf({ slabs: [roof] }), { projectName: "" })).toMatch(/SLAB.*ROOF/);
});

it("writes the gables of an older schema as walls", () => {
  const gable = { ...importedOf("Αέτωμα", boxes(3, 5, ["0 0, 8 0.25"])), ifcType: "IFCWALLSTANDARDCASE" };
  const written = parseStep(writeIfc(bimOf({ imported: [gable] }), { projectName: "" }));
  // The older type must be replaced by the plain wall, while the mesh keeps its name.
  expect(written.ofType("IFCWALL").map((e) => written.argStr(e, 2))).toEqual(["Αέτωμα"]);
});

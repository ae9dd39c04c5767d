import { describe, expect, it } from "vitest";
import { points } from "../fixtures/points";
import { arc, circle, dxf, hatch, insert, line, polyline, record, text } from "./fixtures/drawing";
import type { DxfEntity, InsertEntity } from "./model";
import { entityPoints, explodeInsert, parseDxf, transformBlockPoint } from "./parse";

/** What the first insertion of the drawing explodes to. */
function exploded(insertion: string, blocks: Record<string, string[]>): readonly DxfEntity[] {
  const drawing = parseDxf(dxf({ blocks, entities: [insertion] }));
  return explodeInsert(drawing.entities[0] as InsertEntity, drawing.blocks);
}

it("says in a block's fields what each insertion says there, and nothing where it is silent", () => {
  const field = (tag: string, said: string, flags = 0) => record("ATTDEF", [1, said], [2, tag], [70, flags]);
  const room = [field("NAME", "ROOM NAME"), field("AREA", "0.00 m2"), field("USE", "ΚΥΡΙΟΣ ΧΩΡΟΣ", 2)];
  const tag = insert("TAG", "3 4").replace("\n2\nTAG", "\n66\n1\n2\nTAG");
  const told = exploded(tag + record("ATTRIB", [1, "ΣΑΛΟΝΙ"], [2, "NAME"]) + record("SEQEND"), { TAG: room });
  expect(told).toMatchObject([{ text: "ΣΑΛΟΝΙ", position: [3, 4] }, { text: "ΚΥΡΙΟΣ ΧΩΡΟΣ" }]);
});

it("tells lines with gaps by their own type, their layer's, or that of their insertion", () => {
  const types =
    record("SECTION", [2, "TABLES"]) +
    record("LTYPE", [2, "Hidden"], [49, 0.25], [49, -0.125]) +
    record("LTYPE", [2, "Continuous"]) +
    record("LAYER", [2, "BELOW"], [6, "HIDDEN"]) +
    record("ENDSEC");
  const typed = (entity: string, type: string) => `${entity}6\n${type}\n`;
  const lines = (layer: string) =>
    ["ByLayer", "ByBlock", "Continuous", "HIDDEN"].map((t) => typed(line("0 0, 1 0", layer), t));
  const blocks = { B: [line("0 0, 1 0"), ...lines("WALLS")] };
  const entities = [...lines("WALLS"), ...lines("BELOW"), insert("B", "0 0", "WALLS"), insert("B", "0 0", "BELOW")];
  const drawing = parseDxf(types + dxf({ blocks, entities }));
  const dashes = (list: readonly DxfEntity[]) => list.map(({ dashed }) => (dashed ? "-" : "_")).join("");
  expect(dashes(drawing.entities)).toBe("___-" + "-__-" + "_-");
  const [full, gapped] = drawing.entities.slice(-2).map((one) => explodeInsert(one as InsertEntity, drawing.blocks));
  expect([dashes(full), dashes(gapped)]).toEqual(["____-", "-_-_-"]);
});

it("draws a line in full that is shorter than its pattern", () => {
  const scale = record("SECTION", [2, "HEADER"], [9, "$LTSCALE"], [40, 2]) + record("ENDSEC");
  const types =
    record("SECTION", [2, "TABLES"]) + record("LTYPE", [2, "HIDDEN"], [49, 0.2], [49, -0.1]) + record("ENDSEC");
  const dashed = (end: number, ownScale: number) => `${line(`0 0, ${end} 0`)}6\nHIDDEN\n48\n${ownScale}\n`;
  const entities = [dashed(0.5, 1), dashed(0.7, 1), dashed(0.5, 0.5), dashed(0.7, 2)];
  const drawing = parseDxf(scale + types + dxf({ entities }));
  expect(drawing.entities.map((entity) => entity.dashed ?? false)).toEqual([false, true, true, false]);
});

it("moves, turns and scales everything in a block", () => {
  const block = [
    polyline("0 0, 1 0", "A", { bulges: [0.5] }),
    circle("1 0", 1),
    text("ΣΑΛΟΝΙ", "0 1"),
    hatch("0 0, 1 0, 1 1"),
    record("POINT"),
  ];
  const [path, round, label, area, ...rest] = exploded(insert("B", "10 0", "X", { angle: 90, scale: [2, 2] }), {
    B: block,
  });
  expect(rest).toEqual([]);
  expect(path).toMatchObject({
    id: 1,
    layer: "A",
    points: [
      [10, 0],
      [10, 2],
    ],
    bulges: [0.5, 0],
  });
  expect(round).toMatchObject({ id: 2, layer: "X", center: [10, 2], radius: 2 });
  expect(label).toMatchObject({ position: [8, expect.closeTo(0)], height: 0.4, rotation: Math.PI / 2 });
  expect(area).toMatchObject({
    loops: [
      [
        [10, 0],
        [10, 2],
        [8, 2],
      ],
    ],
  });
  expect(path).not.toHaveProperty("block");
});

describe("mirrored blocks", () => {
  const block = [arc("0 0", 1, 0, 90), polyline("0 0, 1 0", "0", { bulges: [1, 0] })];

  it("turns arcs and bulges round", () => {
    const [curve, path] = exploded(insert("B", "0 0", "0", { scale: [-1, 1] }), { B: block });
    expect(curve).toMatchObject({ startAngle: expect.closeTo(Math.PI / 2), endAngle: expect.closeTo(Math.PI) });
    expect(path).toMatchObject({ points: points("0 0, -1 0"), bulges: [-1, 0] });
  });

  it("leaves them when mirrored both ways", () => {
    const [curve, path] = exploded(insert("B", "0 0", "0", { scale: [-1, -1] }), { B: block });
    expect(curve).toMatchObject({ endAngle: expect.closeTo(-Math.PI / 2) });
    expect(path).toMatchObject({ bulges: [1, 0] });
  });
});

describe("nested blocks", () => {
  it("stretches what was turned before", () => {
    const blocks = { DOOR: [line("0 0, 1 0")], FRAME: [insert("DOOR", "0 0", "0", { angle: 90 })] };
    const [leaf] = exploded(insert("FRAME", "0 0", "0", { scale: [2, 1] }), blocks);
    expect(leaf).toMatchObject({ a: [0, 0], b: [expect.closeTo(0), 1] });
  });

  it("gives layer 0 the layer of the nearest insertion that has one", () => {
    const inner = [line("0 0, 1 0"), line("0 0, 1 0", "OWN")];
    const layersIn = (layer: string) =>
      exploded(insert("B", "0 0", "PLAN"), { A: inner, B: [insert("A", "0 0", layer)] }).map((e) => e.layer);
    expect(layersIn("0")).toEqual(["PLAN", "OWN"]);
    expect(layersIn("DOORS")).toEqual(["DOORS", "OWN"]);
  });

  it("stops a block that inserts itself", () => {
    const chain = exploded(insert("B", "0 0"), { B: [line("0 0, 1 0"), insert("B", "1 0")] });
    expect(chain.map((e) => (e as { a: number[] }).a[0])).toEqual([0, 1, 2, 3, 4]);
    // A hundred times in itself: ten thousand million copies, if nothing stopped them.
    expect(exploded(insert("B", "0 0"), { B: Array(100).fill(insert("B", "1 0")) })).toEqual([]);
  });

  it("copies a bounded number of points, and leaves what is light whole", () => {
    const path = polyline(Array.from({ length: 50 }, (_, i) => `${i} 0`).join(", "));
    const blocks = { CHAIR: [path], B: [path, ...Array(25).fill(insert("B", "1 0"))] };
    const drawing = parseDxf(dxf({ blocks, entities: [insert("B", "0 0"), insert("CHAIR", "0 0")] }));
    const [heavy, chair] = drawing.entities.map((entity) => explodeInsert(entity as InsertEntity, drawing.blocks));
    expect(heavy.length).toBeGreaterThan(100);
    expect(heavy.length).toBeLessThan(100_000);
    expect(chair).toHaveLength(1);
  });

  it("knows the extent of three levels in any order", () => {
    const levels = { A: [insert("B", "1 0")], B: [insert("C", "1 0")], C: [line("0 0, 1 1")] };
    for (const names of ["ABC", "CBA", "BAC"]) {
      const blocks = Object.fromEntries([...names].map((name) => [name, levels[name as "A"]]));
      expect(parseDxf(dxf({ blocks })).blocks.A.bbox).toEqual({ minX: 2, minY: 0, maxX: 3, maxY: 1 });
    }
  });
});

it("takes the insertion point for a block that the drawing doesn't define", () => {
  const { entities, blocks } = parseDxf(dxf({ entities: [insert("NONE", "3 4")] }));
  expect(explodeInsert(entities[0] as InsertEntity, blocks)).toEqual([]);
  expect(entityPoints(entities[0], blocks)).toEqual(points("3 4"));
});

it("places points from the block's base point", () => {
  const placed = {
    id: 1,
    layer: "0",
    kind: "insert",
    name: "B",
    position: points("5 5")[0],
    rotation: 0,
    scale: points("2 3")[0],
  } as const;
  const def = { name: "B", basePoint: points("1 1")[0], entities: [], bbox: null, insertCount: 1, layersUsed: [] };
  expect(transformBlockPoint([2, 2], placed, def)).toEqual([7, 8]);
});

it("remembers an explosion as long as the drawing", () => {
  const { entities, blocks } = parseDxf(dxf({ blocks: { B: [line("0 0, 1 0")] }, entities: [insert("B", "0 0")] }));
  const insertion = entities[0] as InsertEntity;
  expect(explodeInsert(insertion, blocks)).toBe(explodeInsert(insertion, blocks));
  expect(explodeInsert(insertion, { ...blocks })).not.toBe(explodeInsert(insertion, blocks));
});

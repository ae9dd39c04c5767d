/*
 * Runs small drawings through the search for furniture and checks what comes out: how lines are
 * grouped, how pieces are measured, numbered and limited, and what is left out. The drawings share
 * three walls, and most are built by one helper that adds a tiny line at the origin.
 */
import { expect, it } from "vitest";
import { arc, dxf, insert, line, polyline } from "../../dxf/fixtures/drawing";
import { parseDxf } from "../../dxf/parse";
import { readWall } from "../fixtures/linework";
import { type CandidateContext, furnitureCandidates } from "./candidates";

/** A room of 12 x 9 m; the drawing's corner keeps local metres and drawing units the same. */
const WALLS = [readWall("0 0, 12 0", 0.2), readWall("0 9, 12 9", 0.2), readWall("0 0, 0 9", 0.2)];
const box = (x: number, y: number, w: number, h: number) =>
  polyline(`${x} ${y}, ${x + w} ${y}, ${x + w} ${y + h}, ${x} ${y + h}`, "0", { closed: true });

/**
 * The added line fixes the corner of the drawing at 0, 0. At 0.03 m it is shorter than the 0.05 m
 * that loose linework needs, so it never becomes a candidate itself.
 */
const find = (entities: string[], blocks: Record<string, string[]> = {}, ctx: Partial<CandidateContext> = {}) =>
  furnitureCandidates(parseDxf(dxf({ units: 6, blocks, entities: [line("0 0, 0 0.03"), ...entities] })), 1, {
    walls: WALLS,
    ...ctx,
  });

it.each<[string, string[], string[]]>([
  [
    "a rectangle of single lines",
    [line("3 3, 5 3"), line("5 3, 5 4"), line("5.012 4, 3 4"), line("3 4, 3 3")],
    ["outline"],
  ],
  [
    "the same, open at a corner",
    [line("3 3, 5 3"), line("5 3, 5 4"), line("5 4, 3 4"), line("3 4, 3 3.05")],
    ["cluster"],
  ],
  ["a room's outline", [box(2, 2, 4, 3)], []],
  ["a wall's face", [line("0.1 2, 0.1 5")], []],
  ["a door's leaf", [arc("0.2 4", 0.9, 0, 90)], []],
  ["lines that cross a wall", [line("3 8, 3 9.8"), line("3.5 8, 3.5 9.8"), line("3 8.5, 3.5 8.5")], []],
  ["a carpet's fringe", [line("3 3, 3.1 3")], []],
  ["a table with its chairs", [box(3, 3, 2, 1), box(3.2, 3.1, 0.5, 0.5), box(4.2, 3.1, 0.5, 0.5)], ["outline"]],
])("takes drawn objects together: %s", (_, entities, sources) => {
  expect(find(entities).map(({ source }) => source)).toEqual(sources);
});

it("measures a block along its own direction", () => {
  const [bed] = find([insert("BED", "4 4", "0", { angle: 30 })], { BED: [box(0, 0, 0.9, 2), line("0 1.5, 0.9 1.5")] });
  // The long side comes first. It stands across the block's own 30 degrees, at 120, which as an
  // undirected line is -60 degrees or -1.0472 radians.
  expect(bed).toMatchObject({ source: "block", name: "BED", size: [2, 0.9], angle: -1.0472 });
});

it("numbers the largest objects from the top down, left to right", () => {
  // Ten rows of ten, from the bottom up. The first box alone is 0.3 m deep, so its outline of 1.4
  // m is the shortest, against 1.6 m for the others, and it must fall to the limit of 90.
  const chairs = Array.from({ length: 100 }, (_, i) =>
    box(1 + (i % 10), 0.5 + Math.floor(i / 10) * 0.8, 0.4, i ? 0.4 : 0.3),
  );
  const found = find(chairs);
  expect(found).toHaveLength(90);
  expect(found.map(({ n }) => n)).toEqual(found.map((_, i) => i + 1));
  expect(found[0].center[1]).toBeGreaterThan(7);
  expect(found.at(-1)?.center[1]).toBeLessThan(0.8);
  expect(found.some(({ size }) => size[1] === 0.3)).toBe(false);
});

it("leaves out what lies on building layers", () => {
  expect(find([box(3, 3, 2, 1)], {}, { skipLayers: (name) => name === "0" })).toEqual([]);
});

it("takes nothing that lies on a hidden layer, as that of another storey does", () => {
  const bed = (corner: string, layer: string) => insert("BED", corner, layer);
  // A negative colour number switches a layer off in DXF, so only the bed at 3, 3 is left, with
  // its middle at 3.45, 4.
  const drawing = dxf({
    units: 6,
    layers: ["FURNITURE", { name: "FURNITURE-2", color: -7 }],
    blocks: { BED: [box(0, 0, 0.9, 2), line("0 1.5, 0.9 1.5")] },
    entities: [line("0 0, 0 0.03"), bed("3 3", "FURNITURE"), bed("6 3", "FURNITURE-2")],
  });
  const found = furnitureCandidates(parseDxf(drawing), 1, { walls: WALLS });
  expect(found.map(({ center }) => center)).toEqual([[3.45, 4]]);
});

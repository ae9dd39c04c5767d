/*
 * Checks that a piece's name decides its kind before its size does, that the place settles
 * ambiguous words, and that neighbouring counters share one sink and one hob. The boxes are in
 * metres and chosen so that only the rule in question can give the expected result.
 */
import { describe, expect, it } from "vitest";
import { classifyFurniture, kitchenParts } from "./furniture";
import type { Furniture } from "./model";

const box = (width: number, depth: number, x = 0, y = 0) => ({ minX: x, minY: y, maxX: x + width, maxY: y + depth });

describe("classifyFurniture", () => {
  it.each([
    ["Bedside table", "nightstand"],
    ["ARMCHAIR-01", "armchair"],
    ["Διπλό κρεβάτι", "bed"],
    ["ΝΤΟΥΛΑΠΑ", "wardrobe"],
    ["KANAPES 3", "sofa"],
    ["TRAPEZI", "table"],
    ["Fully_Adjustable_Desk", "desk"],
    ["Ντουλάπι κουζίνας", "kitchen"],
    ["Washer - 27_ x 25_ x 35_", "appliance"],
    ["Street bench", "generic"],
    ["Water Closet - Flush Tank", "wc"],
    ["Single_Seat_Sofa", "armchair"],
    ["A3S-Triple Seat", "sofa"],
  ])("reads %s as %s", (name, kind) => {
    // By size a box of 3 × 3 is generic, so each other kind here must come from the name.
    expect(classifyFurniture(name, "furniture", box(3, 3))).toBe(kind);
  });

  it("lets the place decide where a word fits two things", () => {
    const kinds = (name: string, role: string) =>
      (["bath", "kitchen", "room", "garden"] as const).map((place) => classifyFurniture(name, role, box(1, 1), place));
    expect(kinds("Pedestal Sink", "fixture")).toEqual(["basin", "kitchen", "basin", "basin"]);
    // A room told in the name outweighs the place passed in, even the kitchen.
    expect(kinds("Bathroom sink", "fixture")).toEqual(["basin", "basin", "basin", "basin"]);
    // The role of a tree is decided before the name is read.
    expect(kinds("Plant - Rubber", "tree")).toEqual(["plant", "plant", "plant", "tree"]);
  });

  // The order of the size rules counts: 0.4 × 0.7 would pass for a basin, too, but the wc is asked
  // first.
  it.each([
    ["furniture", 2, 1.6, "bed"],
    ["furniture", 0.5, 0.5, "chair"],
    ["furniture", 0.6, 1.8, "wardrobe"],
    ["furniture", 1, 1, "table"],
    ["fixture", 1.7, 0.75, "bath"],
    ["fixture", 0.9, 0.9, "shower"],
    ["fixture", 0.4, 0.7, "wc"],
    ["tree", 0.4, 0.7, "tree"],
  ])("takes a nameless %s of %d × %d m for a %s", (role, width, depth, kind) => {
    expect(classifyFurniture("A12", role, box(width, depth))).toBe(kind);
  });
});

it("gives the touching counters of a kitchen one sink and one hob", () => {
  const counter = (id: string, bbox: Furniture["bbox"]): Furniture => ({
    id,
    storey: 0,
    name: "kitchen",
    kind: "kitchen",
    bbox,
    rotation: 0,
    elevation: 0,
    height: 0.9,
  });
  // The side and the end lie 1.8 apart and hang together only through the wall piece, listed last:
  // it touches the side and is 0.1 from the end, under the limit of 0.2. The lone counter is 1.2
  // away.
  const pieces = [
    counter("side", box(0.6, 1.8, 0, 0.6)),
    counter("alone", box(1, 0.6, 4.2, 0)),
    counter("end", box(0.6, 1.2, 2.4, 0.7)),
    counter("wall", box(3, 0.6)),
  ];
  kitchenParts(pieces);
  // By length the wall (3) gets the sink, the side (1.8) the hob, and the end (1.2) stays plain.
  expect(pieces.map((piece) => [piece.id, piece.part])).toEqual([
    ["side", "hob"],
    ["alone", undefined],
    ["end", "plain"],
    ["wall", "sink"],
  ]);
});

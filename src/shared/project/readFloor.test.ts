import { describe, expect, it } from "vitest";
import { analyzePlan } from "../bim/analysis/analyzePlan";
import { arc, circle, dxf, insert, line, polyline } from "../dxf/fixtures/drawing";
import { readFloor } from "./readFloor";

const box = (x0: number, y0: number, x1: number, y1: number, layer: string) =>
  polyline(`${x0} ${y0}, ${x1} ${y0}, ${x1} ${y1}, ${x0} ${y1}`, layer, { closed: true });

/** A house of 8 × 6 m with two rooms of 20 m². */
const outside = (layer: string) => box(0, 0, 8, 6, layer);
const rooms = (layer: string) => [box(0.25, 0.25, 3.95, 5.75, layer), box(4.05, 0.25, 7.75, 5.75, layer)];
const house = (layer: string) => [outside(layer), ...rooms(layer)];

type Drawing = Parameters<typeof dxf>[0];

/** The clear areas of the rooms, as the first drop gives them. */
function areas(drawing: Drawing) {
  const { dxf: model, interpretation } = readFloor(dxf({ units: 6, ...drawing }), "plan.dxf");
  return analyzePlan({ id: "plan", dxf: model, interp: interpretation }).faceSpaces.map(({ area }) => Math.round(area));
}

const many = (count: number, make: (i: number) => string) => Array.from({ length: count }, (_, i) => make(i));

describe("the walls of a drawing whose layers have no telling names", () => {
  it.each<[what: string, drawing: Drawing]>([
    [
      "are not the construction grid, however long its lines",
      {
        entities: [
          ...house("A"),
          ...many(20, (i) => line(`${i * 0.9} -5, ${i * 0.9} 15`, "B")),
          ...many(20, (i) => line(`-5 ${i * 0.9}, 20 ${i * 0.9}`, "B")),
        ],
      },
    ],
    ["may have their other face on another layer", { entities: [outside("0"), ...rooms("Interior wall")] }],
    [
      "may have been drawn on the layer of the doors in part",
      {
        entities: [
          ...[polyline("4.05 6, 0 6, 0 0, 4.05 0", "Walls"), box(0.25, 0.25, 3.95, 5.75, "Walls")],
          ...[polyline("4.05 0, 8 0, 8 6, 4.05 6", "Doors"), box(4.05, 0.25, 7.75, 5.75, "Doors")],
        ],
      },
    ],
    [
      "stand out among furniture and wiring",
      {
        entities: [
          ...house("0"),
          ...many(12, (i) => line(`1 ${1 + i * 0.3}, ${5 + i * 0.2} 4.9`)),
          ...many(12, (i) => circle(`${1 + i * 0.5} 3`, 0.15)),
          ...many(6, (i) => box(1 + i, 1, 1.6 + i, 1.55, "0")),
        ],
      },
    ],
    [
      "are not the frame of the sheet",
      { entities: [...house("0"), box(-6, -6, 16, 12, "0"), box(-5.8, -5.8, 15.8, 11.8, "0")] },
    ],
    [
      "are those that are shown",
      {
        layers: [{ name: "UP", flags: 1 }],
        entities: [...house("DOWN"), box(2, 2, 7, 3, "UP"), box(2.2, 2.2, 6.8, 2.8, "UP")],
      },
    ],
  ])("%s", (_, drawing) => {
    expect(areas(drawing)).toEqual([20, 20]);
  });
});

it("knows doors and windows by their lines where layers have no telling names", () => {
  const pane = (x: number) => [
    line(`${x} 0, ${x} 0.25`, "B"),
    line(`${x + 1.5} 0, ${x + 1.5} 0.25`, "B"),
    line(`${x} 0.125, ${x + 1.5} 0.125`, "B"),
  ];
  const leaf = [line("4.05 1, 4.95 1", "C"), arc("4.05 1", 0.9, 0, 90, "C")];
  const { interpretation } = readFloor(
    dxf({ units: 6, entities: [...house("A"), ...pane(1), ...pane(5), ...leaf] }),
    "plan.dxf",
  );
  expect(interpretation.layers.map(({ name, role }) => [name, role]).sort()).toEqual([
    ["A", "wall"],
    ["B", "window"],
    ["C", "door"],
  ]);
});

it("tells furniture from inner walls by its name, and by its shape", () => {
  const bed = [box(0, 0, 1.6, 2, "0"), box(0.1, 1.5, 0.7, 1.9, "0"), box(0.9, 1.5, 1.5, 1.9, "0")];
  // The back of its chair is as round as the swing of a door.
  const desk = [box(0, 0, 1.6, 0.8, "0"), box(0.4, 0.9, 1, 1.4, "0"), arc("0.7 0.8", 0.65, 45, 135, "0")];
  const { interpretation } = readFloor(
    dxf({
      units: 6,
      blocks: { X1: bed, X2: desk },
      entities: [
        ...house("Walls"),
        box(1, 1, 2, 1.4, "Interior Fixture"),
        insert("X1", "1 2", "Walls"),
        insert("X2", "3 2", "Walls"),
      ],
    }),
    "plan.dxf",
  );
  expect(interpretation.layers.find(({ name }) => name === "Interior Fixture")?.role).toBe("fixture");
  expect(interpretation.blocks.map(({ name, role }) => `${name} ${role}`).sort()).toEqual([
    "X1 furniture",
    "X2 furniture",
  ]);
});

it("takes two leaves that meet for one door, but those with a post between them for two", () => {
  const leaf = [line("0 0, 0 0.8"), arc("0 0", 0.8, 0, 90)];
  const doorsWith = (post: number) => {
    const leaves = [insert("Door", "1 0.25"), insert("Door", `${2.6 + post} 0.25`, "0", { scale: [-1, 1] })];
    const drawing = dxf({ units: 6, blocks: { Door: leaf }, entities: [...house("Walls"), ...leaves] });
    const { dxf: model, interpretation } = readFloor(drawing, "plan.dxf");
    return analyzePlan({ id: "plan", dxf: model, interp: interpretation }).placed.map(({ width }) => width.toFixed(1));
  };
  expect([doorsWith(0), doorsWith(0.1)]).toEqual([["1.6"], ["0.8", "0.8"]]);
});

it("finds a door that is only an arc before a wall whose faces run on", () => {
  const { dxf: model, interpretation } = readFloor(
    dxf({ units: 6, entities: [...house("0"), line("3.95 1.15, 4.05 1.15"), arc("3.95 0.25", 0.9, 90, 180)] }),
    "plan.dxf",
  );
  const { placed } = analyzePlan({ id: "plan", dxf: model, interp: interpretation });
  expect(placed).toMatchObject([{ kind: "door" }]);
});

it("reads no rooms from an elevation beside a plan with doors", () => {
  const doors = [1, 2.5, 4].flatMap((y) => [
    line(`3.95 ${y}, 3.05 ${y}`, "DOORS"),
    arc(`3.95 ${y}`, 0.9, 90, 180, "DOORS"),
  ]);
  const elevation = [box(20, 0, 28, 6, "WALLS"), box(20.2, 0.2, 24, 5.8, "WALLS"), box(24.2, 0.2, 27.8, 5.8, "WALLS")];
  expect(areas({ entities: [...house("WALLS"), ...doors] })).toHaveLength(2);
  expect(areas({ entities: [...house("WALLS"), ...doors, ...elevation] })).toHaveLength(2);
});

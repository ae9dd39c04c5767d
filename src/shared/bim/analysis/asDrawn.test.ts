import { describe, expect, it } from "vitest";
import { arc, line, polyline, text } from "../../dxf/fixtures/drawing";
import { planOf } from "../fixtures/planOf";
import { outlineOf } from "../fixtures/wallBodies";
import { wallLength } from "../walls/measures";
import { analyzePlan } from "./analyzePlan";

/** The outer walls of a house of 8 × 6 m, 25 cm thick; without its lower wall; and both faces of all of them. */
const HOUSE = ["0 0, 8 0.25", "0 5.75, 8 6", "0 0, 0.25 6", "7.75 0, 8 6"];
const OPEN_BELOW = HOUSE.slice(1);

const box = (x0: number, y0: number, x1: number, y1: number, layer: string) =>
  polyline(`${x0} ${y0}, ${x1} ${y0}, ${x1} ${y1}, ${x0} ${y1}`, layer, { closed: true });

/** A door that stands open by a right angle: its leaf and its swing. */
const door = (hinge: string, leafEnd: string, width: number, start: number, layer = "door") => [
  line(`${hinge}, ${leafEnd}`, layer),
  arc(hinge, width, start, start + 90, layer),
];

/** The clear areas of the rooms, smallest first, and the widths of the openings, narrowest first. */
function read(entities: string[], parts?: Parameters<typeof planOf>[1]) {
  const { faceSpaces, placed } = analyzePlan(planOf(entities, parts));
  const sorted = (values: number[]) => values.map((value) => Number(value.toFixed(1))).sort((a, b) => a - b);
  return { areas: sorted(faceSpaces.map(({ area }) => area)), widths: sorted(placed.map(({ width }) => width)) };
}

describe("rooms part where a person sees them part", () => {
  it.each<[where: string, entities: string[], areas: number[], widths: number[]]>([
    [
      "at a door that meets its wall round a corner",
      [
        ...outlineOf([...HOUSE, "0.25 3, 3 3.1", "3 2, 3.1 3.1", "4 0.25, 4.1 2.1"]),
        ...door("3.1 2.05", "3.1 2.95", 0.9, 0),
      ],
      [9.3, 31.3],
      [0.9],
    ],
    [
      "beside a shaft",
      [
        box(0, 0, 8, 6, "wall"),
        polyline(
          "0.25 0.25, 3 0.25, 3 4.85, 3.1 4.85, 3.1 1.3, 3.8 1.3, 3.8 0.25, 7.75 0.25, 7.75 5.75, 0.25 5.75",
          "wall",
          { closed: true },
        ),
        ...door("3.05 4.85", "3.95 4.85", 0.9, 0),
      ],
      [15, 24.8],
      [0.9],
    ],
    [
      "at a folding door, whose leaves hang on both jambs",
      [
        ...outlineOf([...HOUSE, "4 0.25, 4.1 2", "5.9 0.25, 6 2"]),
        polyline("4.1 2, 4.4 2.3, 4.7 2", "door"),
        polyline("5.9 2, 5.6 2.3, 5.3 2", "door"),
      ],
      [3.1, 37.6],
      [1.8],
    ],
    [
      "beside a stair that is drawn on the layer of the walls",
      [
        ...outlineOf([...HOUSE, "5 0.25, 5.1 2", "5 2.9, 5.1 5.75"]),
        ...Array.from({ length: 9 }, (_, i) => line(`5.1 ${3 + i * 0.28}, 7.75 ${3 + i * 0.28}`, "wall")),
      ],
      [14.6, 26.1],
      [0.9],
    ],
    [
      "at a balcony with a thin parapet",
      [
        ...outlineOf(HOUSE),
        polyline("2 0, 2 -1.3, 5.5 -1.3, 5.5 0", "wall"),
        polyline("2.04 0, 2.04 -1.26, 5.46 -1.26, 5.46 0", "wall"),
        ...door("3 0.25", "3 1.15", 0.9, 0),
        line("3 0, 3 0.25", "wall"),
        line("3.9 0, 3.9 0.25", "wall"),
      ],
      [4.1, 41.3],
      [0.9],
    ],
    [
      "but not where a balcony goes on into the house between two walls",
      [
        ...outlineOf([...OPEN_BELOW.slice(1), "0 0, 8 0.25", "0 5.75, 2 6", "3.95 5.75, 8 6"]),
        ...outlineOf(["1.75 4.4, 2 7", "3.7 4.4, 3.95 7", "2 4.4, 2.4 4.5", "3.3 4.4, 3.7 4.5"]),
        ...[0, 0.1].map((in_) => polyline(`1.8 6, 1.8 ${7 - in_}, 3.9 ${7 - in_}, 3.9 6`, "window")),
        ...door("2.4 4.4", "2.4 3.5", 0.9, 270),
      ],
      [4.1, 38.3],
      [0.9, 1.9],
    ],
  ])("%s", (_, entities, areas, widths) => {
    expect(read(entities)).toEqual({ areas, widths });
  });
});

it.each<[what: string, walls: string[]]>([
  ["the ledge before a window", ["4.7 6, 4.8 6.6", "6.2 6, 6.3 6.6", "4.7 6.6, 6.3 6.7"]],
  ["the inside of a hollow wall", ["0 -0.9, 8 -0.65", "0 -0.65, 0.25 0", "7.75 -0.65, 8 0"]],
])("takes %s for no room", (_, walls) => {
  const windows = [1, 3, 5, 6.5].flatMap((x) => [
    box(x, 5.75, x + 1, 6, "window"),
    line(`${x} 5.9, ${x + 1} 5.9`, "window"),
  ]);
  expect(read([...outlineOf([...HOUSE, ...walls]), ...windows]).areas).toEqual([41.3]);
});

it("keeps the rooms of houses that stand far apart", () => {
  const at = (x: number, y: number) => [
    box(x, y, x + 8, y + 6, "wall"),
    box(x + 0.25, y + 0.25, x + 3.95, y + 5.75, "wall"),
    box(x + 4.05, y + 0.25, x + 7.75, y + 5.75, "wall"),
  ];
  expect(read([...at(0, 0), ...at(160, 160)]).areas).toEqual([20.4, 20.4, 20.4, 20.4]);
});

it.each(["wall", "window"])("keeps the stair that is drawn on the layer of %ss", (layer) => {
  const treads = Array.from({ length: 9 }, (_, i) => line(`5.3 ${3 + i * 0.28}, 6.5 ${3 + i * 0.28}`, layer));
  expect(analyzePlan(planOf([...outlineOf([...HOUSE, "5 0.25, 5.1 5.75"]), ...treads])).col.stairs).toHaveLength(1);
});

it("takes the handrail between two flights for no wall", () => {
  const treads = Array.from({ length: 9 }, (_, i) => 1.9 + i * 0.25).flatMap((x) => [
    line(`${x} 0.25, ${x} 1.46`, "wall"),
    line(`${x} 1.54, ${x} 2.75`, "wall"),
  ]);
  const handrail = box(1.65, 1.46, 4.15, 1.54, "wall");
  const { axes } = analyzePlan(planOf([...outlineOf([...HOUSE, "0.25 2.75, 4.5 2.85"]), ...treads, handrail]));
  expect(axes).toHaveLength(5);
});

describe("a stair is part of the room that it stands in", () => {
  const treads = (from: number, to: number, first: number) =>
    Array.from({ length: 12 }, (_, i) => first + i * 0.28).map((x) => line(`${x} ${from}, ${x} ${to}`, "window"));

  it.each<[how: string, partition: string, drawn: string[]]>([
    [
      "also where its first tread is as wide as both flights",
      "0.25 2.75, 7.75 2.85",
      [...treads(0.25, 1.4, 2), ...treads(1.55, 2.75, 2), line("1.72 0.25, 1.72 2.75", "window")],
    ],
    ["also where its flights are as narrow as corridors", "0.25 2.25, 7.75 2.35", outlineOf(["2 1.2, 5 1.3"])],
  ])("%s", (_, partition, drawn) => {
    expect(read([...outlineOf([...HOUSE, partition]), ...drawn]).areas).toHaveLength(2);
  });
});

it("leaves a wide passage open though an axis runs through it and a door beside it is drawn twice", () => {
  const walls = outlineOf([...HOUSE, "4 0.25, 4.1 2", "0.25 4.4, 3 4.5", "4 4.4, 4.1 5.75"]);
  const doors = [1, 2].flatMap(() => door("3.95 4.4", "3.95 3.5", 0.9, 180));
  expect(read([...walls, ...doors, line("4.05 -2, 4.05 8", "0")])).toEqual({ areas: [4.7, 36], widths: [0.9] });
});

it("takes words that are drawn as the outlines of their letters for no walls", () => {
  const letter = (x: number) =>
    `${x} 3, ${x + 0.08} 3, ${x + 0.08} 3.3, ${x + 0.2} 3, ${x + 0.28} 3, ${x + 0.28} 3.4, ${x + 0.2} 3.4, ${x} 3.4`;
  const word = Array.from({ length: 9 }, (_, i) => polyline(letter(0.6 + i * 0.33), "wall", { closed: true }));
  expect(read([...outlineOf([...HOUSE, "4 0.25, 4.1 5.75"]), ...word])).toEqual({ areas: [20.1, 20.6], widths: [] });
});

it.each([
  ["W.I.C.", "W.I.C."],
  ["PANTRY 4x6", "PANTRY"],
])("names a room by what is written in it, %s, but not by measures and directions", (label, name) => {
  const notes = ["UP", "MIN. 22x30 ATTIC", `4'-8" WALL`, label].map((note, i) => text(note, `1 ${i + 1}`));
  expect(analyzePlan(planOf([...outlineOf(HOUSE), ...notes])).faceSpaces.map((room) => room.name)).toEqual([name]);
});

describe("openings", () => {
  it.each<[what: string, entities: string[], widths: number[]]>([
    [
      "are two doors, though their leaves nearly touch in a small hall",
      [
        ...outlineOf(["0 0, 8 0.25", "0 0, 0.25 6", "7.75 0, 8 6", "0 5.75, 1 6", "1.9 5.75, 8 6"]),
        ...outlineOf(["2 3, 2.1 4.7", "2 5.6, 2.1 5.75"]),
        ...door("1 5.75", "1 4.85", 0.9, 270),
        ...door("2 4.7", "1.1 4.7", 0.9, 90),
      ],
      [0.9, 0.9],
    ],
    [
      "are drawn into a wall whose faces run on, on a layer without a role",
      [...outlineOf(HOUSE), line("2 0, 2 0.25"), line("3.5 0, 3.5 0.25"), line("2 0.125, 3.5 0.125")],
      [1.5],
    ],
    [
      "are as wide as a garage",
      [...outlineOf(["0 0, 1 0.25", "7 0, 8 0.25", ...OPEN_BELOW]), box(1, 0.1, 7, 2.4, "door")],
      [6],
    ],
  ])("%s", (_, entities, widths) => {
    expect(read(entities).widths).toEqual(widths);
  });

  it("aren't what only lies beside a wall: a skylight, a window of the floor below", () => {
    const skylight = box(3, 0.25, 3.6, 1.4, "window");
    const below = line("5 -0.04, 6.2 -0.04", "window");
    expect(read([...outlineOf(HOUSE), skylight, below]).widths).toEqual([]);
  });
});

it("gives a wall of glass to the windows that close a corner of the house", () => {
  const glass = ["5 5.9, 7.9 5.9", "5 6, 8 6", "7.9 5.9, 7.9 0.25", "8 6, 8 0.25"].map((ends) => line(ends, "window"));
  const { faceSpaces, axes } = analyzePlan(
    planOf([...outlineOf(["0 0, 8 0.25", "0 5.75, 5 6", "0 0, 0.25 6"]), ...glass]),
  );
  expect(faceSpaces).toHaveLength(1);
  expect(axes.filter((wall) => wall.thickness < 0.12).map(wallLength)).toEqual([
    expect.closeTo(5.8, 1),
    expect.closeTo(2.9, 1),
  ]);
});

it.each([
  ["a lantern in the roof of the room", 3, 2],
  ["the window of an elevation beside the house", 12, 2],
])("takes the panes of %s for no walls", (_, x, y) => {
  const frame = box(x, y, x + 2.4, y + 1.6, "window");
  const bars = [
    line(`${x} ${y}, ${x + 2.4} ${y + 1.6}`, "window"),
    line(`${x + 1.2} ${y}, ${x + 1.2} ${y + 1.6}`, "window"),
  ];
  expect(read([...outlineOf(HOUSE), frame, ...bars])).toEqual({ areas: [41.3], widths: [] });
});

it("parts no room at a wire on the layer of the windows", () => {
  const wire = polyline("0.25 5, 3 4.4, 5 2.6, 6 0.25", "window");
  expect(read([...outlineOf(HOUSE), wire])).toEqual({ areas: [41.3], widths: [] });
});

it.each<[what: string, lines: string[]]>([
  [
    "a car",
    [
      polyline("2.3 1, 3.5 1, 3.8 1.3, 3.8 5, 3.5 5.3, 2.3 5.3, 2 5, 2 1.3", "wall", { closed: true }),
      ...["2 2.2, 3.8 2.2", "2 3.2, 3.8 3.2", "2.15 2.2, 2.15 3.2", "3.65 2.2, 3.65 3.2"].map((ends) =>
        line(ends, "wall"),
      ),
    ],
  ],
  [
    "an arrow for cars",
    [polyline("2 3, 3.6 3, 3.6 2.85, 4.1 3.1, 3.6 3.35, 3.6 3.2, 2 3.2", "wall", { closed: true })],
  ],
  ["round steps before a door", [1, 1.3, 1.6].map((radius) => arc("5.45 0", radius, 180, 360, "wall"))],
  ["the frame of the sheet", [box(-1, -1, 9, 7, "wall")]],
  [
    "a frame with its title block",
    [box(-1, -3, 9, 7, "wall"), ...["-1 -1, 9 -1", "2 -3, 2 -1", "5 -3, 5 -1"].map((ends) => line(ends, "wall"))],
  ],
])("takes %s on the layer of the walls for none", (_, lines) => {
  const walls = outlineOf(["0 0, 5 0.25", "5.9 0, 8 0.25", ...OPEN_BELOW]);
  const { axes, faceSpaces } = analyzePlan(planOf([...walls, ...door("5 0.25", "5 1.15", 0.9, 0), ...lines]));
  expect([axes.length, faceSpaces.length]).toEqual([4, 1]);
});

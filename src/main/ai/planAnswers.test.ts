/*
 * Feeds deliberately flawed tool answers to the cleaning functions behind several plan operations
 * and checks what survives. The inputs mix good entries with wrong types, unlisted numbers,
 * unknown kinds and sizes at or just past a limit, so moving a limit or a fallback shows up as a
 * failed expectation. Requests come from the shared `FULL` fixtures, with numbered lists replaced
 * where a case needs particular numbers. No model is called; "claude" is merely the name passed
 * in.
 */
import { describe, expect, it } from "vitest";
import type { CheckPlanRequest, FurnishRoomsRequest, MapSheetsRequest } from "../../shared/ai/planReading";
import type { Fields } from "./clean";
import { normalizeInterpretation } from "./drawingInterpretation";
import { FULL } from "./fixtures/requests";
import { cleanNaming } from "./furnitureNaming";
import { cleanPlanCheck } from "./planCheck";
import { cleanTrace } from "./planTracing";
import { cleanFurnishing } from "./roomFurnishing";
import { cleanSheetMap } from "./sheetMapping";
import { cleanWallReview } from "./wallReview";

/**
 * `more` is spread last, so a case can override any field, even with a value of the wrong type.
 */
const wall = (length = 1, more: Fields = {}) => ({
  x1: 0,
  y1: 0,
  x2: length,
  y2: 0,
  thickness: 0.2,
  exterior: true,
  ...more,
});
const times = <T>(count: number, entry: T): T[] => Array.from({ length: count }, () => entry);

describe("a trace", () => {
  const trace = (fields: Fields) =>
    cleanTrace({ walls: times(3, wall()), ...fields }, FULL["claude:tracePlan"], "claude");

  it("needs three walls with real ends", () => {
    // The string "3.2" doesn't count as a coordinate, so the third wall is dropped and two remain,
    // one short of the minimum.
    const walls = [wall(), wall(), wall(1, { x1: "3.2" })];
    expect(() => trace({ walls })).toThrow("Η ιχνογράφηση δεν έδωσε τοίχους");
  });

  it("gives an impossible thickness the usual one", () => {
    // Exterior and interior walls alternate, so the expected list reads in pairs: 0.03, 1 and the
    // string "0.2" fall back to 0.25 outside and 0.1 inside, while 0.031 is just thick enough to
    // stay.
    const walls = [0.03, 1, 0.031, "0.2"].flatMap((thickness) => [
      wall(1, { thickness }),
      wall(1, { thickness, exterior: false }),
    ]);
    expect(trace({ walls }).walls.map(({ thickness }) => thickness)).toEqual([
      ...[0.25, 0.1, 0.25, 0.1, 0.031, 0.031, 0.25, 0.1],
    ]);
  });

  it("keeps what has a place and a size", () => {
    // The last corner has a string for x and is dropped. The whole flight keeps three corners, but
    // `slice(2)` leaves a single usable one, too few for an outline.
    const flight = [
      [0, 0],
      [1, 0],
      [1, 3],
      ["1", 2],
    ];
    // An unknown kind becomes a window, and a door without a width goes. A column side of exactly
    // 2 m is already too much, and a confidence of 1.7 is held to 1.
    expect(
      trace({
        openings: [
          { kind: "hatch", x: 1, y: 1, width: 1 },
          { kind: "door", x: 1, y: 1 },
        ],
        rooms: [
          { name: " ", x: 1, y: 1 },
          { name: " WC ", x: 1, y: 1 },
        ],
        stairs: [
          { polygon: flight, footX: 1 },
          { polygon: flight.slice(2), footX: 1, footY: 1 },
        ],
        columns: [
          { x: 1, y: 1, width: 2, depth: 0.3 },
          { x: 1, y: 1, width: 0.3, depth: 0.3 },
        ],
        confidence: 1.7,
      }),
    ).toMatchObject({
      ...{ widthM: 0, confidence: 1, balconies: [] },
      openings: [{ kind: "window" }],
      rooms: [{ name: " WC " }],
      stairs: [{ polygon: flight.slice(0, 3) }],
      columns: [{ width: 0.3 }],
    });
  });
});

it("strikes the walls that lie on something else, and accepts the candidates that are walls", () => {
  const model = (n: number, kind: "drawn" | "line", envelope: boolean) => ({
    n,
    kind,
    envelope,
    lengthM: 1,
    thickness: 0.2,
  });
  const request = {
    ...FULL["claude:reviewWalls"],
    walls: [
      model(1, "drawn", true),
      model(2, "drawn", false),
      model(3, "line", true),
      model(4, "line", true),
      model(5, "line", false),
    ],
    proposals: [6, 7, 8, 9].map((n) => ({ n, lengthM: 1, thickness: 0.2, sure: n < 8 })),
  };
  // Wall 1 is drawn and on the envelope, so "outside" doesn't strike it; 2 is off the envelope and
  // 3 is a mere line, so both go. "unsure" leaves wall 4 standing. Proposals 6 and 7 are accepted
  // for being sure, 8 for its verdict, and 9 has neither.
  const said = { 1: "outside", 2: "outside", 3: "outside", 4: "unsure", 6: "unsure", 8: "wall", 9: "unsure" };
  const bars = Object.entries(said).map(([n, is]) => ({ n, is }));
  // Bar 8 is answered twice: the later verdict wins but keeps the place of the first, hence index
  // 0. The 41 missing walls are one more than the review keeps.
  const review = cleanWallReview(
    {
      bars: [{ n: 8, is: "nothing" }, { n: 2, is: "door" }, { n: "7.5", is: "wall" }, ...bars],
      missing: times(41, wall()),
    },
    request,
    "claude",
  );
  expect(review).toMatchObject({ wrong: [2, 3], accept: [6, 7, 8] });
  expect(review.verdicts[0]).toEqual({ n: 8, is: "wall" });
  expect(review.missing).toHaveLength(40);
});

describe("a check", () => {
  const request: CheckPlanRequest = {
    ...FULL["claude:checkPlan"],
    walls: [1, 2, 3, 4, 5].map((n) => ({ n, lengthM: 1, thickness: 0.2 })),
  };
  const check = (fields: Fields) => cleanPlanCheck(fields, request, "claude");

  it("believes its lists, not its own verdict", () => {
    expect(check({ ok: false, remove_walls: [999] }).ok).toBe(true);
    expect(check({ ok: true, add_walls: [wall()] }).ok).toBe(false);
  });

  it("takes only numbers that were listed, and things that can be built", () => {
    const opening = (width: number) => ({ x: 1, y: 1, width });
    // The 0.14 m wall is too short, thickness 0 becomes 0.1 and 1.2 becomes 0.8, and the string
    // "true" doesn't make a wall exterior. Widths of 0.4 and 6 are still in range. The stair loses
    // its string corner and with it the third point.
    expect(
      check({
        remove_walls: [3, 3, "4", 999, 2.5, "", null],
        add_walls: [wall(0.14), wall(1, { thickness: 0 }), wall(1, { thickness: 1.2, exterior: "true" }), null],
        add_openings: [0.39, 0.4, 6, 6.01].map(opening),
        add_stairs: [
          {
            points: [
              { x: 0, y: 0 },
              { x: 1, y: 0 },
              { x: "1", y: 1 },
            ],
          },
        ],
      }),
    ).toMatchObject({
      removeWalls: [3, 4],
      addWalls: [
        { thickness: 0.1, exterior: true },
        { thickness: 0.8, exterior: false },
      ],
      addOpenings: [{ kind: "door", width: 0.4 }, { width: 6 }],
      addStairs: [],
    });
  });
});

it("names only the boxes that were shown, and places furniture of real sizes", () => {
  const piece = (w: number, d: number, kind = "bed") => ({ kind, x: 1, y: 1, w, d });
  const sizes = [piece(0.15, 1), piece(1, 0.1), piece(6, 1), piece(1, 6), piece(1, 1, "part"), piece(0.16, 5.9)];
  // A later valid answer for a box replaces the earlier one in its place, so box 2 ends as "part".
  // "lamp" is not accepted and leaves the chair alone; box 9 is dropped.
  const items = [
    { n: "2", is: "bed" },
    { n: 1, is: "chair" },
    { n: 2, is: "part" },
    { n: 1, is: "lamp" },
    { n: 9, is: "bed" },
  ];
  const naming = cleanNaming({ items, missing: sizes }, FULL["claude:nameFurniture"], "claude");
  expect(naming.items).toEqual([
    { n: 2, is: "part" },
    { n: 1, is: "chair" },
  ]);
  expect(naming.missing).toEqual([{ kind: "bed", center: [1, 1], size: [0.16, 5.9], angleDeg: 0 }]);

  const request: FurnishRoomsRequest = FULL["claude:furnishRooms"];
  const rooms = ["S0-0", "S0-9"].flatMap((room) => sizes.map((size) => ({ room, ...size })));
  expect(cleanFurnishing({ items: rooms }, request, "claude").items).toMatchObject([
    { room: "S0-0", size: [0.16, 5.9] },
  ]);
});

describe("a map of sheets", () => {
  const map = (fields: Fields) => cleanSheetMap(fields, FULL["claude:mapSheets"] as MapSheetsRequest, "claude");

  it("gives each piece to one drawing", () => {
    // Piece 1 goes to the first drawing that claims it: the second drawing is left empty and
    // disappears, the third keeps piece 2 alone, and neither piece can be ignored any more. Storey
    // 40 is held to 29, but a scale of 1000 is left out.
    const drawings = [
      { pieces: [1.4, "1", 7], kind: "plan", storey: 40, metersPerUnit: 1000, title: " " },
      { pieces: [1] },
      { pieces: [2, 1], kind: "poster", facing: "north", metersPerUnit: 0.5 },
    ];
    expect(map({ drawings, ignored: [2, 1] })).toEqual({
      drawings: [
        { ...{ pieces: [1], kind: "plan", storey: 29, title: "Σχέδιο", facing: null }, use: false, confidence: 0.5 },
        {
          ...{ pieces: [2], kind: "other", storey: null, title: "Σχέδιο", facing: null },
          metersPerUnit: 0.5,
          use: false,
          confidence: 0.5,
        },
      ],
      ignored: [],
      notes: "",
      model: "claude",
    });
    expect(() => map({ drawings: [{ pieces: [9] }] })).toThrow("Το Claude δεν αναγνώρισε κανένα σχέδιο");
  });
});

it("fills an interpretation with what is usual where the answer can't be", () => {
  const read = (fields: Fields) => normalizeInterpretation(fields, "claude");
  expect(read({ units: { unit: "ft" } }).units).toEqual({ unit: "ft", toMeters: 0.3048, source: "inferred" });
  expect(read({ units: { unit: "yd", toMeters: -1 } }).units).toMatchObject({ unit: "unknown", toMeters: 1 });
  // Unknown roles have different fallbacks, "ignore" for a layer and "other" for a block. The
  // leading null uses up no id, since the first real question is q1.
  expect(
    read({
      layers: [{ name: "A", role: "moon", confidence: 1.7 }],
      blocks: [{ name: "B", role: "moon" }],
      rooms: [
        { name: "WC", x: 1 },
        { name: "WC", x: 1, y: 2 },
      ],
      wallThicknessHints: { exterior: 2, interior: 0.03 },
      storeysGuess: 2.6,
      questions: [null, ...times(9, { label: "Χρήση;", type: "essay", default: {} })],
    }),
  ).toMatchObject({
    layers: [{ role: "ignore", confidence: 1 }],
    blocks: [{ role: "other" }],
    rooms: [{ position: [1, 2] }],
    wallThicknessHints: { exterior: 0.25, interior: 0.1 },
    storeysGuess: 3,
    questions: { length: 7, 0: { id: "q1", type: "text" } },
  });
});

import { describe, expect, it } from "vitest";
import { points } from "../../fixtures/points";
import { bboxOfPoints } from "../../geometry/box";
import { polygonArea } from "../../geometry/polygon";
import { type Point, rotate } from "../../geometry/vector";
import type { PlanText, StairCluster } from "../plan/types";
import { buildStair, type StairOptions } from "./buildStair";
import { withDrawnFoot } from "./drawnFoot";

/** Tread lines along x from `x0` to `x1`, one above the other from `y0` on. */
const flight = (count: number, x0 = 0, x1 = 1, y0 = 0, spacing = 0.28): [Point, Point][] =>
  Array.from({ length: count }, (_, k) => [
    [x0, y0 + k * spacing],
    [x1, y0 + k * spacing],
  ]);

const turned = (lines: [Point, Point][]): [Point, Point][] =>
  lines.map(([a, b]) => [rotate(a, Math.PI / 2), rotate(b, Math.PI / 2)]);

const clusterOf = (lines: [Point, Point][], parts: Partial<StairCluster> = {}): StairCluster => ({
  segments: lines.map(([a, b]) => ({ a, b, ids: [], layer: "" })),
  points: lines.flat(),
  ids: [7],
  ...parts,
});

function build(lines: [Point, Point][], options: Partial<StairOptions> = {}, parts?: Partial<StairCluster>) {
  const warnings: string[] = [];
  const opts = { rise: 3, riserMax: 0.18, flip: false, ...options };
  return { stair: buildStair(clusterOf(lines, parts), "ST0-0", 0, 0, opts, warnings), warnings };
}

describe("one flight", () => {
  it("takes a riser for each tread line", () => {
    const { stair, warnings } = build(flight(18));
    expect(stair).toMatchObject({ riser: 0.167, tread: 0.28, width: 1, totalRise: 3, sourceIds: [7] });
    expect(stair?.steps).toHaveLength(18);
    expect(stair?.steps[17].height).toBeCloseTo(3, 9);
    expect(stair?.polygon.every((p) => p.every(Number.isFinite))).toBe(true);
    expect(warnings).toEqual([]);
  });

  it("adds risers, with a warning, where they would be too high", () => {
    const { stair, warnings } = build(flight(12));
    expect(stair?.steps).toHaveLength(17);
    expect(stair?.tread).toBeCloseTo((11 * 0.28) / 16, 2);
    expect(warnings).toEqual(["Κλίμακα ST0-0: 12 πατήματα δεν αρκούν για ύψος 3.00 m — υπολογίστηκαν 17 ρίχτια."]);
  });

  it.each([
    [15, 2.7],
    [18, 3.24],
  ])("keeps %d risers of exactly the largest height for a rise of %d", (count, rise) => {
    const { stair, warnings } = build(flight(count), { rise });
    expect(stair?.steps).toHaveLength(count);
    expect(warnings).toEqual([]);
  });

  it.each([
    ["before the door lead down from it", points("0 1.2, 9 1.2, 9 9, 0 9"), -0.68, 1],
    ["in the house lead up to a half level", points("0 -1, 9 -1, 9 9, 0 9"), 0, 1],
    ["behind the house lead up to it, too", points("0 -9, 9 -9, 9 -0.3, 0 -0.3"), -0.68, -1],
  ])("four steps %s", (_, outline, elevation, direction) => {
    const { stair, warnings } = build(flight(4), { house: [outline] });
    expect(stair).toMatchObject({ riser: 0.17, tread: 0.28, totalRise: 0.68 });
    expect(stair?.direction[1]).toBe(direction);
    expect(stair?.steps.map((step) => step.elevation)).toEqual(Array(4).fill(elevation));
    expect(warnings).toEqual([]);
  });

  it("goes on behind the line where the plan breaks it off, if there is room", () => {
    const broken: [Point, Point][] = [
      ...flight(9),
      [
        [0, 2.2],
        [1, 2.6],
      ],
    ];
    const room = (length: number) => ({ house: [points(`-1 -1, 2 -1, 2 ${length}, -1 ${length}`)] });
    expect(build(broken, room(6)).stair).toMatchObject({ tread: 0.28, totalRise: 3 });
    expect(build(broken, room(3)).stair?.tread).toBe(0.14);
  });

  it.each([
    ["two lines", flight(2)],
    ["hatching", flight(12, 0, 1, 0, 0.1)],
    ["shelves", flight(6, 0, 1, 0, 0.6)],
  ])("finds no stair in %s", (_, lines) => {
    expect(build(lines).stair).toBeNull();
  });

  it("counts a nosing beside its tread once", () => {
    expect(build([...flight(18), ...flight(18, 0, 1, 0.05)]).stair?.steps).toHaveLength(18);
  });

  it.each([
    ["UP", 0.2, 1],
    ["UP", 4.5, -1],
    ["DN.", 4.5, 1],
    ["ΑΝΟΔΟΣ", 4.5, -1],
    ["UP", 9, 1],
  ])("climbs from where «%s» is written at %d m", (text, y, direction) => {
    const word = { text, position: [0.5, y], middle: [0.5, y], angle: 0, height: 0.2, layer: "" } as PlanText;
    const { foot } = withDrawnFoot(clusterOf(flight(18)), [word]);
    expect(build(flight(18), { foot }).stair?.direction[1]).toBe(direction);
    const besides = [...flight(9), ...flight(9, 1.1, 2.1)];
    expect(build(besides, { foot: [0.5, -0.2] }).stair?.steps[0].polygon[0][0]).toBeCloseTo(0, 1);
    expect(build(besides, { foot: [1.6, -0.2] }).stair?.steps[0].polygon[0][0]).toBeCloseTo(1.1, 1);
  });

  it("climbs away from the foot, or the other way when flipped", () => {
    const foot: Point = [0.5, 5];
    const behindHouse = { house: [points("0 -9, 9 -9, 9 -0.3, 0 -0.3")] };
    const ways = [{}, { flip: true }, { foot }, { foot, flip: true }, behindHouse].map(
      (o) => build(flight(18), o).stair?.direction[1],
    );
    expect(ways).toEqual([1, -1, -1, 1, -1]);
  });

  it("climbs its part of the rise, also when two flights lie side by side", () => {
    const upper = build([...flight(9), ...flight(9, 1.1, 2.1)], { level: [0.5, 1] }).stair;
    expect(upper?.steps[0].height).toBeCloseTo(1.5 + 1.5 / 9, 9);
  });
});

describe("two flights", () => {
  it.each([false, true])("join at a corner with a square landing (flipped: %s)", (flip) => {
    // It begins at the last tread of one flight and ends at the first one of the other.
    const second = turned(flight(9, 2.24, 3.24, -3.24));
    const { stair, warnings } = build([...flight(9), ...second], { flip });
    expect(warnings).toEqual([]);
    expect(stair?.steps).toHaveLength(19);
    expect(stair?.steps[18].height).toBeCloseTo(1.5, 9);
    expect(bboxOfPoints(stair?.steps[18].polygon ?? [])).toEqual({
      minX: expect.closeTo(0),
      minY: expect.closeTo(2.24),
      maxX: expect.closeTo(1),
      maxY: expect.closeTo(3.24),
    });
    expect(polygonArea(stair?.steps[18].polygon ?? [])).toBeCloseTo(1, 9);
  });

  it.each([
    ["where its edge is drawn", 1.4, 1.4],
    ["one flight wide where it isn't", 0, 1],
  ])("turn back over a landing %s", (_, drawn, depth) => {
    const lines = [...flight(9), ...flight(9, 1.1, 2.1)];
    const corner: Point = [2.1, 8 * 0.28 + drawn];
    const { stair, warnings } = build(lines, {}, { points: [...lines.flat(), corner] });
    expect(warnings).toEqual([]);
    expect(stair).toMatchObject({ riser: 0.167, tread: 0.28, width: 1 });
    expect(stair?.steps).toHaveLength(19);
    const landing = stair?.steps[18];
    expect(landing?.height).toBeCloseTo(1.5, 9);
    expect(polygonArea(landing?.polygon ?? [])).toBeCloseTo(2.1 * depth, 9);
    // The second flight comes back to where the first one began.
    expect(bboxOfPoints(stair?.steps[17].polygon ?? [])?.maxY).toBeCloseTo(0, 9);
  });

  it("turn back whichever way each was drawn", () => {
    const downwards = flight(9, 1.1, 2.1).map(([a, b]): [Point, Point] => [b, a]);
    expect(build([...flight(9), ...downwards]).stair?.steps).toHaveLength(19);
  });

  it("turn back where each tread is one line over both, up to the string between them", () => {
    const landingEdge: [Point, Point] = [
      [0, 8 * 0.28 + 1],
      [2.1, 8 * 0.28 + 1],
    ];
    const string: [Point, Point] = [
      [1.05, 0],
      [1.05, 8 * 0.28],
    ];
    expect(build([...flight(9, 0, 2.1), landingEdge, string]).stair).toMatchObject({ width: 1.05, tread: 0.28 });
    // With treads enough for the rise, it is the line that shows the way up.
    expect(build([...flight(18, 0, 2.1), [string[0], [1.05, 4.5]]]).stair?.width).toBe(2.1);
  });

  it("need four treads each", () => {
    expect(build([...flight(18), ...turned(flight(3, 2, 3, -4))]).stair?.steps).toHaveLength(18);
  });
});

import { describe, expect, it } from "vitest";
import { arc, line } from "../../dxf/fixtures/drawing";
import { points } from "../../fixtures/points";
import { dist, type Point } from "../../geometry/vector";
import { geometryOf, readWall } from "../fixtures/linework";
import { toExplicit } from "./explicitPlan";
import type { ReadOpening } from "./planTrace";
import { toRuns, type WallPiece } from "./wallRuns";
import type { FixStep, PlanFix } from "./weldedPlan";
import { weldPlan } from "./weldPlan";

const piece = (axis: string, thickness = 0.2, envelope = false): WallPiece => {
  const [a, b] = points(axis);
  return { a, b, thickness, source: "seen", envelope };
};
const step = (changes: Partial<FixStep>): FixStep => ({
  addWalls: [],
  removeWalls: [],
  addOpenings: [],
  removeOpenings: [],
  ...changes,
});
const NOTHING = geometryOf([line("0 0, 20 0"), line("0 0, 0 20")]);

interface Given {
  openings?: ReadOpening[];
  steps?: FixStep[];
  drawn?: string[];
}
const weld = (pieces: WallPiece[], { openings = [], steps, drawn }: Given = {}) => {
  const geo = drawn ? geometryOf([line("0 0, 0 0.03"), ...drawn]) : NOTHING;
  return weldPlan(toRuns(pieces, 1), { openings }, geo, steps ? { steps } : null, null);
};

it.each<[string, number, string[], number, string[]]>([
  ["a slip of the pen", 0.3, [], 1, []],
  ["a doorway", 0.31, [], 1, ["door gap"]],
  ["the widest doorway", 2.6, [], 1, ["door gap"]],
  ["two walls", 2.61, [], 2, []],
  ["a window", 1.2, ["4 4.95, 5.2 4.95", "4 5.05, 5.2 5.05"], 1, ["window lines"]],
  ["a sill", 1.2, ["4 4.95, 5.2 4.95"], 1, []],
])("tells what a gap is: %s", (_, width, drawn, walls, openings) => {
  const plan = weld([piece("0 5, 4 5", 0.3, true), piece(`${4 + width} 5, 9 5`, 0.3, true)], {
    drawn: [line("0 0, 9 0"), ...drawn.map((ends) => line(ends))],
  });
  expect(plan.walls).toHaveLength(walls);
  expect(plan.openings.map(({ kind, from }) => `${kind} ${from}`)).toEqual(openings);
});

it.each<[string, number, ReadOpening[], number]>([
  ["a little short", 0.7, [], 5],
  ["too far", 2, [], 3],
  ["an opening between", 2, [{ kind: "door", position: [4, 5], width: 0.9 }], 5],
  ["an opening, but much too far", 3, [{ kind: "door", position: [4, 5], width: 0.9 }], 2],
])("brings the end of a wall to the wall across: %s", (_, short, openings, end) => {
  const { walls } = weld([piece("5 2, 5 8"), piece(`0 5, ${5 - short} 5`)], { openings });
  expect(walls.find(({ a }) => a[0] === 0)?.b[0]).toBeCloseTo(end);
});

it("joins walls that step aside, unless the joint is struck", () => {
  const pieces = [piece("0 5, 4 5"), piece("4 5.4, 8 5.4")];
  const joint = weld(pieces).walls.find(({ n }) => n === 0);
  expect(joint && dist(joint.a, joint.b)).toBeCloseTo(0.4);
  const struck = weld(pieces, { steps: [step({ removeWalls: [[4, 5.2]] })] });
  expect(struck.walls.every(({ n }) => n > 0)).toBe(true);
});

it("cuts a listed door where its leaf is drawn, and finds doors that nobody listed", () => {
  const drawn = [line("0 0, 9 0"), arc("4 5", 0.9, 0, 90), arc("7 5", 0.8, 0, 90)];
  const pieces = [piece("0 5, 4 5"), piece("4.9 5, 7 5"), piece("7.8 5, 9 5")];
  const { openings, walls } = weld(pieces, { drawn, openings: [{ kind: "door", position: [4.2, 5.3], width: 1 }] });
  expect(walls).toHaveLength(1);
  expect(openings).toMatchObject([
    { from: "reading", a: [expect.closeTo(4), 5], b: [expect.closeTo(4.9), 5] },
    { from: "arc", a: [expect.closeTo(7), 5], b: [expect.closeTo(7.8), 5] },
  ]);
});

it("takes a wall that was struck away with the doorways in it, and one that was added as it is", () => {
  const { walls, openings, stats } = weld([piece("0 5, 4 5"), piece("5 5, 9 5"), piece("0 2, 9 2")], {
    steps: [step({ removeWalls: [[2, 5]], addWalls: [readWall("3 8, 6 8", 0.1)] })],
  });
  expect(walls.map(({ a }) => a[1])).toEqual([2, 8]);
  expect(openings).toEqual([]);
  expect(stats.added).toBe(1);
});

it("only corrects a plan that stands", () => {
  const base = {
    walls: [
      { ...readWall("0 5, 9 5", 0.3, true), n: 1 },
      { ...readWall("4 0, 4 4.2", 0.1), n: 2 },
    ],
    openings: [{ kind: "door" as const, a: points("1 5")[0], b: points("2 5")[0], wall: 0, from: "reading" as const }],
    stairs: [],
  };
  const geo = geometryOf([line("0 0, 9 0"), line("0 0, 0 9"), arc("6 5", 0.9, 0, 90)]);
  const exact: ReadOpening = { kind: "window", position: [7, 5], width: 0.5, exact: true };
  const corrected = weldPlan([], { openings: [] }, geo, { steps: [step({ addOpenings: [exact] })] }, null, base);
  expect(corrected.walls).toEqual(base.walls);
  expect(corrected.openings).toMatchObject([{ a: [1, 5] }, { kind: "window", a: [6.75, 5], b: [7.25, 5], wall: 0 }]);
  const emptied = weldPlan([], { openings: [] }, geo, { steps: [step({ removeOpenings: [[1.5, 5]] })] }, null, base);
  expect(emptied.openings).toEqual([]);
});

it("hands a door's swing on by its middle, also across the start of the circle", () => {
  const drawn = [line("0 0, 9 0"), arc("4 5", 0.9, 350, 80)];
  const { openings } = toExplicit(
    weld([piece("0 5, 9 5")], { drawn, openings: [{ kind: "door", position: [4.4, 5], width: 0.9 }] }),
  );
  const angle = (35 * Math.PI) / 180;
  const mid = [4 + 0.9 * Math.cos(angle), 5 + 0.9 * Math.sin(angle)];
  expect(openings[0].arc).toMatchObject({ mid: mid.map((value) => expect.closeTo(value)) });
});

it("lays treads where the drawing has only a symbol, and lets one flight climb after the other", () => {
  const stairs = ["1 1, 4 1, 4 2, 1 2", "1 2.2, 4 2.2, 4 3.2, 1 3.2"].map((ring) => ({ polygon: points(ring) }));
  const geo = geometryOf([line("0 0, 9 0"), line("1.2 1.5, 3.8 1.5")]);
  const [first, second] = weldPlan([], { openings: [] }, geo, null, [
    { ...stairs[0], foot: [1, 1.5] },
    stairs[1],
  ]).stairs;
  expect(first).toMatchObject({ foot: [1, 1.5], level: [0, 0.5] });
  expect(first.lines).toHaveLength(12);
  expect(second).toMatchObject({ foot: [4, 2.7], level: [0.5, 1] });
});

describe("a correction leaves all else where it was", () => {
  /** A hall's wall with a door beside its corner, and a partition that ends on it; another wall runs beyond. */
  const hall = [piece("0 5, 8 5"), piece("1.4 3, 7 3"), piece("0 0, 0 5"), piece("4 3, 4 4.95"), piece("0 6, 8 6")];
  const doors: ReadOpening[] = [
    { kind: "door", position: [0.7, 3], width: 0.9 },
    { kind: "door", position: [4, 5], width: 0.9 },
  ];
  const endsOf = ({ walls }: ReturnType<typeof weld>) =>
    new Map(walls.map(({ n, a, b }) => [n, [a, b].map((p) => p.map((v) => v.toFixed(2)).join())]));
  const asRead = weld(hall, { openings: doors });
  const numberAt = (y: number) => asRead.walls.find(({ a, b }) => a[1] === y && b[1] === y)?.n ?? 0;

  it.each<[string, Parameters<typeof weldPlan>[3]]>([
    ["a wall that is drawn near an end", { steps: [step({ addWalls: [readWall("1.2 0, 1.2 5", 0.1)] })] }],
    ["a wall that others end on is taken out", { choice: { off: new Set([numberAt(5)]), on: [] }, steps: [] }],
    ["the same, by a check", { steps: [step({ struckWalls: [{ a: [0, 5], b: [8, 5] }] })] }],
  ])("%s", (_, fix) => {
    const before = endsOf(asRead);
    const after = endsOf(weldPlan(toRuns(hall, 1), { openings: doors }, NOTHING, fix, null));
    for (const [n, ends] of after) if (before.has(n)) expect(ends).toEqual(before.get(n));
    expect([...before.keys()].filter((n) => !after.has(n))).toEqual(
      fix?.steps[0]?.addWalls.length ? [] : [numberAt(5)],
    );
  });

  it("a wall that was read twice goes alone, and its door stands in the other one", () => {
    const twice = [piece("0 5, 8 5", 0.2), piece("3 5.1, 5 5.1", 0.1)];
    const door: ReadOpening = { kind: "door", position: [4, 5.1], width: 0.9 };
    const struck = weld(twice, { openings: [door], steps: [step({ struckWalls: [{ a: [3, 5.1], b: [5, 5.1] }] })] });
    expect(struck.walls.map(({ a, b }) => dist(a, b))).toEqual([8]);
    expect(struck.openings).toMatchObject([{ wall: 0, a: [expect.closeTo(3.55), 5] }]);
  });
});

it("knows the user's openings by their stretch of the wall", () => {
  const porch = [piece("0 5, 8 5"), piece("0 3.5, 8 3.5")];
  const read: ReadOpening[] = [
    { kind: "window", position: [4, 5], width: 4 },
    { kind: "door", position: [4, 3.5], width: 0.9 },
    { kind: "door", position: [5.2, 3.5], width: 0.9 },
  ];
  const widths = (own: NonNullable<PlanFix["own"]>) =>
    weldPlan(toRuns(porch, 1), { openings: read }, NOTHING, { steps: [], own }, null)
      .openings.map(({ kind, a, b }) => `${kind} ${dist(a, b).toFixed(1)}`)
      .sort();
  expect(widths({ remove: [[4, 3.5]], add: [] })).toEqual(["door 0.9", "window 4.0"]);
  // Widened over its neighbour it takes its place.
  const wide = { kind: "door" as const, position: [4, 3.5] as Point, width: 2 };
  expect(widths({ remove: [[4, 3.5]], add: [wide] })).toEqual(["door 2.0", "window 4.0"]);
  const own = { kind: "door" as const, position: [4, 5] as Point, width: 4 };
  expect(widths({ remove: [[4, 5], [4, 3.5]], add: [own, { ...wide, width: 1 }] })).toEqual(["door 0.9", "door 1.0", "door 4.0"]); // biome-ignore format: one line
});

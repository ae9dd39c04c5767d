import { describe, expect, it } from "vitest";
import { points } from "../../fixtures/points";
import { axisOf } from "../fixtures/analysisOf";
import type { DoorArc, PlanSegment } from "../plan/types";
import { looseOpenings } from "./looseOpenings";

const lines = (texts: string[], layer = "0"): PlanSegment[] =>
  texts.map((text, i) => {
    const [a, b] = points(text);
    return { a, b, ids: [i], layer };
  });

/** Two pieces of one wall, and a room behind them. */
const walls = (width: number) =>
  ["0 0, 3 0", `${3 + width} 0, 9 0`, "0 0, 0 6", "9 0, 9 6", "0 6, 9 6"].map((axis) => axisOf(axis));
const glazing = (width: number, offsets = [0, 0.05]) => offsets.map((y) => `3 ${y}, ${3 + width} ${y}`);
const kinds = (drawn: PlanSegment[], width: number, looseArcs: DoorArc[] = []) =>
  looseOpenings(walls(width), { looseSegments: drawn, looseArcs }).clusters.map((cluster) => cluster.kind);

describe("openings on layers without a role", () => {
  it("are windows where lines run from jamb to jamb towards the street", () => {
    const { clusters } = looseOpenings(walls(1.2), { looseSegments: lines(glazing(1.2)), looseArcs: [] });
    expect(clusters).toEqual([
      {
        kind: "window",
        points: [
          [3, 0],
          [4.2, 0],
        ],
        arcRadii: [],
        segLengths: [expect.closeTo(1.2)],
        sourceIds: [0, 1],
        blockName: "loose",
      },
    ]);
  });

  it("are doors where a leaf swings", () => {
    const swing: DoorArc = { center: [3, 0], radius: 0.9, id: 7, mid: [3.6, 0.6] };
    expect(kinds(lines(glazing(1)), 1, [swing])).toEqual(["door"]);
  });

  it.each([
    ["a single line", lines(glazing(1.2, [0]))],
    ["lines over half the gap", lines(["3 0, 3.5 0", "3 0.05, 3.5 0.05"])],
    ["lines across", lines(["3.4 -0.1, 3.4 0.1", "3.8 -0.1, 3.8 0.1"])],
    ["a coverage diagram", lines(glazing(1.2), "KALYPSI")],
    ["the building's axes", lines(glazing(1.2), "S-Axis")],
    ["wires in the wall", lines(["1 0, 8 0", "2 0.05, 6 0.05"]).map((line) => ({ ...line, dashed: true as const }))],
  ])("are not made of %s", (_, drawn) => {
    expect(kinds(drawn, 1.2)).toEqual([]);
  });

  it("do not begin at a corner, whatever runs along the walls beyond it", () => {
    const room = ["0 0, 6 0", "6 0.1, 6 4", "0 0.1, 0 4", "0 4, 6 4", "12 -4, 12 4"].map((axis) => axisOf(axis));
    const footing = lines(["0 -0.1, 12 -0.1", "0 0.1, 12 0.1"]);
    expect(looseOpenings(room, { looseSegments: footing, looseArcs: [] }).clusters).toEqual([]);
  });

  it.each([
    [2, ["door"]],
    [3, []],
  ])("between two rooms, %d m wide", (width, expected) => {
    const across = [...walls(width), axisOf("0 -4, 9 -4")];
    const { clusters } = looseOpenings(across, { looseSegments: lines(glazing(width)), looseArcs: [] });
    expect(clusters.map((cluster) => cluster.kind)).toEqual(expected);
  });
});

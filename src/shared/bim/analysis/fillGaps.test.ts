import { describe, expect, it } from "vitest";
import { axisOf, symbolOf } from "../fixtures/analysisOf";
import { placeOpenings } from "../openings/placeOpenings";
import type { OpeningCluster } from "../plan/types";
import { fillGaps } from "./fillGaps";

const symbol = (line: string, parts: Partial<OpeningCluster> = {}) =>
  symbolOf("door", line, { sourceIds: [7], ...parts });

/** A wall along y = 0 with these gaps, and another one across its end at x = 10. */
const walls = [axisOf("0 0, 10 0", { thickness: 0.1 }), axisOf("10 -3, 10 3", { thickness: 0.1 })];
const gap = (from: number, to: number) => ({
  wallIndex: 0,
  offset: from,
  width: to - from,
  center: [(from + to) / 2, 0] as [number, number],
});

const place = (symbols: OpeningCluster[], gaps = [gap(4, 5)]) =>
  placeOpenings(fillGaps(symbols, gaps, walls, new Set([1]), []), walls, []).map(
    ({ kind, wallIndex, offset, width, sourceIds }) =>
      `${kind} ${wallIndex} ${offset.toFixed(2)} ${width.toFixed(2)}${sourceIds.length ? "" : " gap"}`,
  );

describe("symbols and the gaps in their walls", () => {
  it.each([
    ["an empty gap", [], ["door 0 4.00 1.00 gap"]],
    ["the symbol's own place, when it lies in the gap", [symbol("4.05 0, 4.95 0")], ["door 0 4.05 0.90"]],
    ["a sliding leaf half in its pocket", [symbol("4.4 0, 5.4 0")], ["door 0 4.00 1.00"]],
    [
      "a door on a layer of windows, drawn open without its swing",
      [symbol("4 0.05, 4 1.05", { kind: "window", segLengths: [1] })],
      ["door 0 4.00 1.00"],
    ],
    [
      "two jamb lines and nothing else",
      [symbol("4 -0.05, 4 0.05"), symbol("5 -0.05, 5 0.05")],
      ["door 0 4.00 1.00 gap"],
    ],
  ])("%s", (_, symbols, expected) => {
    expect(place(symbols)).toEqual(expected);
  });

  it("puts the swing of a door beside a corner into the gap that it crosses", () => {
    // From its hinge in the corner the leaf stands open along the other wall.
    const door = symbol("9.95 0.05, 9.95 0.95, 9.05 0.05", { arcRadii: [0.9] });
    expect(place([door], [gap(9.05, 9.95)])).toEqual(["door 0 9.05 0.90"]);
  });

  it("makes two doors of a symbol that two gaps share", () => {
    const pair = symbol("4 0, 5.9 0, 4.1 0.9, 5.8 0.9", { arcRadii: [0.9, 0.9] });
    expect(place([pair], [gap(4, 4.9), gap(5, 5.9)])).toEqual(["door 0 4.00 0.90", "door 0 5.00 0.90"]);
  });
});

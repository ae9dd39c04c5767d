import { describe, expect, it } from "vitest";
import { axisOf } from "../fixtures/analysisOf";
import { bridgeGaps } from "./bridgeGaps";
import type { WallAxis } from "./wallAxis";

const exterior = (axis: string, thickness = 0.25) => axisOf(axis, { thickness });

const rounded = (gaps: { offset: number; width: number }[]) =>
  gaps.map(({ offset, width }) => [Math.round(offset * 100) / 100, Math.round(width * 100) / 100]);

describe("bridging gaps", () => {
  it("makes one wall of two with a gap between them", () => {
    const { walls, gaps } = bridgeGaps([exterior("0 0, 3 0"), exterior("3.9 0, 7.9 0")]);
    expect(walls).toEqual([exterior("0 0, 7.9 0")]);
    expect(gaps).toEqual([{ wallIndex: 0, offset: 3, width: expect.closeTo(0.9), center: [expect.closeTo(3.45), 0] }]);
  });

  it.each([
    ["40 cm wide", "3.4 0, 7 0", 0.25],
    ["3.2 m wide", "6.2 0, 9 0", 0.25],
    ["to a thicker wall", "3.9 0, 7 0", 0.29],
    ["to a wall beside its line", "3.9 0.05, 7 0.05", 0.25],
  ])("leaves a gap open %s", (_, next, thickness) => {
    expect(bridgeGaps([exterior("0 0, 3 0"), exterior(next, thickness)]).gaps).toEqual([]);
  });

  it("finds both openings beside a pier, whatever the order and direction of the three pieces", () => {
    const pieces = ["0 0, 3 0", "3.9 0, 4.6 0", "5.5 0, 8 0"];
    const orders = [
      [0, 1, 2],
      [0, 2, 1],
      [1, 0, 2],
      [1, 2, 0],
      [2, 0, 1],
      [2, 1, 0],
    ];
    for (const order of orders) {
      for (let turned = 0; turned < 8; turned++) {
        const walls = order.map((i): WallAxis => {
          const wall = exterior(pieces[i]);
          return turned & (1 << i) ? { ...wall, start: wall.end, end: wall.start } : { ...wall };
        });
        const bridged = bridgeGaps(walls);
        expect(bridged.walls).toHaveLength(1);
        const fromLeft = bridged.walls[0].start[0] === 0;
        expect(rounded(bridged.gaps)).toEqual(
          fromLeft
            ? [
                [3, 0.9],
                [4.6, 0.9],
              ]
            : [
                [2.5, 0.9],
                [4.1, 0.9],
              ],
        );
      }
    }
  });

  it.each([
    ["no opening where a thicker wall goes on", "3.05 0.05, 4.2 0.05", 0],
    ["the opening beside a column", "3.9 0.05, 4.2 0.05", 1],
    ["the opening before a wall behind it", "3 0.4, 4.2 0.4", 1],
  ])("finds %s", (_, between, found) => {
    const walls = [exterior("0 0, 3 0"), exterior(between, 0.5), exterior("4.2 0, 7 0")];
    expect(bridgeGaps(walls).gaps).toHaveLength(found);
  });

  it("bridges every gap of a long wall, whatever their number", () => {
    const pieces = Array.from({ length: 301 }, (_, i) => exterior(`${i * 3} 0, ${i * 3 + 2} 0`));
    const { walls, gaps } = bridgeGaps(pieces);
    expect(walls).toEqual([exterior("0 0, 902 0")]);
    expect(gaps).toHaveLength(300);
  });

  it("keeps the corner fill of the far end of a piece drawn the other way", () => {
    const [wall] = bridgeGaps([exterior("0 0, 3 0"), { ...exterior("7 0, 3.9 0"), startExt: 0.1 }]).walls;
    expect([wall.startExt, wall.endExt]).toEqual([0, 0.1]);
  });
});

describe("bridging the gaps of wall areas", () => {
  const bridge = (axes: WallAxis[], isCovered: boolean) =>
    bridgeGaps(axes, 0.45, 3.6, () => isCovered, 7, { thickness: 0.05, axis: 0.07, recessGuard: true }).gaps.length;

  it.each([
    ["to a thicker wall", ["0 0, 3 0"], "4 0, 7 0", 0.33],
    ["of 5 m", ["0 0, 3 0"], "8 0, 11 0", 0.25],
    ["between the sides of a niche", ["0 0, 3 0", "3 0, 3 2", "4.2 0, 4.2 2"], "4.2 0, 7 0", 0.25],
    [
      "across a bay beside which an inner wall ends",
      ["0 0, 3 0", "3 0, 3 -2", "3 0, 3 2", "6 0, 6 2"],
      "6 0, 8 0",
      0.25,
    ],
    ["to a stub that touches nothing", ["0 0, 3 0"], "4 0, 4.5 0", 0.25],
    ["across a corridor", ["0 0, 3 0", "3.1 -4, 3.1 4", "4.3 -4, 4.3 4"], "4.4 0, 7 0", 0.25],
  ])("needs symbols for a gap %s", (_, drawn, next, thickness) => {
    const walls = [...drawn.map((axis) => exterior(axis)), exterior(next, thickness)];
    expect(bridge(walls, false)).toBe(0);
    expect(bridge(walls, true)).toBe(1);
  });

  it.each([
    ["walls turn away to both sides", ["0 0, 3 0", "3 0, 3 2", "4.2 0, 4.2 -2"]],
    ["one wall runs across at one end", ["0 0, 3 0", "3.1 -2, 3.1 2"]],
  ])("needs none where %s", (_, drawn) => {
    expect(bridge([...drawn.map((axis) => exterior(axis)), exterior("4.2 0, 7 0")], false)).toBe(1);
  });
});

import { describe, expect, it } from "vitest";
import { points } from "../fixtures/points";
import { polygonArea } from "../geometry/polygon";
import { record } from "./fixtures/drawing";
import { parseHatchLoops, tokenize } from "./parse";

type Groups = Parameters<typeof record>[1][];
const loopsOf = (...groups: Groups) => parseHatchLoops(tokenize(record("HATCH", ...groups)).slice(1));

/** A boundary of the half disc above the x axis: its arc and the line back. */
const halfDisc = (arcGroups: Groups): Groups => [
  [92, 1],
  [93, 2],
  [72, 2],
  [10, 0],
  [20, 0],
  [40, 1],
  ...arcGroups,
  [72, 1],
  [10, -1],
  [20, 0],
  [11, 1],
  [21, 0],
  [97, 0],
];

describe("edge boundaries", () => {
  it("follows an arc in either direction", () => {
    const [left] = loopsOf(
      [91, 1],
      ...halfDisc([
        [50, 0],
        [51, 180],
        [73, 1],
      ]),
    );
    expect(left).toHaveLength(25);
    expect(polygonArea(left)).toBeCloseTo(Math.PI / 2, 1);
    // Clockwise from 180° to 0°, with negated angles: the line before it leads the other way.
    const [right] = loopsOf(
      [91, 1],
      ...halfDisc([
        [50, -180],
        [51, 0],
        [73, 0],
      ]),
    );
    expect(polygonArea(right)).toBeCloseTo(-Math.PI / 2, 1);
  });

  it("closes a circle and an ellipse without repeating a point, also in grid coordinates", () => {
    const far: Groups = [
      [10, 475123.4],
      [20, 4205322.7],
    ];
    const [circle] = loopsOf([91, 1], [92, 1], [93, 1], [72, 2], ...far, [40, 3], [50, 0], [51, 360]);
    const [ellipse] = loopsOf([91, 1], [92, 1], [93, 1], [72, 3], [11, 2], [21, 0], [40, 0.5]);
    expect([circle.length, ellipse.length]).toEqual([24, 24]);
    expect(polygonArea(ellipse)).toBeCloseTo(2 * Math.PI, 0);
  });

  it("adds nothing for splines", () => {
    expect(loopsOf([91, 1], [92, 1], [93, 1], [72, 4], [10, 0], [20, 0], [10, 5], [20, 0], [10, 5], [20, 5])).toEqual(
      [],
    );
  });
});

describe("polyline boundaries", () => {
  const path = (hasBulges: number, count = 3): Groups => [
    [92, 2],
    [72, hasBulges],
    [73, 1],
    [93, count],
    [10, 0],
    [20, 0],
    [42, 1],
    [10, 2],
    [20, 0],
    [10, 2],
    [20, 2],
    [97, 0],
  ];

  it("reads bulges only when the path says that it has some", () => {
    expect(loopsOf([91, 1], ...path(0))).toEqual([points("0 0, 2 0, 2 2")]);
    expect(loopsOf([91, 1], ...path(1))[0].length).toBeGreaterThan(3);
  });

  it("reads the paths that are there, whatever the counts say", () => {
    expect(loopsOf([91, 9], ...path(0, 99), ...path(0))).toHaveLength(2);
    expect(loopsOf([91, 1], ...path(0), ...path(0))).toHaveLength(1);
    expect(loopsOf(...path(0))).toEqual([]);
  });
});

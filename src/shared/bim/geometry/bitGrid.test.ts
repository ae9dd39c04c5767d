import { describe, expect, it } from "vitest";
import { points } from "../../fixtures/points";
import { areasOf } from "./areas";
import { BitGrid } from "./bitGrid";
import { simplify, traceOutlines } from "./outlines";
import { drawLines } from "./rasterLines";
import { ball, octagon, type Shape, square, stepDistance } from "./shapes";

/** A grid drawn with "#" for set cells; the first line is the row with the lowest y. */
function gridOf(...rows: string[]): BitGrid {
  const grid = new BitGrid(rows[0].length, rows.length);
  rows.forEach((row, y) => {
    for (let x = 0; x < row.length; x++) if (row[x] === "#") grid.set(x, y);
  });
  return grid;
}

/** Wider than two words, with runs across their borders. */
function noise(): BitGrid {
  const grid = new BitGrid(75, 20);
  for (let i = 0; i < 75 * 20; i++) if (Math.sin(i * i) > 0.7) grid.set(i % 75, Math.floor(i / 75));
  return grid;
}

const isNear = (shape: Shape, dx: number, dy: number) => shape[Math.abs(dy)] >= Math.abs(dx);

describe("a grid", () => {
  it.each([
    ["a square", square(2)],
    ["an octagon", octagon(3)],
    ["a ball", ball(stepDistance, (distance) => distance <= 4.5)],
  ])("is widened and narrowed by %s", (_, shape) => {
    const grid = noise();
    const clear = grid.inverted();
    const [wide, narrow] = [grid.dilate(shape), clear.erode(shape)];
    const wrong: string[] = [];
    for (let y = 0; y < grid.height; y++) {
      for (let x = 0; x < grid.width; x++) {
        let touches = false;
        for (let dy = 1 - shape.length; dy < shape.length; dy++) {
          for (let dx = -5; dx <= 5; dx++) touches ||= isNear(shape, dx, dy) && grid.has(x + dx, y + dy);
        }
        if (wide.has(x, y) !== touches || narrow.has(x, y) === touches) wrong.push(`${x} ${y}`);
      }
    }
    expect(wrong).toEqual([]);
  });

  it("fills and counts runs across its words", () => {
    const grid = new BitGrid(100, 2);
    grid.fill({ y: 1, from: 30, to: 97 });
    expect([grid.count(), grid.countIn({ y: 1, from: 60, to: 100 }), grid.countIn({ y: 0, from: 0, to: 100 })]).toEqual(
      [67, 37, 0],
    );
    expect(grid.runs()).toEqual([{ y: 1, from: 30, to: 97 }]);
    expect(grid.inverted().count()).toBe(133);
  });

  it("finds areas by their first cells, also one that comes together late", () => {
    const areas = areasOf(gridOf("#.#.#", "#.###", "#....", "###.#"));
    expect(areas.map((area) => area.size)).toEqual([6, 5, 1]);
  });
});

it("makes an octagon of a square by cutting its corners", () => {
  expect([1, 2, 3, 4].map(octagon)).toEqual([
    [1, 0],
    [2, 2, 1],
    [3, 3, 2, 1],
    [4, 4, 4, 3, 2],
  ]);
});

describe("outlines", () => {
  it("run counter-clockwise round an area and clockwise round its hole", () => {
    expect(traceOutlines(gridOf("####", "#..#", "####"))).toEqual([
      [
        [0, 0],
        [4, 0],
        [4, 3],
        [0, 3],
      ],
      [
        [1, 2],
        [3, 2],
        [3, 1],
        [1, 1],
      ],
    ]);
  });

  it("keep only corners that stand out", () => {
    const steps = [0, 1, 2, 3, 4, 5].map((x): [number, number] => [x, x % 2]);
    expect(simplify(steps, 1.2)).toHaveLength(2);
    expect(simplify([...steps, [5, 9], [0, 9], [0, 0]], 1.2)).toEqual([
      [0, 0],
      [5, 1],
      [5, 9],
      [0, 9],
      [0, 0],
    ]);
  });
});

it("draws of a damaged line what lies inside", () => {
  const drawn = (ends: string) => {
    const [a, b] = points(ends);
    const grid = new BitGrid(5, 5);
    drawLines(grid, [{ a, b }], { x0: 0, y0: 0, cell: 1, width: 5, height: 5 });
    return Array.from({ length: 25 }, (_, i) => (grid.has(i % 5, Math.floor(i / 5)) ? "#" : ".")).join("");
  };
  expect(drawn("1 2, 2.9e12 2")).toBe("...........####..........");
  expect(drawn("-3e14 -3e14, 2 2")).toBe("#.....#.....#............");
  expect(drawn("9 1, 9e15 1")).toBe(".".repeat(25));
});

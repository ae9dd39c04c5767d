/*
 * Draws small grids as text, runs the raster operations on them and compares the cells, numbers or
 * distances that come back. The first string is the row with y = 0, so pictures stand upside down
 * against a y axis that points up. Line simplification is checked on plain points.
 */
import { describe, expect, it } from "vitest";
import { simplify, traceOutlines } from "./outlines";
import { dilate, distanceTransform, erode, label } from "./raster";

/** A grid drawn with "#" for set cells; the first line is the row with the lowest y. */
function grid(...rows: string[]) {
  // Rows are joined into one flat array and the width is taken from the first, so all rows must be
  // equally long.
  const cells = Uint8Array.from(rows.join(""), (c) => (c === "#" ? 1 : 0));
  return { cells, width: rows[0].length, height: rows.length };
}

const picture = (cells: Uint8Array, width: number) =>
  Array.from({ length: cells.length / width }, (_, y) =>
    Array.from(cells.subarray(y * width, (y + 1) * width), (c) => (c ? "#" : ".")).join(""),
  );

describe("raster", () => {
  it("widens areas by a square, and stops at the grid's rim", () => {
    const { cells, width, height } = grid("........", "..#...#.", "........", "........");
    expect(picture(dilate(cells, width, height, 1), width)).toEqual([
      "." + "###.###",
      ".###.###",
      ".###.###",
      "........",
    ]);
    // From x = 2 and x = 6 a reach of 2 covers 0 to 4 and 4 to 7, and from y = 1 it covers all
    // four rows.
    expect(picture(dilate(cells, width, height, 2), width)).toEqual(Array(4).fill("########"));
  });

  it("narrows areas, but not where they leave the grid", () => {
    const { cells, width, height } = grid("#####...", "#####.#.", "#####...", "........");
    // Column 4 and row 2 go because clear cells adjoin them; column 0 and row 0 stay because
    // beyond the grid counts as set.
    expect(picture(erode(cells, width, height, 1), width)).toEqual(["####....", "####....", "........", "........"]);
  });

  it("numbers areas by their first cell, also one that comes together late", () => {
    const { cells, width, height } = grid("#.#.#", "#.###", "#....", "###.#");
    const { labels, count } = label(cells, width, height, 1);
    // The cells at x = 2 and x = 4 of the first row meet only through the second row, yet share
    // number 2.
    expect(count).toBe(3);
    expect([...labels]).toEqual([1, 0, 2, 0, 2, 1, 0, 2, 2, 2, 1, 0, 0, 0, 0, 1, 1, 1, 0, 3]);
  });

  it("measures the way to the nearest clear cell over diagonals, the rim being clear", () => {
    const { cells, width, height } = grid("#######", "#######", "#######", "#######", "######.");
    const distances = distanceTransform(cells, width, height);
    const at = (x: number, y: number) => distances[y * width + x];
    expect([at(0, 2), at(1, 2), at(3, 2), at(6, 4)]).toEqual([1, 2, 3, 0]);
    // The clear corner cell is one diagonal away, nearer than the rim at 2.
    expect(at(5, 3)).toBeCloseTo(Math.SQRT2, 6);
  });
});

describe("outlines", () => {
  it("run counter-clockwise round an area and clockwise round its hole", () => {
    const { cells, width, height } = grid("####", "#..#", "####");
    expect(traceOutlines(cells, width, height)).toEqual([
      [
        [0, 0],
        [4, 0],
        [4, 3],
        [0, 3],
      ],
      // Begun where the hole was met first, one cell along its lower side.
      [
        [2, 1],
        [1, 1],
        [1, 2],
        [3, 2],
        [3, 1],
      ],
    ]);
  });

  it("keep only corners that stand out", () => {
    const steps = [0, 1, 2, 3, 4, 5].map((x): [number, number] => [x, x % 2]);
    // The zigzag strays at most about 0.78 from the line between its ends, so only the ends stay.
    expect(simplify(steps, 1.2)).toHaveLength(2);
    // Start and end coincide here, so distance is first measured from that point, which makes [5,
    // 9] the first corner kept.
    expect(simplify([...steps, [5, 9], [0, 9], [0, 0]], 1.2)).toEqual([
      [0, 0],
      [5, 1],
      [5, 9],
      [0, 9],
      [0, 0],
    ]);
  });
});

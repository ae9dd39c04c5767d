/*
 * Writes hatches bit by bit with BitWriter, reads them back through hatchBody and compares the
 * boundary loops. `hatch` writes the fields round a single path, `edges` adds the flags and count
 * of an edge path, and `loopOf` takes the first loop of the result. The order of writing has to
 * match the order of reading in hatchBody, since a field carries no mark of its own. bulgeSegment
 * is called directly, without any bits.
 */
import { describe, expect, it } from "vitest";
import { points } from "../fixtures/points";
import { BitReader, type Point2 } from "./bits";
import { BitWriter } from "./fixtures/bitWriter";
import { bulgeSegment, hatchBody } from "./hatch";

const LINE = 1;
const ARC = 2;
const SPLINE = 4;

/** A solid hatch with one boundary path; what `write` writes are the path's flags and the path. */
function hatch(write: (data: BitWriter) => void) {
  // Elevation, extrusion, the solid bit, a bit that hatchBody passes over and the number of paths;
  // a solid hatch needs no pattern lines after its paths.
  const data = new BitWriter().BD(0).BD3([0, 0, 1]).B(1).B(0).BL(1);
  write(data);
  // No source objects, plain style, no seeds.
  data.BL(0).BS(0).BS(1).BL(0);
  // `end` is the position at which the writer stopped, which readUpTo compares with the reader's.
  return { data: new BitReader(data.toBytes(), 0, data.length), end: data.length };
}
const edges = (write: (data: BitWriter) => void, count = 1) =>
  hatch((data) => {
    // Flags of 1 set none of the bits for polyline, derived or text box, so readLoops reads edges
    // and keeps the loop.
    data.BL(1).BL(count);
    write(data);
  });
const loopOf = ({ data }: ReturnType<typeof hatch>) => hatchBody(data, null).loops[0];
const lineTo = (data: BitWriter, ends: string) => {
  data.RC(LINE);
  for (const [x, y] of points(ends)) data.RD(x).RD(y);
};
const arc = (from: number, to: number, counterClockwise: boolean) =>
  loopOf(edges((data) => data.RC(ARC).RD(1).RD(2).BD(3).BD(from).BD(to).B(counterClockwise)));

describe("a hatch's boundary", () => {
  it("joins lines at their ends, and is dropped with fewer than three points", () => {
    const corner = edges((data) => {
      lineTo(data, "0 0, 1 0");
      lineTo(data, "1 0, 1 1");
    }, 2);
    expect(loopOf(corner)).toEqual(points("0 0, 1 0, 1 1"));
    // A single line gives two points; its loop is dropped and `loops[0]` is undefined.
    expect(loopOf(edges((data) => lineTo(data, "0 0, 1 0")))).toBeUndefined();
  });

  it.each([
    [0, 0, true, 49],
    // Half a circle further on, a full one measures a little more than its turn.
    [3.3, 3.3 + 2 * Math.PI, true, 49],
    [0, Math.PI / 2, true, 13],
    [0, Math.PI / 180, true, 5],
    [0, Math.PI / 2, false, 13],
  ])("draws the arc from %f to %f as chords", (from, to, counterClockwise, count) => {
    const loop = arc(from, to, counterClockwise);
    // A quarter turn takes 48 / 4 = 12 chords, hence 13 points; one degree would need just one
    // chord but is raised to four, hence 5 points.
    expect(loop).toHaveLength(count);
    for (const [x, y] of loop) expect(Math.hypot(x - 1, y - 2)).toBeCloseTo(3, 9);
    const [x, y] = loop.at(-1)!;
    // A clockwise edge runs to the negated angle, which changes the sign of the sine and leaves
    // the cosine as it is.
    expect([x, y]).toEqual([
      expect.closeTo(1 + 3 * Math.cos(to), 9),
      expect.closeTo(2 + 3 * Math.sin(counterClockwise ? to : -to), 9),
    ]);
  });

  it("closes a polyline on its first vertex", () => {
    const square = points("0 0, 2 0, 2 2, 0 2");
    const closed = hatch((data) => {
      data.BL(2).B(0).B(1).BL(4);
      for (const [x, y] of square) data.RD(x).RD(y);
    });
    expect(loopOf(closed)).toEqual([...square, square[0]]);
  });

  it.each([true, false])("reads spline edges of older files, with fit data: %s", (hasFitData) => {
    const corners = points("0 0, 1 2, 3 1, 4 4");
    const path = edges((data) => {
      // With two splines, a fit count wrongly read after the first takes its bits from the second,
      // which puts the reading out of step.
      for (let spline = 0; spline < 2; spline++) {
        data.RC(SPLINE).BL(3).B(0).B(0).BL(8).BL(4);
        for (const knot of [0, 0, 0, 0, 1, 1, 1, 1]) data.BD(knot);
        for (const [x, y] of corners) data.RD(x).RD(y);
        if (hasFitData) data.BL(0);
      }
    }, 2);
    expect(hatchBody(path.data, null, path.end).loops).toEqual([[...corners, ...corners]]);
  });

  it("refuses an edge of an unknown kind", () => {
    // Without an `end` there is no second attempt, so the error of the one reading comes straight
    // out.
    expect(() => loopOf(edges((data) => data.RC(5)))).toThrow("hatch edge 5");
  });
});

describe("bulgeSegment", () => {
  const [a, b]: Point2[] = points("0 0, 2 0");

  it("runs counter-clockwise for a positive bulge", () => {
    const half = bulgeSegment(a, b, 1);
    // A bulge of 1 is half a circle: 24 chords and 25 points, with the lowest one in the middle at
    // index 12.
    expect(half).toHaveLength(25);
    expect(half[12]).toEqual([expect.closeTo(1, 12), expect.closeTo(-1, 12)]);
    expect(bulgeSegment(a, b, -0.5)[9][1]).toBeGreaterThan(0);
  });

  it("is a chord without a bulge or a length", () => {
    expect(bulgeSegment(a, b, 1e-10)).toEqual([a, b]);
    expect(bulgeSegment(a, a, 1)).toEqual([a, a]);
  });
});

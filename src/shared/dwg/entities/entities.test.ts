/*
 * Checks the readers against bits that a BitWriter puts together value by value. The helper read
 * picks a reader by its type number and gives it the written data, fixed common data and four
 * handles; splineData, textData and mlineData are called directly. A test must write the values in
 * the very order in which the reader takes them, since one too few or too many shifts all that
 * follow.
 */
import { describe, expect, it } from "vitest";
import { BitReader } from "../bits";
import { contextOf, inlineStrings } from "../context";
import { BitWriter } from "../fixtures/bitWriter";
import { splineData } from "./curves";
import { ENTITY_READERS } from "./index";
import { mlineData } from "./polylines";
import { textData } from "./texts";

const reader = (data: BitWriter) => new BitReader(data.toBytes(), 0, data.length);

/** Reads an entity of AutoCAD 2004 from the data behind its common ones. */
function read(type: number, data: BitWriter, version = "AC1018") {
  const ctx = contextOf(version, 30);
  const common = {
    ...{ h: 9, mode: 2, nreact: 0, xdicMissing: true, noLinks: true, color: 256, colorFlag: 0 },
    ...{ lineTypeScale: 1, ltFlags: 0, psFlags: 0, matFlags: 0, vs: 0, invisible: false },
  };
  // The layer takes 1, and 2 to 4 are left for the entity: block 2 and attributes 3 and 4 of an
  // insertion, or style 2 and block 3 of a dimension.
  const handles = reader(new BitWriter().H(1).H(2).H(3).H(4));
  const stream = reader(data);
  // Texts come from the data stream itself here, so each TV stands among the other values.
  const strings = inlineStrings(stream, ctx.dec);
  return ENTITY_READERS.get(type)!({ type, data: stream, end: data.length, strings, handles, ctx, common });
}

describe("entities", () => {
  // A BB(0) in place of a DD keeps the default, which is 1 in the third case and x = 3 in the
  // fourth.
  it.each([
    ["all 1", (data: BitWriter) => data.BB(3), [1, 1, 1]],
    ["one for all", (data: BitWriter) => data.BB(2).RD(2.5), [2.5, 2.5, 2.5]],
    ["y and z beside 1", (data: BitWriter) => data.BB(1).DD(2).BB(0), [1, 2, 1]],
    ["y and z beside x", (data: BitWriter) => data.BB(0).RD(3).BB(0).DD(4), [3, 3, 4]],
  ])("read an insertion's scale: %s", (_, write, scale) => {
    const data = new BitWriter().BD3([1, 2]);
    write(data).BD(0).BD3([0, 0, 1]).B(0);
    expect(read(7, data)).toMatchObject({ t: "INSERT", scale, layer: 1, block: 2, cols: 1, rows: 1 });
  });

  it("read an array of insertions with its attributes, but none that would fill the memory", () => {
    // BL(2) is the number of attributes, which stands before the columns and rows.
    const array = (cols: number, rows: number) =>
      new BitWriter().BD3([1, 2]).BB(3).BD(0).BD3([0, 0, 1]).B(1).BL(2).BS(cols).BS(rows).BD(5).BD(6);
    expect(read(8, array(3, 2))).toMatchObject({ cols: 3, rows: 2, dcol: 5, drow: 6, attribs: [3, 4] });
    // Their product of 3,600,000,000 is far beyond the limit of 100,000 cells.
    expect(() => read(8, array(60_000, 60_000))).toThrow("minsert size");
  });

  it("read a light polyline with what its flags announce", () => {
    // The flags announce a closed line (512), a width (4), an elevation (8) and bulges (16). So
    // the width, the elevation and the counts of points and bulges follow.
    const path = new BitWriter()
      .BS(512 + 4 + 8 + 16)
      .BD(0.2)
      .BD(3)
      .BL(2)
      .BL(2);
    // The second point is coded against the first: its x is 5, and BB(0) keeps y = 2.
    path.RD(1).RD(2).DD(5).BB(0).BD(0).BD(-1);
    expect(read(77, path)).toMatchObject({
      closed: true,
      width: 0.2,
      elev: 3,
      pts: [
        [1, 2],
        [5, 2],
      ],
      bulges: [0, -1],
    });
    // One vertex too many. No points are written, because the count is tested before they are
    // read.
    expect(() => read(77, new BitWriter().BS(0).BL(1_000_001))).toThrow("lwpolyline size");
  });

  it("reads how wide the first column of a paragraph text is", () => {
    const paragraphs = new BitWriter().BD3([1, 2]).BD3([0, 0, 1]).BD3([1, 0]).BD(17).BD(0).BD(0.3).BS(1).BS(1);
    paragraphs.BD(8).BD(9).TV("Hall").BS(1).BD(1).B(0).BL(1).BD(1.5).BS(7).BL(0).RC(0).BL(0);
    // BS(2) tells that there are columns, BL(2) is skipped, and BD(8) is the width of the first
    // one, unlike the 17 of the frame.
    paragraphs.B(1).BS(4).B(1).BL(1).BD3([1, 0]).BD3([1, 2]).BD(17).BD(0).BD(17).BD(1).BS(2).BL(2).BD(8).BD(1);
    expect(read(44, paragraphs, "AC1032")).toMatchObject({ text: "Hall", width: 17, column: 8 });
  });

  // A BD3 of two values reads back with z = 0. Only the fields listed here are compared.
  it.each([
    [
      "an older polyline with its vertices",
      15,
      new BitWriter().BS(1).BS(0).BD(0.2).BD(0.1).B(0).BD(9).BD(3).B(1).BL(2),
      { closed: true, width: 0.2, elev: 3, ext: [0, 0, 1], vertices: [2, 3] },
    ],
    [
      "a paragraph text",
      44,
      new BitWriter().BD3([1, 2]).BD3([0, 0, 1]).BD3([0, 1]).BD(7).BD(0.3).BS(5).BS(1).BD(8).BD(9).TV("Hall"),
      { ins: [1, 2, 0], xdir: [0, 1, 0], width: 7, height: 0.3, attach: 5, text: "Hall" },
    ],
    [
      "a linear dimension",
      21,
      new BitWriter()
        .BD3([0, 0, 1])
        .RD(5)
        .RD(6)
        .BD(0)
        .RC(0)
        .TV("about <>")
        .BD(0)
        .BD(0)
        .BD3([1, 1, 1])
        .BD(0)
        .BS(5)
        .BS(1)
        .BD(1)
        .BD(4.2)
        .RD(0)
        .RD(0)
        .BD3([1, 2])
        .BD3([3, 4])
        .BD3([7, 8])
        .BD(0)
        .BD(0.5),
      {
        ...{ dimType: 0, textMid: [5, 6], userText: "about <>", measurement: 4.2, dimRot: 0.5, block: 3 },
        ...{ p13: [1, 2, 0], p14: [3, 4, 0], p10: [7, 8, 0] },
      },
    ],
  ])("read %s", (_, type, data, fields) => expect(read(type, data)).toMatchObject(fields));

  it("read a vertex whose one negative width stands for two", () => {
    // The bulge comes second after a negative width and third after a width of 0. Both must end at
    // 0.25.
    expect(read(10, new BitWriter().RC(0).BD3([1, 2]).BD(-0.5).BD(0.25))).toMatchObject({ bulge: 0.25 });
    expect(read(10, new BitWriter().RC(0).BD3([1, 2]).BD(0).BD(0).BD(0.25))).toMatchObject({ bulge: 0.25 });
  });

  it("read an attribute's tag, and its lines where it has several", () => {
    // The flags 0xff leave out all that can be left out, so only the place, two defaults, the
    // height and the text remain.
    const text = (value: string) => new BitWriter().RC(0xff).RD(1).RD(2).B(1).B(1).RD(0.2).TV(value);
    expect(read(2, text("101").TV("NUMBER"))).toMatchObject({ text: "101", tag: "NUMBER" });
    expect(read(2, text("101").RC(0).RC(1).TV("NUMBER"), "AC1032")).toMatchObject({ text: "101", tag: "NUMBER" });
    // The 2 instead of 1 brings a text of several lines before the tag. Its format code is dropped
    // and its \P becomes a line break.
    const several = text("").RC(0).RC(2).TV("\\H0.7x;Guest\\Proom").TV("NAME");
    expect(read(2, several, "AC1032")).toMatchObject({ text: "Guest\nroom", tag: "NAME" });
    const definition = text("101").TV("NUMBER").BS(0).RC(0).TV("Which?");
    expect(read(3, definition)).toMatchObject({ text: "101", tag: "NUMBER", prompt: "Which?" });
  });
});

it("reads a text with everything that may be left out", () => {
  // Flags of 0 leave nothing out. The 0.1, 0.8 and 2 are read but not kept, so they are missing
  // from the result.
  const data = new BitWriter().RC(0).RD(7).RD(1).RD(2).DD(3).DD(4).B(1).B(1).RD(0.1).RD(0.5).RD(0.2).RD(0.8).TV("A");
  data.BS(2).BS(1).BS(3);
  const stream = reader(data);
  expect(
    textData(
      stream,
      inlineStrings(stream, (bytes) => String.fromCharCode(...bytes)),
    ),
  ).toEqual({
    ...{ ins: [1, 2, 7], align: [3, 4], ext: [0, 0, 1], rot: 0.5, height: 0.2, text: "A", halign: 1, valign: 3 },
  });
});

describe("splineData", () => {
  const byFitPoints = (data: BitWriter) => data.BL(3).BD(0).BD3([0, 0]).BD3([0, 0]).BL(1).BD3([1, 2, 3]);
  const byControlPoints = (data: BitWriter) =>
    data.BL(1).B(0).B(1).B(0).BD(0).BD(0).BL(1).BL(1).B(1).BD(5).BD3([1, 2, 3]).BD(0.5);

  // In AC1027 the second number of a scenario turns 1 into fit points, and a third of 15 turns it
  // back.
  it.each([
    ["AC1018", [1], byControlPoints],
    ["AC1018", [2], byFitPoints],
    ["AC1027", [1, 1, 0], byFitPoints],
    ["AC1027", [1, 1, 15], byControlPoints],
  ])("of %s with scenario %j", (version, scenario, write) => {
    const data = new BitWriter();
    for (const value of scenario) data.BL(value);
    const isByFit = write === byFitPoints;
    expect(splineData(reader(write(data)), contextOf(version, 30))).toMatchObject(
      isByFit ? { closed: false, fit: [[1, 2, 3]], weights: null } : { closed: true, knots: [5], weights: [0.5] },
    );
  });

  it("refuses counts beyond reason", () => {
    const data = new BitWriter().BL(2).BL(3).BD(0).BD3([0, 0]).BD3([0, 0]).BL(100_001);
    expect(() => splineData(reader(data), contextOf("AC1018", 30))).toThrow("spline size");
  });
});

it("places the lines of a multiline on its miters", () => {
  const data = new BitWriter().BD(1).RC(0).BD3([0, 0]).BD3([0, 0, 1]).BS(3).RC(2).BS(1);
  data.BD3([10, 20]).BD3([1, 0]).BD3([0, 1]);
  // The first line has the distances 0.5 and 9, of which 0.5 counts: 20 + 1 * 0.5 = 20.5. The
  // second has none and stays on the vertex at 20.
  data.BS(2).BD(0.5).BD(9).BS(0).BS(0).BS(0);
  expect(mlineData(reader(data))).toMatchObject({ closed: true, lines: [[[10, 20.5, 0]], [[10, 20, 0]]] });
});

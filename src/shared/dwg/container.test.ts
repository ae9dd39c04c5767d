import { describe, expect, it } from "vitest";
import { DwgContainer, decompress } from "./container";
import { dwg } from "./fixtures/dwg";
import { line } from "./fixtures/shapes";
import { copyLiteral, decompressR21, deinterleaveRS } from "./r2007";

const ascii = (text: string) => new TextEncoder().encode(text);
const textOf = (bytes: Uint8Array) => String.fromCharCode(...bytes);

describe("decompress", () => {
  it.each<[bytes: number[], text: string]>([
    [[0x01, ...ascii("ABCD"), 0x11], "ABCD"],
    [[0x01, ...ascii("ABCD"), 0x21, 0x0c, 0, 0x11], "ABCDABC"],
    // A copy that reaches into itself, and one literal byte behind it.
    [[0x01, ...ascii("ABCD"), 0x71, 0, ...ascii("E"), 0x11], "ABCDDDDDDDE"],
    // Lengths beyond a byte: 18 + 255 + 1 literals, then a copy of 33 + 255 + 1 from far back.
    [
      [0, 0, 1, ...ascii("x".repeat(273)), ...ascii("y"), 0x20, 0, 1, 0, 0, 0x11],
      `${"x".repeat(273)}${"y".repeat(290)}`,
    ],
  ])("reads %j", (bytes, text) => expect(textOf(decompress(Uint8Array.from(bytes)))).toBe(text));

  it.each([
    [[0x01, 1, 2, 3, 4, 0x0f], "bad LZ77 opcode 0xf at 6"],
    [[0x01, 1, 2, 3, 4, 0x21, 0x10, 0], "bad back-reference"],
    [[0x0f, 1], "literal past end of compressed data"],
    [[0, 0, 0], "literal length past end"],
    [[0x01, 1, 2, 3, 4, 0x20, 0, 0], "offset past end"],
    // A copy of 76 million bytes.
    [[0x01, 1, 2, 3, 4, 0x20, ...new Uint8Array(300_000), 1, 0, 0], "μια σελίδα του αρχείου είναι κατεστραμμένη"],
  ])("refuses what can't be (%#)", (bytes, message) =>
    expect(() => decompress(Uint8Array.from(bytes))).toThrow(message),
  );
});

describe("AutoCAD 2007's compression", () => {
  it("shuffles literals by their length", () => {
    const shuffled = (length: number) => {
      const out = new Uint8Array(length);
      copyLiteral(
        out,
        0,
        Uint8Array.from({ length }, (_, i) => i),
        0,
        length,
      );
      return [...out];
    };
    expect(shuffled(5)).toEqual([4, 0, 1, 2, 3]);
    expect(shuffled(16)).toEqual([8, 9, 10, 11, 12, 13, 14, 15, 0, 1, 2, 3, 4, 5, 6, 7]);
    expect(shuffled(33).slice(0, 10)).toEqual([24, 25, 26, 27, 28, 29, 30, 31, 16, 17]);
    for (let length = 0; length < 70; length++) expect(new Set(shuffled(length)).size).toBe(length);
  });

  it.each<[bytes: number[], size: number, text: string]>([
    [[0, ...ascii("ABCDEFGH")], 8, "ABCDEFGH"],
    [[0x20, 0, 0, 4, ...ascii("ABCD")], 4, "ABCD"],
    // Three bytes from eight back, as the next instruction's length says, and a literal byte.
    [[0, ...ascii("ABCDEFGH"), 0x37, 1, ...ascii("!")], 12, "ABCDEFGHABC!"],
    [[0, ...ascii("ABCDEFGH")], 9, "ABCDEFGH\0"],
  ])("reads %j into %i bytes", (bytes, size, text) =>
    expect(textOf(decompressR21(Uint8Array.from(bytes), size))).toBe(text),
  );

  it.each([
    [[0x20, 0, 0, 0, 1], 8, "R21: bad first opcode"],
    [[0, 1, 2], 8, "R21: literal past end"],
    [[0, 1, 2, 3, 4, 5, 6, 7, 8, 0x3f, 0], 20, "R21: bad back-reference"],
  ])("refuses %j", (bytes, size, message) =>
    expect(() => decompressR21(Uint8Array.from(bytes), size)).toThrow(message),
  );

  it("takes the data out of interleaved code words", () => {
    expect(textOf(deinterleaveRS(ascii("aAbBcC"), 2, 3))).toBe("abcABC");
    expect([...deinterleaveRS(ascii("aA"), 2, 2)]).toEqual([97, 0, 65, 0]);
  });
});

describe("DwgContainer", () => {
  const head = (text: string, length = 300) => {
    const bytes = new Uint8Array(length);
    bytes.set(ascii(text));
    return bytes;
  };
  const tooManySections = head("AC1015");
  tooManySections[0x15] = 17;

  it.each([
    [head("AC1015", 255), "το αρχείο είναι πολύ μικρό για DWG"],
    [head("PK\u0003\u0004"), "δεν είναι αρχείο DWG"],
    [head("AC1014"), "έκδοση DWG AC1014 χωρίς εγγενή υποστήριξη"],
    [tooManySections, "bad R2000 section locators"],
    [head("AC1018"), "κατεστραμμένη κεφαλίδα DWG"],
    [head("AC1021"), "DWG 2007: το αρχείο είναι πολύ μικρό"],
    [head("AC1021", 2000), "DWG 2007: κατεστραμμένη κεφαλίδα"],
  ])("refuses what it can't open (%#)", (bytes, message) => expect(() => new DwgContainer(bytes)).toThrow(message));

  it.each(["AC1018", "AC1021"])("gives a section of %s no more memory than its pages can fill", (version) => {
    const container = new DwgContainer(dwg({ version, entities: [line("0 0, 1 1")] }));
    const sections = container.r2007?.sections ?? container.sections;
    const section: object = sections.get("AcDb:Handles")!;
    Object.assign(section, { size: 2 ** 40, dataSize: 2 ** 40 });
    expect(() => container.section("AcDb:Handles")).toThrow("η ενότητα AcDb:Handles είναι κατεστραμμένη");
    Object.assign(section, { encrypted: 1 });
    expect(() => container.section("AcDb:Handles")).toThrow("κρυπτογραφημένη (DWG με κωδικό)");
    expect(() => container.section("AcDb:Preview")).toThrow("η ενότητα AcDb:Preview λείπει");
  });
});

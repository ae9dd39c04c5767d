/*
 * Checks the bit reader and its helpers against small inputs whose results can be worked out by
 * hand. Most inputs are bits written as text, which `reader` turns into bytes; longer ones come
 * from `BitWriter`. The later tests join the parts: references read by `H` go through
 * `resolveHandle`, and the resulting handles must agree with those of `parseHandleMap`.
 */
import { describe, expect, it } from "vitest";
import { BitReader, crc16, readMC, readMS, readUMC, resolveHandle, stringStream } from "./bits";
import { BitWriter } from "./fixtures/bitWriter";
import { parseHandleMap } from "./handleMap";

/** A reader over bits written as a text, in groups as they read. */
function reader(bits: string): BitReader {
  const writer = new BitWriter();
  for (const bit of bits.replace(/\s/g, "")) writer.B(Number(bit));
  // The end is given in bits, so the filling of the last byte doesn't count as data.
  return new BitReader(writer.toBytes(), 0, writer.length);
}
const byte = (value: number) => value.toString(2).padStart(8, "0");

describe("BitReader reads", () => {
  it.each<[code: keyof BitReader & string, bits: string, value: unknown]>([
    ["BB", "10", 2],
    ["RC", "11111110", 254],
    ["BS", `01 ${byte(200)}`, 200],
    ["BS", `00 ${byte(1)} ${byte(2)}`, 513],
    ["BS", "10", 0],
    ["BS", "11", 256],
    ["BL", `00 ${byte(1)} ${byte(0)} ${byte(0)} ${byte(128)}`, 2 ** 31 + 1],
    ["BLL", `010 ${byte(1)} ${byte(1)}`, 257],
    ["BD", "01", 1],
    ["BD", "10", 0],
    ["BT", "1", 0],
    ["BE", "1", [0, 0, 1]],
    ["BE", "0 10 10 01", [0, 0, 1]],
    ["H", "0101 0010 00000001 00000010", [5, 258]],
    ["H", "0110 0000", [6, 0]],
    ["BOT", `00 ${byte(19)}`, 19],
    ["BOT", `01 ${byte(4)}`, 500],
    ["BOT", `11 ${byte(244)} ${byte(1)}`, 500],
    ["TU", `01 ${byte(3)} ${byte(65)} ${byte(0)} ${byte(0)} ${byte(0)} ${byte(66)} ${byte(0)}`, "A"],
    // By layer; a true colour with its value; one of a book, whose value lies elsewhere; a transparent one.
    ["ENC", "11", { index: 256, flag: 1, rgb: null }],
    ["ENC", `00 ${byte(7)} ${byte(0x80)} 01 ${byte(9)}`, { index: 7, flag: 0x80, rgb: 9 }],
    ["ENC", `00 ${byte(7)} ${byte(0xc0)}`, { index: 7, flag: 0xc0, rgb: null }],
    ["ENC", `00 ${byte(7)} ${byte(0x20)} 01 ${byte(9)}`, { index: 7, flag: 0x20, rgb: null }],
  ])("%s from %s", (code, bits, value) => {
    const data = reader(bits);
    expect((data[code] as () => unknown)()).toEqual(value);
    // The code must also use up its bits: `TU` gives "A" but still has to pass the zero and the
    // "B" behind it, or the next value would be read from the wrong place.
    expect(data.p).toBe(data.n);
  });

  it("a double that differs from its default in its lower bytes only", () => {
    const last = 1234.5678;
    const next = 1234.5679;
    const stored = [...new Uint8Array(Float64Array.of(next).buffer)].map(byte);
    expect(reader("00").DD(last)).toBe(last);
    expect(reader(`11 ${stored.join("")}`).DD(last)).toBe(next);
    // Code 2 stores bytes 4 and 5 before bytes 0 to 3; the top two come from the default.
    expect(reader(`10 ${stored[4]}${stored[5]}${stored.slice(0, 4).join("")}`).DD(last)).toBe(next);
    // Near 1234 a double's last place is 2 ** -42, so this default lies four such steps off and
    // shares the upper four bytes.
    expect(reader(`01 ${stored.slice(0, 4).join("")}`).DD(next + 2 ** -40)).toBe(next);
  });

  it("an 8-bit text up to its first zero", () => {
    const decode = (bytes: Uint8Array) => String.fromCharCode(...bytes);
    expect(reader(`01 ${byte(4)} ${byte(65)} ${byte(66)} ${byte(0)} ${byte(67)}`).TV(decode)).toBe("AB");
  });

  it("nothing beyond its end, though the last byte has more bits", () => {
    const data = new BitReader(Uint8Array.of(0xff), 0, 5);
    expect(data.bits(5)).toBe(31);
    expect(() => data.B()).toThrow("read past end");
    // From bit 4 only 12 of the 16 bits are left: the first byte reads well, the second throws.
    expect(() => new BitReader(Uint8Array.of(1, 2), 4).RS()).toThrow("read past end");
    expect(() => reader("11").BL()).toThrow("BL code 3");
    expect(() => reader("11").BD()).toThrow("BD code 3");
  });
});

it("reads modular numbers", () => {
  // The top bit of 0x8001 announces another word, and each word adds 15 bits: 1 + 2 * 32768 =
  // 65537.
  expect(readMS(Uint8Array.of(1, 0x80, 2, 0), 0)).toEqual([65537, 4]);
  expect(readUMC(Uint8Array.of(0x81, 1), 0)).toEqual([129, 2]);
  expect(readMC(Uint8Array.of(0x81, 1), 0)).toEqual([129, 2]);
  // In the last byte 0x40 is the sign, which leaves 1 as the amount.
  expect(readMC(Uint8Array.of(0x41), 0)).toEqual([-1, 1]);
  expect(() => readMC(Uint8Array.of(0x81), 0)).toThrow("MC past end");
});

it("sums bytes up", () => {
  const abc = new TextEncoder().encode("abc");
  expect([crc16(abc), crc16(abc, 0, 3, 0), crc16(abc, 1, 1)]).toEqual([0x6b39, 0x9738, 0xc0c1]);
});

// The holder's own handle is 0x20. Codes 6 and 8 ignore the value, hence the 9 that must leave no
// trace; 10 and 12 add and subtract it; 5 takes it as it is.
it.each([
  [6, 9, 0x21],
  [8, 9, 0x1f],
  [10, 5, 0x25],
  [12, 5, 0x1b],
  [5, 0x40, 0x40],
])("resolves a reference of code %i and value %i", (code, value, handle) =>
  expect(resolveHandle([code, value], 0x20)).toBe(handle),
);

describe("stringStream", () => {
  // 3000 characters need over 48000 bits, more than the 15 bits of a single length word can tell.
  it.each([1, 3000])("finds a text of %i characters at the end of the data", (length) => {
    const texts = new BitWriter().TU("x".repeat(length));
    const data = new BitWriter().bits(5, 3).append(texts);
    // The upper part stands first, because `stringStream` reads backwards from the last bit and
    // meets the lower word, with its mark 0x8000, before it.
    if (texts.length >= 0x8000) data.RS(texts.length >> 15);
    data.RS(texts.length >= 0x8000 ? (texts.length & 0x7fff) | 0x8000 : texts.length).B(1);
    expect(stringStream(data.toBytes(), data.length - 1)?.TU()).toHaveLength(length);
  });

  it("finds none where there are none", () => {
    expect(stringStream(Uint8Array.of(0), 7)).toBeNull();
    // The length word at bit 7 is 0xffff, so a second one is sought at bit -9, before the data
    // begin.
    expect(() => stringStream(Uint8Array.of(0xff, 0xff, 0xff), 23)).toThrow("bad string stream");
  });
});

it("tells neighbours apart whose handles have more digits than a double", () => {
  // The head 0101 1000 means code 5 with eight bytes of value.
  const handleOf = (last: number) =>
    reader(`0101 1000 ${[0xbd, 0xe5, 0xb2, 0x7e, 0xe5, 0xf5, 0xc9, last].map(byte).join("")}`).H();
  const first = resolveHandle(handleOf(0x3c), 0);
  expect(resolveHandle(handleOf(0x3d), 0)).toBe(first + 1);
  expect(resolveHandle([12, 1], first + 1)).toBe(first);
  // The same two in a map: the first in full, the second counted on from it.
  const inFull = [0xbc, 0x92, 0xd7, 0xaf, 0xee, 0xcf, 0xec, 0xf2, 0xbd, 0x1];
  // The leading size, 15, counts its own two bytes, the ten of the full handle, and 5, 1 and 7.
  // The second entry adds 1 to the handle and 7 to the 5, which gives 12.
  const map = Uint8Array.from([0, 2 + inFull.length + 3, ...inFull, 5, 1, 7, 0, 0]);
  expect([...parseHandleMap(map)]).toEqual([
    [first, 5],
    [first + 1, 12],
  ]);
});

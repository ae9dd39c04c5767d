import { longerHandle } from "./bytes";
import { DwgParseError } from "./parseError";

export { crc16, i32, i64, readMC, readMS, readUMC, u16, u32, u64 } from "./bytes";
export { DwgParseError };

export type Point2 = [x: number, y: number];
export type Point3 = [x: number, y: number, z: number];
/** A reference to another object; `resolveHandle` makes the other's handle of it. */
export type HandleRef = readonly [code: number, value: number];

export interface TableColor {
  index: number;
  rgb: number;
  flag: number;
}
export interface EntityColor {
  index: number;
  rgb: number | null;
  flag: number;
}

/** The direction that nearly every entity is seen from: one record for all of them. */
export const UPWARD: Point3 = [0, 0, 1];

/** One double at a time, byte by byte. */
const scratch = new DataView(new ArrayBuffer(8));

/**
 * A cursor over bit-coded values, most significant bit first. Its operations carry the names of the format's bit
 * codes: B bit, S short, L long, D double, C char, R raw, T text, H handle; DD is a double with a default.
 */
export class BitReader {
  constructor(
    readonly d: Uint8Array,
    /** Position in bits; callers set it to skip data. */
    public p = 0,
    /** Where the data end, in bits. */
    public n = d.length * 8,
  ) {}

  bits(count: number): number {
    const end = this.advance(count);
    let value = 0;
    for (let at = end - count; at < end; ) {
      const taken = Math.min(8 - (at & 7), end - at);
      const byte = this.d[at >>> 3] >>> (8 - (at & 7) - taken);
      value = value * 2 ** taken + (byte & (2 ** taken - 1));
      at += taken;
    }
    return value;
  }

  B(): number {
    const at = this.advance(1) - 1;
    return (this.d[at >>> 3] >>> (7 - (at & 7))) & 1;
  }

  BB(): number {
    const at = this.advance(2) - 2;
    const byte = at >>> 3;
    return (((this.d[byte] << 8) | this.d[byte + 1]) >>> (14 - (at & 7))) & 3;
  }

  RC(): number {
    const at = this.advance(8) - 8;
    const byte = at >>> 3;
    const shift = at & 7;
    return shift === 0 ? this.d[byte] : (((this.d[byte] << 8) | this.d[byte + 1]) >>> (8 - shift)) & 0xff;
  }

  bytes(count: number, out: Uint8Array): void {
    for (let i = 0; i < count; i++) out[i] = this.RC();
  }

  RS(): number {
    return this.RC() | (this.RC() << 8);
  }

  RL(): number {
    const at = this.advance(32) - 32;
    const { d } = this;
    const byte = at >>> 3;
    const shift = at & 7;
    let word = (d[byte] << 24) | (d[byte + 1] << 16) | (d[byte + 2] << 8) | d[byte + 3];
    if (shift > 0) word = (word << shift) | (d[byte + 4] >>> (8 - shift));
    // Its lowest byte comes first.
    return ((word >>> 24) | ((word >>> 8) & 0xff00) | ((word << 8) & 0xff0000) | (word << 24)) >>> 0;
  }

  RD(): number {
    scratch.setUint32(0, this.RL(), true);
    scratch.setUint32(4, this.RL(), true);
    return scratch.getFloat64(0, true);
  }

  BS(): number {
    const code = this.BB();
    if (code === 0) return this.RS();
    if (code === 1) return this.RC();
    return code === 2 ? 0 : 256;
  }

  BL(): number {
    const code = this.BB();
    if (code === 0) return this.RL();
    if (code === 1) return this.RC();
    if (code === 2) return 0;
    throw new DwgParseError("BL code 3");
  }

  BLL(): number {
    const count = this.bits(3);
    let value = 0;
    for (let i = 0; i < count; i++) value += this.RC() * 2 ** (8 * i);
    return value;
  }

  BD(): number {
    const code = this.BB();
    if (code === 0) return this.RD();
    if (code === 1) return 1;
    if (code === 2) return 0;
    throw new DwgParseError("BD code 3");
  }

  /** Only the bytes that differ from the default are stored: all, the low six, the low four or none. */
  DD(fallback: number): number {
    const code = this.BB();
    if (code === 0) return fallback;
    if (code === 3) return this.RD();
    scratch.setFloat64(0, fallback, true);
    if (code === 2) scratch.setUint16(4, this.RS(), true);
    scratch.setUint32(0, this.RL(), true);
    return scratch.getFloat64(0, true);
  }

  RD2(): Point2 {
    return [this.RD(), this.RD()];
  }

  RD3(): Point3 {
    return [this.RD(), this.RD(), this.RD()];
  }

  BD2(): Point2 {
    return [this.BD(), this.BD()];
  }

  BD3(): Point3 {
    return [this.BD(), this.BD(), this.BD()];
  }

  DD2([x, y]: readonly number[]): Point2 {
    return [this.DD(x), this.DD(y)];
  }

  DD3([x, y, z]: readonly number[]): Point3 {
    return [this.DD(x), this.DD(y), this.DD(z)];
  }

  /** Thickness. */
  BT(): number {
    return this.B() ? 0 : this.BD();
  }

  /** Extrusion: the direction that an entity's plane is seen from. */
  BE(): Point3 {
    return this.B() ? UPWARD : this.BD3();
  }

  H(): HandleRef {
    const head = this.RC();
    let value = 0;
    for (let left = head & 15; left > 0; left--) value = longerHandle(value, 256, this.RC());
    return [head >> 4, value];
  }

  /** Object type, from AutoCAD 2010 on. */
  BOT(): number {
    const code = this.BB();
    if (code === 0) return this.RC();
    return code === 1 ? this.RC() + 496 : this.RS();
  }

  /** Text, from AutoCAD 2007 on. A zero ends it before its stored length does. */
  TU(): string {
    const count = this.BS();
    const end = this.p + count * 16;
    let text = "";
    for (let i = 0; i < count; i++) {
      const unit = this.RS();
      if (unit === 0) break;
      text += String.fromCharCode(unit);
    }
    this.skipTo(end);
    return text;
  }

  /** Text of AutoCAD 2000 and 2004, in the drawing's code page. */
  TV(decode: (bytes: Uint8Array) => string): string {
    const count = this.BS();
    if (count === 0) return "";
    this.advance(count * 8);
    this.p -= count * 8;
    const bytes = new Uint8Array(count);
    this.bytes(count, bytes);
    const end = bytes.indexOf(0);
    return decode(end < 0 ? bytes : bytes.subarray(0, end));
  }

  /** Colour of a layer, from AutoCAD 2004 on. */
  CMC(): TableColor {
    return { index: this.BS(), rgb: this.BL(), flag: this.RC() };
  }

  /** Colour of an entity, from AutoCAD 2004 on. */
  ENC(): EntityColor {
    const raw = this.BS();
    const flag = raw >>> 8;
    // A colour of a book (0x40) lies in an object of its own, and its value with it.
    const rgb = (flag & 0xc0) === 0x80 ? this.BL() : null;
    // Transparency.
    if (flag & 0x20) this.BL();
    return { index: raw & 0x1ff, rgb, flag };
  }

  private advance(count: number): number {
    const end = this.p + count;
    if (end > this.n) throw new DwgParseError("read past end");
    this.p = end;
    return end;
  }

  private skipTo(end: number): void {
    this.advance(end - this.p);
  }
}

/** The handle that a reference means in the object that holds it: absolute, or counted from its own. */
export function resolveHandle([code, value]: HandleRef, own: number): number {
  if (code === 6) return own + 1;
  if (code === 8) return own - 1;
  if (code === 10) return own + value;
  return code === 12 ? own - value : value;
}

/**
 * From AutoCAD 2007 on an object's texts lie together before the end of its data. The last bit tells whether there
 * are any, and their length stands before it. Null without texts.
 */
export function stringStream(bytes: Uint8Array, endBit: number): BitReader | null {
  const at = (bit: number) => {
    if (bit < 0) throw new DwgParseError("bad string stream");
    return new BitReader(bytes, bit);
  };
  if (!at(endBit).B()) return null;
  let start = endBit - 16;
  let size = at(start).RS();
  if (size & 0x8000) {
    start -= 16;
    size = (size & 0x7fff) + at(start).RS() * 0x8000;
  }
  start -= size;
  if (start < 0) throw new DwgParseError("bad string stream");
  return new BitReader(bytes, start, endBit);
}

import { u16 } from "./bytes";
import { DwgParseError } from "./parseError";

/** Decompresses a page of AutoCAD 2007 into exactly `size` bytes; what the stream doesn't write stays 0. */
export function decompressR21(src: Uint8Array, size: number): Uint8Array {
  return new Decompressor(src, size).run();
}

/** Literal runs alternate with one or several copies of what was written before. */
class Decompressor {
  private readonly out: Uint8Array;
  private written = 0;
  private at = 0;
  private opcode = 0;
  /** Of the copy to be made, then of the literal that its last byte announces. */
  private length = 0;
  private offset = 0;

  constructor(
    private readonly src: Uint8Array,
    size: number,
  ) {
    this.out = new Uint8Array(size);
  }

  run(): Uint8Array {
    this.opcode = this.next();
    if (this.opcode >> 4 === 2) {
      this.at += 2;
      this.length = this.next() & 7;
      if (this.length === 0) throw new DwgParseError("R21: bad first opcode");
    }
    while (this.hasInput) {
      this.writeLiteral();
      if (!this.hasInput) break;
      this.opcode = this.next();
      this.writeCopies();
    }
    return this.out;
  }

  private writeLiteral(): void {
    const { src, out, written } = this;
    const length = this.length || this.literalLength();
    if (written + length > out.length || this.at + length > src.length) {
      throw new DwgParseError("R21: literal past end");
    }
    copyLiteral(out, written, src, this.at, length);
    this.written += length;
    this.at += length;
    this.length = 0;
  }

  private literalLength(): number {
    let length = this.opcode + 8;
    if (length !== 23) return length;
    const more = this.next();
    length += more;
    if (more !== 255) return length;
    for (let word = 0xffff; word === 0xffff && this.hasInput; length += word) {
      word = u16(this.src, this.at);
      this.at += 2;
    }
    return length;
  }

  /** Ends where a literal follows. */
  private writeCopies(): void {
    for (;;) {
      this.readInstruction();
      this.copyBack();
      this.length = this.opcode & 7;
      if (this.length > 0 || !this.hasInput) return;
      this.opcode = this.next();
      const kind = this.opcode >> 4;
      if (kind === 0) return;
      // After a copy, 0 announces a literal: the copies of kind 0 are written as kind 15.
      if (kind === 15) this.opcode &= 15;
    }
  }

  private readInstruction(): void {
    const { opcode } = this;
    const kind = opcode >> 4;
    const low = opcode & 15;
    if (kind === 0) {
      this.offset = this.next() + 1;
      this.opcode = this.next();
      this.offset += (this.opcode & 0x78) << 5;
      this.length = low + 0x13 + ((this.opcode & 0x80) >> 3);
    } else if (kind === 1) {
      this.offset = this.next() + 1;
      this.opcode = this.next();
      this.offset += (this.opcode & 0xf8) << 5;
      this.length = low + 3;
    } else if (kind === 2) {
      this.offset = this.next() | (this.next() << 8);
      this.length = low & 7;
      if (low & 8) {
        this.offset++;
        this.length += (this.next() << 3) + 0x100;
        this.opcode = this.next();
        this.length += (this.opcode & 0xf8) << 8;
      } else {
        this.opcode = this.next();
        this.length += this.opcode & 0xf8;
      }
    } else {
      this.opcode = this.next();
      this.offset = low + ((this.opcode & 0xf8) << 1) + 1;
      this.length = kind;
    }
  }

  private copyBack(): void {
    const { out, written, offset, length } = this;
    if (offset > written || written + length > out.length) throw new DwgParseError("R21: bad back-reference");
    if (offset >= length && length > SHORT) out.copyWithin(written, written - offset, written - offset + length);
    else for (let i = written; i < written + length; i++) out[i] = out[i - offset];
    this.written += length;
  }

  private get hasInput(): boolean {
    return this.at < this.src.length;
  }

  /** 0 beyond the end: the lengths that follow from it are checked. */
  private next(): number {
    return this.src[this.at++] ?? 0;
  }
}

/** Up to here a loop is quicker than the platform's own copy. */
const SHORT = 32;

/** Copies a literal run, whose bytes are stored out of order: by 32, and in an order of its own for each rest. */
export function copyLiteral(dst: Uint8Array, d: number, src: Uint8Array, s: number, length: number): void {
  for (let left = length; left > 0; left -= 32, d += 32, s += 32) {
    const order = ORDERS[Math.min(left, 32)];
    for (let i = 0; i < order.length; i++) dst[d + i] = src[s + order[i]];
  }
}

/** For each length the groups of bytes (size@start) in the order in which they are written. */
const GROUPS = [
  "",
  "1@0",
  "2@0",
  "3@0",
  "4@0",
  "1@4 4@0",
  "1@5 4@1 1@0",
  "2@5 4@1 1@0",
  "8@0",
  "1@8 8@0",
  "1@9 8@1 1@0",
  "2@9 8@1 1@0",
  "4@8 8@0",
  "1@12 4@8 8@0",
  "1@13 4@9 8@1 1@0",
  "2@13 4@9 8@1 1@0",
  "16@0",
  "8@9 1@8 8@0",
  "1@17 16@1 1@0",
  "3@16 16@0",
  "4@16 16@0",
  "1@20 4@16 16@0",
  "2@20 4@16 16@0",
  "3@20 4@16 16@0",
  "8@16 16@0",
  "8@17 1@16 16@0",
  "1@25 8@17 1@16 16@0",
  "2@25 8@17 1@16 16@0",
  "4@24 8@16 16@0",
  "1@28 4@24 8@16 16@0",
  "2@28 4@24 8@16 16@0",
  "1@30 4@26 8@18 16@2 2@0",
  "16@16 16@0",
];

/** The bytes of a group: two and three turn round, sixteen swap their halves. */
const WITHIN_GROUP: Record<string, number[]> = {
  1: [0],
  2: [1, 0],
  3: [2, 1, 0],
  4: [0, 1, 2, 3],
  8: [0, 1, 2, 3, 4, 5, 6, 7],
  16: [8, 9, 10, 11, 12, 13, 14, 15, 0, 1, 2, 3, 4, 5, 6, 7],
};

const ORDERS = GROUPS.map((groups) =>
  Uint8Array.from(
    groups.split(" ").flatMap((group) => {
      const [size, start] = group.split("@");
      return (WITHIN_GROUP[size] ?? []).map((byte) => byte + Number(start));
    }),
  ),
);

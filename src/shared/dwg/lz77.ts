import { DwgParseError } from "./parseError";

/** A byte of compressed data adds at most so many bytes, if it is one of the zeros of a length. */
export const MOST_BYTES_PER_BYTE = 255;

/** Hundreds of times what a page holds; a few damaged bytes could ask for thousands of millions. */
const LARGEST_PAGE = 2 ** 26;

/**
 * Decompresses a page. The data alternate between copies of what was written before and literal bytes; a byte below
 * 0x10 where a copy may stand is the length of a literal.
 */
export function decompress(src: Uint8Array, expectedSize = 0): Uint8Array {
  return new Decompressor(src, expectedSize).run();
}

const END = 0x11;

class Decompressor {
  private at = 0;
  private out: Uint8Array;
  private length = 0;

  constructor(
    private readonly src: Uint8Array,
    expectedSize: number,
  ) {
    this.out = new Uint8Array(Math.max(1024, Math.min(expectedSize, src.length * MOST_BYTES_PER_BYTE)));
  }

  run(): Uint8Array {
    const { src } = this;
    this.copyLiteral(this.literalLength());
    while (this.at < src.length) {
      const opcode = src[this.at++];
      if (opcode === END) break;
      if (opcode >= 0x40) {
        const offset = (this.next() << 2) | ((opcode & 0x0c) >> 2);
        this.copy((opcode >> 4) - 1, offset, opcode & 3);
      } else if (opcode >= 0x20) {
        const count = opcode === 0x20 ? this.longCount() + 33 : opcode - 30;
        this.copyFar(count, 0);
      } else if (opcode >= 0x10) {
        const count = opcode === 0x10 ? this.longCount() + 9 : (opcode & 0x0f) + 2;
        this.copyFar(count, 0x3fff);
      } else {
        throw new DwgParseError(`bad LZ77 opcode 0x${opcode.toString(16)} at ${this.at}`);
      }
    }
    return this.out.subarray(0, this.length);
  }

  /** The offset and the number of literal bytes after the copy share two bytes. */
  private copyFar(count: number, least: number): void {
    const low = this.next();
    const offset = (low >> 2) | (this.next() << 6);
    this.copy(count, offset + least, low & 3);
  }

  private copy(count: number, offset: number, literal: number): void {
    const from = this.length - offset - 1;
    if (from < 0) throw new DwgParseError("bad back-reference");
    this.reserve(count);
    const { out, length } = this;
    this.length += count;
    // The source may reach into what is being written: a run repeats itself.
    if (count > SHORT && offset >= count) out.copyWithin(length, from, from + count);
    else for (let i = 0; i < count; i++) out[length + i] = out[from + i];
    this.copyLiteral(literal || this.literalLength());
  }

  private copyLiteral(count: number): void {
    const { src, at } = this;
    if (at + count > src.length) throw new DwgParseError("literal past end of compressed data");
    this.reserve(count);
    const { out, length } = this;
    if (count > SHORT) out.set(src.subarray(at, at + count), length);
    else for (let i = 0; i < count; i++) out[length + i] = src[at + i];
    this.at += count;
    this.length += count;
  }

  /** 0 where no literal follows: the byte is the next copy's. */
  private literalLength(): number {
    const byte = this.src[this.at];
    if (byte === undefined || byte >= 0x10) return 0;
    this.at++;
    return byte > 0 ? byte + 3 : 18 + this.afterZeros("literal length past end");
  }

  private longCount(): number {
    const byte = this.next();
    return byte > 0 ? byte : 255 + this.afterZeros("offset past end");
  }

  /** Each zero counts 255, and the byte that ends them counts itself. */
  private afterZeros(message: string): number {
    let count = 0;
    for (; this.src[this.at] === 0; this.at++) count += 255;
    if (this.at >= this.src.length) throw new DwgParseError(message);
    return count + this.src[this.at++];
  }

  private next(): number {
    if (this.at >= this.src.length) throw new DwgParseError("offset past end");
    return this.src[this.at++];
  }

  private reserve(count: number): void {
    const needed = this.length + count;
    if (needed <= this.out.length) return;
    if (needed > LARGEST_PAGE) throw new DwgParseError("μια σελίδα του αρχείου είναι κατεστραμμένη");
    const grown = new Uint8Array(2 ** Math.ceil(Math.log2(needed)));
    grown.set(this.out);
    this.out = grown;
  }
}

/** Up to here a loop is quicker than the platform's own copy. */
const SHORT = 32;

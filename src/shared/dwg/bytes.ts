import { DwgParseError } from "./parseError";

/** Little-endian numbers at a byte offset. Callers check the bounds. */
export const u16 = (d: Uint8Array, at: number): number => d[at] | (d[at + 1] << 8);
export const i32 = (d: Uint8Array, at: number): number => u16(d, at) | (u16(d, at + 2) << 16);
export const u32 = (d: Uint8Array, at: number): number => i32(d, at) >>> 0;
export const u64 = (d: Uint8Array, at: number): number => u32(d, at) + u32(d, at + 4) * 2 ** 32;
export const i64 = (d: Uint8Array, at: number): number => u32(d, at) + i32(d, at + 4) * 2 ** 32;

type ValueAndNext = [value: number, next: number];

/** Modular short: 15 bits a word, least significant first; the high bit says that another word follows. */
export function readMS(d: Uint8Array, at: number): ValueAndNext {
  let value = 0;
  for (let unit = 1; ; unit *= 0x8000, at += 2) {
    if (at + 2 > d.length) throw new DwgParseError("MS past end");
    const word = u16(d, at);
    value += (word & 0x7fff) * unit;
    if (word < 0x8000) return [value, at + 2];
  }
}

/** Unsigned modular char: 7 bits a byte, least significant first. */
export function readUMC(d: Uint8Array, at: number): ValueAndNext {
  let value = 0;
  for (let unit = 1; ; unit *= 0x80, at++) {
    if (at >= d.length) throw new DwgParseError("UMC past end");
    value += (d[at] & 0x7f) * unit;
    if (d[at] < 0x80) return [value, at + 1];
  }
}

/** Signed modular char: as the unsigned one, but the last byte keeps its bit 6 for the sign. */
export function readMC(d: Uint8Array, at: number): ValueAndNext {
  let value = 0;
  for (let unit = 1; ; unit *= 0x80, at++) {
    if (at >= d.length) throw new DwgParseError("MC past end");
    const byte = d[at];
    if (byte >= 0x80) {
      value += (byte & 0x7f) * unit;
      continue;
    }
    value += (byte & 0x3f) * unit;
    return [byte & 0x40 ? 0 - value : value, at + 1];
  }
}

/** Up to here a double holds every whole number. */
const EXACT = 2 ** 53;

/**
 * The handle with one more digit behind it; `base` is a power of two. Handles from 2^53 on, which some programs give,
 * would become one and the same number: they keep their lowest 53 bits and stand below zero. Counting on from one leads
 * to its neighbours all the same.
 */
export function longerHandle(handle: number, base: number, digit: number): number {
  if (handle >= 0 && handle < EXACT / base) return handle * base + digit;
  return ((((handle * base) % EXACT) + EXACT) % EXACT) + digit - EXACT;
}

/** A handle as an unsigned modular char. */
export function readHandle(d: Uint8Array, at: number): ValueAndNext {
  const [, next] = readUMC(d, at);
  let handle = 0;
  for (let i = next - 1; i >= at; i--) handle = longerHandle(handle, 0x80, d[i] & 0x7f);
  return [handle, next];
}

const CRC_TABLE = Uint16Array.from({ length: 256 }, (_, byte) => {
  let crc = byte;
  for (let bit = 0; bit < 8; bit++) crc = crc & 1 ? (crc >>> 1) ^ 0xa001 : crc >>> 1;
  return crc;
});

/** The check sum of objects, which start from that seed. */
export function crc16(d: Uint8Array, start = 0, end = d.length, seed = 0xc0c1): number {
  let crc = seed;
  for (let i = start; i < end; i++) crc = (crc >>> 8) ^ CRC_TABLE[(d[i] ^ crc) & 0xff];
  return crc & 0xffff;
}
